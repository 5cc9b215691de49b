#pragma once

#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "can/database/former_signals.h"
#include "can/database/item_conflict_dialog.h"
#include "can/receive/can_source_index.h"
#include "framework/base/signal.h"
#include "setup/panels/user_task.h"

/// Imports the signals of a file into a setup, which then receives them on a CAN port. Derived classes choose
/// the signals. An importer can only be used once.
///
/// If the port receives a signal already, or if another channel has its name, the resolver decides what to
/// do. A replaced signal keeps its channel, and all settings that aren't in the file. If two signals of the
/// file have the same name, the second one gets a number.
class ImportCan {
  public:
    using Item = quor::RCPtr<SetupItem>;

    enum class ChannelKind {
        Plain,
        Scaled,
        Enumerated ///< a text; a second channel, "Name:Value", has the number
    };

    /// The task must have a setup. Without a resolver, a dialog asks the user.
    ImportCan(uint32_t port, const UserTask& task, DuplicateResolver resolver = {});
    virtual ~ImportCan() = default;

    /// Runs the whole import as one undo step. Returns false if it was cancelled. The setup is unchanged
    /// then, and after an exception.
    bool run();

    /// Emitted with the share that is done, from 0 to 1.
    const quor::Signal<double> progress;

    /// Returns the name for a signal's channel: never empty, and short enough even with a suffix.
    static quor::String channelNameFor(const quor::String& wanted);
    /// Returns the kind of channel that a signal needs. Even a number may have texts for single values,
    /// such as "Invalid".
    static ChannelKind channelKind(const sdb::SignalProperties& signal);

  protected:
    /// True if identifiers and layouts have to be kept secret.
    virtual bool isProtected() const = 0;
    /// Imports the signals. Throws a quor::OperationAbortedException to cancel the import.
    virtual void importDefinitions() = 0;

    /// Finds the port's existing sources for these signals. Pass all signals of the file in one call.
    void findSources(std::vector<ImportedSignal>& signals);
    /// Removes all signals that the port receives, except these and the display's own.
    void removeOthers(const std::vector<ImportedSignal>& signals);
    /// Removes sources with their channels.
    static void removeSources(const std::vector<Item>& sources);
    /// Imports a signal and returns its channel. Null if the user skips the signal, or if the display lacks
    /// CAN FD for it.
    Item importSignal(const ImportedSignal& signal);
    void reportProgress(size_t done, size_t total);

    const UserTask task;
    Setup& setup;
    const uint32_t port;
    /// Set before `importDefinitions` is called.
    std::optional<CanSourceIndex> portIndex;
    /// Answers that are used without asking the resolver: for names on this port, and for all other names.
    std::optional<ItemConflictChoice> choiceForPort, choiceForOthers;

  private:
    using ItemsByName = std::unordered_map<quor::String, Item>;

    void indexNames();
    void indexAwaitedNames();
    const quor::String* findAwaitedName(const ImportedSignal& signal) const;
    void linkMultiplexedSources();

    std::vector<Item> holdersOf(const quor::String& name) const;
    /// True if nothing has the name, and nobody waits for a channel that had it.
    bool isFree(const quor::String& name) const;
    /// True if whoever waits for this name gets the same signal again: a name that never had numbers.
    bool mayComeBack(const quor::String& name) const;
    quor::String freeName(const quor::String& name);
    void requireUnprotected(const std::vector<Item>& holders) const;
    bool isReceivedHere(const Item& holder) const;
    /// True if another port got this channel from a database. `findSources` has compared its signal.
    bool isOtherSignal(const Item& holder) const;
    quor::String describeConflict(const ImportedSignal& signal, const Item& holder) const;
    ItemConflictChoice resolve(const ImportedSignal& signal, const std::vector<Item>& holders);

    /// Returns the source for a signal: an existing one or a new one. Null if the signal is skipped.
    Item claimSource(const ImportedSignal& signal);
    Item addSource(const quor::String& name);
    Item takeSource(const quor::String& name, const std::vector<Item>& holders);
    void writePlace(SetupItem& source, const ImportedSignal& imported) const;
    void writeRate(const Item& source, uint32_t milliseconds);

    Item addOutput(const quor::String& name, const Item& source);
    /// Sets the channel's conversion to that of the file. A conversion that the user has chosen stays if the
    /// signal has the same scale.
    void writeConversion(const Item& channel, const Item& source, const sdb::Signal& signal);
    /// Adapts the user's function table to another scale of the signal. False if the channel has none.
    bool keepTable(const Item& channel, const sdb::SignalProperties& signal);
    Item scalarFor(const sdb::SignalProperties& signal, const quor::String& name);
    void writeScale(const Item& channel, const sdb::SignalProperties& signal);
    void writeTexts(const Item& channel, const Item& source, const sdb::Signal& signal);
    void writeUnits(const Item& channel, const sdb::SignalProperties& signal, bool hasFormerScale) const;

    const DuplicateResolver resolver;
    ItemsByName sourcesByName, outputsByName, inputsByName; // may also hold removed items
    // Names that several signals may have had: those that the port had before, those that the file repeats or
    // gives back to one signal, and those of several signals that something waits for.
    std::unordered_set<quor::String> ambiguousNames;
    // Names of removed channels that something waits for, by the signals that they showed.
    std::unordered_map<quor::String, quor::String> awaitedNames;
    // For "Name": how many of "Name (1)", "Name (2)" and so on are taken.
    std::unordered_map<quor::String, unsigned> takenNumbers;
    std::unordered_map<uint32_t, uint32_t> ratesOfMessages; // the rate that all sources of a message have
    size_t lastPercent = 0;
};
