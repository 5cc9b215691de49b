#pragma once

#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "can/database/former_signals.h"
#include "can/database/item_conflict_dialog.h"
#include "can/receive/can_source_index.h"
#include "framework/base/signal.h"
#include "setup/panels/user_task.h"

/// Makes signals of a file into what a setup receives on a port: a source for each, and its channels. Heirs
/// tell which signals. An importer runs once.
///
/// A signal that the port has already goes on in its source and its channel. The import writes into these
/// what the file tells: place, rate, scale, units and texts. All else stays as the user has it.
///
/// A name that another channel has goes to the resolver. Names that the file repeats get a number, and nobody
/// is asked.
class ImportCan {
  public:
    using Item = quor::RCPtr<SetupItem>;

    enum class ChannelKind {
        Plain,
        Scaled,
        Enumerated ///< a text, with the number in a companion "Name:Value"
    };

    /// The task needs a setup. Without a resolver the user is asked.
    ImportCan(uint32_t port, const UserTask& task, DuplicateResolver resolver = {});
    virtual ~ImportCan() = default;

    /// The whole import as one undo step, or nothing of it: it throws, or answers false when it was
    /// cancelled.
    bool run();

    /// How much is done, from 0 to 1, in whole percents.
    const quor::Signal<double> progress;

    /// What a signal's channel is called. References go by names, so one must be there, and be stored whole
    /// with all that may come behind it.
    static quor::String channelNameFor(const quor::String& wanted);
    /// Databases also describe single values of numbers, which show no texts.
    static ChannelKind channelKind(const sdb::SignalProperties& signal);

  protected:
    /// Whether identifiers and layouts are kept secret.
    virtual bool isProtected() const = 0;
    /// Cancels by a quor::OperationAbortedException.
    virtual void importDefinitions() = 0;

    /// Finds the sources that the port has of these signals. All of a file belong together.
    void findSources(std::vector<ImportedSignal>& signals);
    /// Removes what the port receives beside these signals, but for the display's own.
    void removeOthers(const std::vector<ImportedSignal>& signals);
    /// Answers the channel; null for a signal that the user skips, and for CAN FD on a display without it.
    Item importSignal(const ImportedSignal& signal);
    void reportProgress(size_t done, size_t total);

    const UserTask task;
    Setup& setup;
    const uint32_t port;
    /// There while `importDefinitions` runs.
    std::optional<CanSourceIndex> portIndex;
    /// What is done without a question about names that signals of this port have, or channels that have lost
    /// theirs, and about all other names.
    std::optional<ItemConflictChoice> choiceForPort, choiceForOthers;

  private:
    using ItemsByName = std::unordered_map<quor::String, Item>;

    void indexNames();
    void linkMultiplexedSources();

    std::vector<Item> holdersOf(const quor::String& name) const;
    quor::String freeName(const quor::String& name);
    void requireUnprotected(const std::vector<Item>& holders) const;
    quor::String describeConflict(const quor::String& name, const Item& holder) const;
    ItemConflictChoice resolve(const quor::String& name, const quor::String& freeName,
                               const std::vector<Item>& holders);

    /// Null for a signal that is skipped.
    Item claimSource(const ImportedSignal& signal);
    Item addSource(const quor::String& name);
    Item takeSource(const quor::String& name, const std::vector<Item>& holders);
    void writePlace(SetupItem& source, const ImportedSignal& imported) const;
    void writeRate(const Item& source, uint32_t milliseconds);

    Item addOutput(const quor::String& name, const Item& source);
    /// What the user has chosen instead of a number or texts stays while the signal is read as before.
    void writeConversion(const Item& channel, const Item& source, const sdb::Signal& signal, bool isAsBefore);
    void writeScale(const Item& channel, const sdb::SignalProperties& signal);
    void writeTexts(const Item& channel, const Item& source, const sdb::Signal& signal);
    void writeUnits(const Item& channel, const sdb::SignalProperties& signal, bool hasFormerScale) const;

    const DuplicateResolver resolver;
    ItemsByName sourcesByName, outputsByName, inputsByName;  // removed items may stay in them
    std::unordered_set<quor::String> claimedNames;           // of channels that signals of the file have
    std::unordered_map<quor::String, unsigned> takenNumbers; // up to which "Name (1)" and its kin aren't free
    std::unordered_map<uint32_t, uint32_t> ratesOfMessages;  // that all their sources have
    size_t lastPercent = 0;
};
