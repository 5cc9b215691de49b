#pragma once

#include <map>
#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "can/database/former_signals.h"
#include "can/database/item_conflict_dialog.h"
#include "can/receive/can_source_index.h"
#include "framework/base/can_id.h"
#include "framework/base/signal.h"
#include "framework/base/string_list.h"
#include "framework/base/transfer_log.h"
#include "setup/channels/exchanged_texts.h"
#include "setup/channels/signal_choices.h"
#include "setup/panels/user_task.h"

namespace sdb {
struct Signal;
struct SignalProperties;
} // namespace sdb

/// Makes signals of a database into what a setup receives on a port: a source for each, and its channels.
/// Heirs tell which signals. An importer runs once.
///
/// A name that any channel has goes to the resolver. What the import itself has made is never replaced: the
/// later signal gets a free name, and nobody is asked. Channels that are replaced, or went when their port
/// was cleared, leave what the user chose for them to the new ones: see SignalChoices.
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

    /// What the user should look at after the run, as what he has made may mean other things now. Setup Check
    /// has it, too, until the setup is closed.
    const TransferLog& findings() const { return found; }

    static ChannelKind channelKind(const sdb::SignalProperties& signal);
    /// Whether its channel shows them. Databases also describe single values of quantities.
    static bool hasTexts(const Setup& setup, const sdb::SignalProperties& signal);

  protected:
    /// Whether identifiers and layouts are kept secret.
    virtual bool isProtected() const = 0;
    /// Cancels by a quor::OperationAbortedException.
    virtual void importDefinitions() = 0;

    /// Source and channels. Answers the channel; null for a signal that is left out.
    Item importSignal(const sdb::Signal& signal, quor::CanId id, const quor::String& name);
    /// Null for a signal that is skipped, and for CAN FD on a display without it. The source may have got
    /// another name, which its channels should have too.
    Item createCanSource(const quor::String& name, const sdb::Signal& signal, quor::CanId id);
    /// The same with nothing but its name.
    Item createNamedSource(const quor::String& name, const sdb::Signal* signal = nullptr);
    /// Both answer the channel of the name. Whatever had it should be gone, or out of `outputsByName`.
    Item createChannels(const Item& source, const quor::String& name, const sdb::Signal& signal);
    Item createOutput(const Item& source, const quor::String& name, const quor::String& units);
    /// What is told of a made channel is told of the one that takes its place.
    void putInPlaceOf(const Item& made, const Item& channel);

    /// Has each of these signals replace the channel that an earlier import has made of it.
    void findFormerSignals(std::vector<FormerSignals::NamedSignal> signals);

    /// On any port; null without one.
    Item findSource(const quor::String& name) const;
    void reportProgress(size_t done, size_t total);
    /// Adds to `findings`.
    void tellAfterwards(const quor::String& text);

    const UserTask task;
    Setup& setup;
    const uint32_t port;
    /// These are there while `importDefinitions` runs. Removed items may stay in them. Who takes a name out
    /// of both may have it again without a question.
    std::unordered_map<quor::String, Item> sourcesByName, outputsByName;
    std::optional<CanSourceIndex> portIndex;
    FormerSignals formerSignals;
    std::optional<SignalChoices> choices;

  private:
    void indexNames();
    void linkMultiplexedSources();
    void tellOfRenamedSignals();
    void tellOfDisplacedSignals();
    void tellOfOtherNumbers();
    void tellOfMissingValues();
    void listState(const std::function<quor::String(const quor::String& names)>& describe,
                   const quor::StringList& names, const Item& first);
    void tell(const std::function<quor::String(const quor::String& names)>& describe,
              const quor::StringList& names, const Item& first);

    std::vector<Item> holdersOf(const quor::String& name) const;
    /// Nothing when the signal is skipped.
    std::optional<quor::String> claimName(const quor::String& name, const sdb::Signal* signal);
    void requireUnprotected(const std::vector<Item>& holders) const;
    /// Who replaces what an earlier import has made doesn't mean other channels of the same names, nor
    /// signals that only seem to be the same. Each kind is asked about in other words.
    enum class Conflict { SameSignal, RenamedSignal, MovedSignal, OtherSignal, LostSignal, OtherChannel };
    Conflict conflictOf(const std::vector<Item>& holders, const sdb::Signal* signal) const;
    static bool isOfOtherMessage(const std::vector<Item>& holders, const sdb::Signal* signal);
    quor::String describeConflict(const quor::String& name, const Item& holder, const sdb::Signal* signal,
                                  Conflict kind) const;
    ResolveDuplicateOptions describeConflict(const quor::String& name, const std::vector<Item>& holders,
                                             const sdb::Signal* signal, Conflict kind) const;
    ItemConflictChoice resolve(const quor::String& name, const quor::String& freeName,
                               const std::vector<Item>& holders, const sdb::Signal* signal);
    quor::String suggestSourceName(const quor::String& name);

    void writeUnits(SetupItem& output, const quor::String& text) const;
    void writeLayout(SetupItem& source, const sdb::Signal& signal) const;
    void writeRate(const Item& source, uint32_t milliseconds);
    Item appendOutput(const Item& source, const quor::String& name, const Item& sensor);
    Item createNumberOutput(const Item& source, const quor::String& name,
                            const sdb::SignalProperties& signal);
    Item createScaledOutput(const Item& source, const quor::String& name,
                            const sdb::SignalProperties& signal);
    Item createTextOutput(const Item& source, const quor::String& name, const sdb::SignalProperties& signal);
    void compareNumbers(const Item& channel, const quor::String& name, const sdb::SignalProperties& signal);
    void noteMissingValue(const Item& channel, const sdb::SignalProperties& signal);

    const DuplicateResolver resolver;
    std::map<Conflict, std::optional<ItemConflictChoice>> rememberedChoices;
    std::unordered_map<quor::String, Item> inputsByName; // those that are no sources
    std::unordered_set<Item> madeSources;
    std::unordered_map<quor::String, quor::units::UnitID> formerUnits; // of replaced channels
    std::unordered_map<quor::String, unsigned> takenNumbers; // up to which "Name (1)" and its kin aren't free
    std::unordered_map<uint32_t, uint32_t> ratesOfMessages;  // that all their sources have
    Item unitScalar;
    quor::StringList renamedSignals; // with their former names
    Item firstRenamed;
    quor::StringList renumberedChannels, exchangedTexts;
    FormerNumbers exchangedChannels;
    Item firstRenumbered;
    /// A number of a signal that stands for no value.
    struct MissingValue {
        Item channel;
        int64_t number;
        quor::String text;
    };
    std::vector<MissingValue> missingValues;
    TransferLog found;
    size_t lastPercent = 0;
};
