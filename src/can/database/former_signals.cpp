/*
 * Finds out which existing source of a CAN port receives a signal of an imported file. Signals and
 * sources are both reduced to message, name and CAN ID (FileSignal), and SourceSearch compares
 * them in steps from strict to loose. A match is written at once to ImportedSignal::source and
 * FormerSource::isFound, and later steps skip what is marked there, so the order of the steps
 * matters. The same search serves other ports, and FrameBits tells which leftover sources would
 * read bits that now belong to other signals.
 */
#include "can/database/former_signals.h"

#include <algorithm>
#include <optional>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "can/database/can_export.h"
#include "can/layout/dbc_identifier.h"
#include "can/receive/can_setup_signal.h"
#include "can/receive/received_channels.h"
#include "framework/base/numbers.h"
#include "setup/channels/awaited_channels.h"
#include "setup/channels/channel_names.h"
#include "setup/model/can_port_items.h"
#include "setup/model/unique_name.h"
#include "setup/store/can_identifiers.h"
#include "setup/store/ids.h"

using quor::RCPtr;
using quor::String;

namespace {

String dbcNameOf(const String& name) {
    return String(toDbcIdentifier(name));
}

quor::CanId canIdOf(const SetupItem& source) {
    const auto id = readCanId(source, canOutputId);
    return id ? *id : readCanId(source, protectedCanId).value_or(quor::CanId());
}

/// Returns the identity that an import gave a source. Older versions stored only the names of parameters.
String readIdentity(const SetupItem& source) {
    const String identity = source.getString(VID_IDENTIFIER);
    const bool isParameter = source.hasValue(VID_OBDII_PID) || source.hasValue(VID_EXTENDED_OBDII_PID);
    // Both forms come out alike: "Speed" and "OBDII.Speed" become "OBDII.Speed", as signalOf()
    // drops a prefix if there is one.
    return isParameter && !identity.empty() ? identityOfParameter(signalOf(identity)) : identity;
}

/// A signal as its file calls it.
struct FileSignal {
    // The message keeps its dot: "Engine.Speed" gives "Engine." and "Speed", so the two stay apart
    // when they are joined to a key. Without a dot the message is empty and the CAN ID takes its
    // place, which is what hasNamedMessage() tests.
    FileSignal(const String& identity, quor::CanId canId)
        : id(formatCanIdText(canId)),
          message(identity.substr(0, identity.length() - signalOf(identity).length())),
          name(signalOf(identity)) {
        if (message.empty()) message = id;
    }

    bool hasNamedMessage() const { return message != id; }

    String id;
    String message; ///< its CAN ID, if the file keeps the name secret or there is no file
    String name;
};

/// A source that the port had before the import.
struct FormerSource : FileSignal {
    FormerSource(const RCPtr<SetupItem>& source, const String& channelName)
        : FileSignal(readIdentity(*source), canIdOf(*source)),
          source(source),
          channel(dbcNameOf(channelName)) {
        // A source without an identity goes by its channel: "Speed (1)" counts as "Speed".
        if (name.empty()) name = dbcNameOf(withoutNumber(channelName));
    }

    RCPtr<SetupItem> source;
    String channel; ///< the channel's name as DBC files write it
    bool isFound = false;
};

struct NewSignal : FileSignal {
    explicit NewSignal(ImportedSignal& imported)
        : FileSignal(imported.identity, imported.id), imported(imported) {}

    // Refers to the caller's element, so take() stores its result there even through a const
    // NewSignal. The caller's vector must not be resized during the search.
    ImportedSignal& imported;
};

/// The bits that a signal has in the frames of its message.
struct FrameBits {
    explicit FrameBits(const RCPtr<SetupItem>& source)
        : id(canIdOf(*source)), field(CanSetupSignal(source).place().bitField()) {
        const CanSignalMultiplexing frames = CanSetupSignal(source).multiplexing();
        if (frames.isMultiplexed()) multiplexValue = frames.value().index;
    }
    explicit FrameBits(const ImportedSignal& imported)
        : id(imported.id), field(imported.signal->properties.bitField()) {
        const sdb::SignalProperties& told = imported.signal->properties;
        if (told.isMultiplexed) multiplexValue = told.multiplexValue;
    }

    bool overlap(const FrameBits& other) const {
        // Signals with different multiplex values are never in the same frame, so they may use the
        // same bits. One without a value is taken to be in all frames of its message.
        const bool areOtherFrames =
            multiplexValue && other.multiplexValue && multiplexValue != other.multiplexValue;
        return id == other.id && !areOtherFrames && field.overlaps(other.field);
    }

    quor::CanId id;
    quor::CanBitField field;
    std::optional<uint32_t> multiplexValue;
};

/// Returns a port's sources. Of two with the same identity, the one that is called as the signal comes first.
std::vector<FormerSource> formerSources(const Setup& setup, uint32_t port) {
    std::vector<FormerSource> sources;
    for (const RCPtr<SetupItem>& source : replaceableSources(setup, port))
        if (const RCPtr<SetupItem> channel = signalChannelOf(source))
            sources.emplace_back(source, channelBaseName(*channel));
    // Turns the order round, so that of sources that are otherwise equal the last one is found
    // first. The partition is stable and keeps this order within both halves.
    std::ranges::reverse(sources);
    std::ranges::stable_partition(sources,
                                  [](const FormerSource& each) { return each.channel == each.name; });
    return sources;
}

/// Finds the sources step by step. Each step leaves alone what the steps before it have found.
class SourceSearch {
  public:
    SourceSearch(std::vector<ImportedSignal>& imported, const Setup& setup, uint32_t port)
        : setup(setup), sources(formerSources(setup, port)), signals(imported.begin(), imported.end()) {
        for (const NewSignal& each : signals) {
            ++names[each.name].countInFile;
            messagesOfFile.insert({each.id, each.message});
        }
        for (FormerSource& each : sources) {
            Name& name = names[each.name];
            // Points into `sources`, which must therefore not grow or be sorted from here on.
            if (!name.source) name.source = &each;
            name.messagesOfPort.insert(each.message);
            messagesOfPort.insert({each.id, each.message});
        }
    }

    void searchSameMessages() {
        const auto place = [](const FileSignal& each) {
            return each.hasNamedMessage() ? each.message + each.name : String();
        };
        // Sources may agree in message and signal name but differ in CAN ID. The key with the ID
        // goes first, so that such a source isn't given to the signal of another ID.
        const auto placeWithId = [&](const FileSignal& each) {
            return each.hasNamedMessage() ? each.message + each.name + each.id : String();
        };
        match(placeWithId, placeWithId);
        match(place, place);
    }

    /// Searches for the signals of a file that this program has exported: they are called as their channels.
    void searchExported() {
        const auto isExported = [](const NewSignal& each) { return each.imported.identity.empty(); };
        const auto nameOf = [](const NewSignal& each) { return dbcNameOf(each.imported.name); };
        match([](const FormerSource& each) { return each.channel + each.id; },
              [&](const NewSignal& each) { return isExported(each) ? nameOf(each) + each.id : String(); });
        match([](const FormerSource& each) { return each.channel; },
              [&](const NewSignal& each) { return isExported(each) ? nameOf(each) : String(); });
    }

    // First collects the CAN IDs that the candidates of each name had and have, then lets
    // compareIds() judge which IDs still mean the same message. If "A.Speed" becomes "B.Speed"
    // under the same ID and the name is unique, that ID is kept, and the other candidates with
    // this ID are matched by ID and name, too.
    void searchRenamedMessages() {
        for (const FormerSource& each : sources)
            if (mayBeRenamed(each)) {
                names[each.name].formerIds.insert(each.id);
                if (each.hasNamedMessage()) names[each.name].isMessageKnown = true;
            }
        for (const NewSignal& each : signals)
            if (mayBeRenamed(each)) names[each.name].newIds.insert(each.id);
        const auto [keptIds, changedIds] = compareIds();
        const auto key = [&](const auto& each) {
            const Name& name = names[each.name];
            const bool isSame = keptIds.contains(each.id) || name.hasSameIds(changedIds);
            return mayBeRenamed(each) && isSame ? each.id + each.name : String();
        };
        match(key, key);
    }

    void searchOtherMessages() {
        // A renamed message hasn't gone.
        for (const FormerSource& each : sources)
            if (each.isFound) messagesOfFile.insert(each.message);
        for (const NewSignal& each : signals)
            if (each.imported.source) messagesOfPort.insert(each.message);
        for (const NewSignal& each : signals) {
            const Name& name = names[each.name];
            // isUnique() also guarantees that there is a source, as a name gets messages of the
            // port only together with one.
            if (each.imported.source || !name.isUnique() || name.source->isFound) continue;
            // True if the old message has gone and the other one is new to the port. Then an equal
            // name may be chance, so the channel must still be called as the signal, with no sign
            // of numbered siblings.
            const bool mayBeOther =
                !messagesOfFile.contains(name.source->message) && !messagesOfPort.contains(each.message);
            const bool isClear = name.source->channel == each.name && !hadSeveral(setup, each.imported.name);
            if (!mayBeOther || isClear) take(each, *name.source);
        }
    }

  private:
    /// Where the signals of one name stand.
    struct Name {
        bool isUnique() const { return countInFile == 1 && messagesOfPort.size() == 1; }
        /// True if no signal of this name can have got another CAN ID.
        bool hasSameIds(const std::set<String>& changedIds) const {
            const auto hasChanged = [&](const String& id) { return changedIds.contains(id); };
            // None of the former IDs may have changed, and all must still be there. If no message
            // name is known, it is also enough that the new IDs are among the former ones:
            // formerly in messages 1 and 2, now only in 1. With a known name, the missing ID makes
            // this fail.
            return std::ranges::none_of(formerIds, hasChanged) &&
                   (std::ranges::includes(newIds, formerIds) ||
                    (!isMessageKnown && std::ranges::includes(formerIds, newIds)));
        }

        int countInFile = 0;
        std::set<String> messagesOfPort;
        FormerSource* source = nullptr; ///< the first one
        // Those in messages that may have been renamed:
        std::set<String> formerIds, newIds;
        bool isMessageKnown = false;
    };

    bool mayBeRenamed(const FormerSource& each) const {
        return !each.isFound && (!each.hasNamedMessage() || !messagesOfFile.contains(each.message));
    }
    bool mayBeRenamed(const NewSignal& each) const {
        return !each.imported.source && !each.name.empty() &&
               (!each.hasNamedMessage() || !messagesOfPort.contains(each.message));
    }

    struct ComparedIds {
        std::set<String> kept, changed;
    };
    /// Returns the identifiers that messages have kept, and those that they had before. Signals with unique
    /// names tell.
    ComparedIds compareIds() const {
        ComparedIds ids;
        for (const auto& [text, name] : names)
            if (name.isUnique() && !name.formerIds.empty() && !name.newIds.empty())
                (name.formerIds == name.newIds ? ids.kept : ids.changed).insert(*name.formerIds.begin());
        // One signal may have moved to another message while the rest stayed. If signals disagree
        // about an ID, those that kept it win.
        std::erase_if(ids.changed, [&](const String& id) { return ids.kept.contains(id); });
        return ids;
    }

    /// Gives each signal the first source that has the same key. An empty key fits nothing.
    template <class KeyOfSource, class KeyOfSignal>
    void match(const KeyOfSource& keyOfSource, const KeyOfSignal& keyOfSignal) {
        std::unordered_map<String, std::vector<FormerSource*>> known;
        for (FormerSource& each : sources)
            if (const String key = each.isFound ? String() : keyOfSource(each); !key.empty())
                known[key].push_back(&each);
        for (const NewSignal& each : signals) {
            const auto found = each.imported.source ? known.end() : known.find(keyOfSignal(each));
            if (found == known.end()) continue;
            // isFound changes during this loop, so a second signal with the same key gets the next
            // source of the list, or none.
            const auto source = std::ranges::find(found->second, false, &FormerSource::isFound);
            if (source != found->second.end()) take(each, **source);
        }
    }

    static void take(const NewSignal& signal, FormerSource& source) {
        signal.imported.source = source.source;
        source.isFound = true;
    }

    const Setup& setup;
    std::vector<FormerSource> sources;
    std::vector<NewSignal> signals;
    std::unordered_map<String, Name> names;
    std::unordered_set<String> messagesOfFile, messagesOfPort; ///< by name and by CAN ID
};

} // namespace

String identityOf(const sdb::Signal& signal, bool isSecret) {
    const sdb::Message& message = signal.message;
    // Tested first, so that the message's name stays out of a secret signal's identity in any
    // case.
    if (isSecret) return String(signal.properties.name);
    if (message.name == frameName(message.canId())) return {};
    return String(message.name + "." + signal.properties.name);
}

String identityOfParameter(const String& name) {
    return "OBDII." + name;
}

String signalOf(const String& identity) {
    // Without a dot, find() returns npos and adding 1 wraps to 0, so the whole text is returned.
    // Only the first dot counts: "A.B.C" gives "B.C".
    return identity.substr(identity.view().find(L'.') + 1);
}

// With "Engine.Speed" stored, "Speed" changes nothing, while a stored "Speed" is replaced by
// "Engine.Speed". An empty identity leaves the stored one.
void writeIdentity(SetupItem& source, const String& identity) {
    // An identity without the message's name doesn't replace the signal's full identity.
    if (!identity.empty() && signalOf(source.getString(VID_IDENTIFIER)) != identity)
        source.changeString(VID_IDENTIFIER, identity);
}

String numberedName(const String& name, unsigned number) {
    return name + " (" + quor::toString(number) + ")";
}

bool hadSeveral(const Setup& setup, const String& name) {
    constexpr unsigned highestNumber = 8;
    // Numbers above 8 aren't tried, so a wait for "Speed (9)" alone goes unnoticed. A numbered
    // name that an output has at present doesn't count either.
    for (unsigned number = 1; number <= highestNumber; ++number) {
        const String numbered = numberedName(name, number);
        if (isChannelAwaited(setup, numbered) && !isNameTaken(setup, TID_OUTPUT, numbered)) return true;
    }
    return false;
}

String withoutNumber(const String& name) {
    const std::wstring_view text = name.view();
    const size_t start = text.rfind(L" (");
    // For "Speed (1)", start is 5, and the search from 7 on stops at the bracket in place 8, which
    // is the last one. In "Speed (a)" it stops at 7, so the name is returned as it is.
    const bool isNumbered = start != std::wstring_view::npos && text.ends_with(L')') &&
                            text.find_first_not_of(L"0123456789", start + 2) == text.size() - 1;
    return isNumbered ? name.substr(0, start) : name;
}

void findSources(std::vector<ImportedSignal>& signals, const Setup& setup, uint32_t port) {
    SourceSearch search(signals, setup, port);
    search.searchSameMessages();
    search.searchExported();
    search.searchRenamedMessages();
    search.searchOtherMessages();
}

void findSourcesElsewhere(std::vector<ImportedSignal>& signals, const Setup& setup, uint32_t port) {
    if (port == modelCanPort) return; // a model has signals of its own
    for (uint32_t other = 0; getCanPortItem(setup, other); ++other) {
        if (other == port || other == modelCanPort || replaceableSources(setup, other).empty()) continue;
        std::vector<ImportedSignal> found = signals;
        // All signals take part again, even those that have a source on this port. Otherwise the
        // other port's source for such a signal could go to another signal of the same name.
        for (ImportedSignal& each : found) each.source = nullptr;
        findSources(found, setup, other);
        for (size_t index = 0; index < signals.size(); ++index)
            if (!signals[index].source && !signals[index].elsewhere)
                signals[index].elsewhere = found[index].source;
    }
}

std::vector<RCPtr<SetupItem>> findMisleadingSources(const std::vector<ImportedSignal>& signals,
                                                    const Setup& setup, uint32_t port) {
    std::unordered_set<RCPtr<SetupItem>> found;
    for (const ImportedSignal& each : signals) found.insert(each.source);
    std::vector<FormerSource> others = formerSources(setup, port);
    std::erase_if(others, [&](const FormerSource& each) {
        return found.contains(each.source) || !each.source->hasValue(VID_IDENTIFIER);
    });
    if (others.empty()) return {};

    bool isNextFile = false;          // the port has signals of its messages
    std::unordered_set<String> known; // names of messages and signals
    std::unordered_map<String, std::vector<const ImportedSignal*>> signalsOfIds;
    for (const ImportedSignal& each : signals) {
        const FileSignal told(each.identity, each.id);
        known.insert({told.message, told.name});
        // One signal found again under its full name is enough to take the file for a later
        // version of the port's own.
        if (each.source && told.hasNamedMessage() && each.source->getString(VID_IDENTIFIER) == each.identity)
            isNextFile = true;
        if (each.signal->selected) signalsOfIds[told.id].push_back(&each);
    }
    std::vector<RCPtr<SetupItem>> misleading;
    for (const FormerSource& each : others) {
        const FrameBits bits(each.source);
        const bool isOfFile = isNextFile || known.contains(each.message) || known.contains(each.name);
        // Two cases count. A signal with a source must have moved onto these bits: its new place
        // overlaps them, but its present source doesn't. A signal without a source must overlap
        // them, and this source must belong to the file by `isNextFile`, message or name, as
        // unrelated files may share a CAN ID. Since present places are compared, this has to run
        // before the new places are written.
        if (std::ranges::any_of(signalsOfIds[each.id], [&](const ImportedSignal* other) {
                return bits.overlap(FrameBits(*other)) &&
                       (other->source ? !bits.overlap(FrameBits(other->source)) : isOfFile);
            }))
            misleading.push_back(each.source);
    }
    return misleading;
}
