#include "can/database/former_signals.h"

#include <algorithm>
#include <compare>
#include <map>
#include <optional>
#include <set>

#include "can/database/can_export.h"
#include "can/database/former_messages.h"
#include "can/database/import_can.h"
#include "can/layout/dbc_identifier.h"
#include "can/receive/can_setup_signal.h"
#include "can/receive/received_channels.h"
#include "framework/base/characters.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/foreign_units.h"
#include "setup/channels/signal_choices.h"
#include "setup/model/can_port_items.h"
#include "setup/model/setup_group.h"
#include "setup/sensors/bit_string_table.h"
#include "setup/store/ids.h"

using quor::RCPtr;
using quor::String;

namespace {

using NamedSignal = FormerSignals::NamedSignal;

/// Stands between the names of message and signal, and in none of them.
constexpr char afterMessage = '.';

/// "Oil" for "Oil (2)", as the second signal of a name is called.
String withoutNumber(const String& name) {
    std::wstring_view stem = name.view();
    if (!stem.ends_with(L')')) return name;
    stem.remove_suffix(1);
    while (!stem.empty() && quor::isDigit(stem.back())) stem.remove_suffix(1);
    return stem.ends_with(L" (") ? name.substr(0, stem.size() - 2) : name;
}

/// What the setup keeps of a signal that was cleared stands for its source.
bool isCleared(const SetupItem& source) {
    return source.getTid() == TID_GROUP;
}

/// Renaming a channel gives its source this ending, which no import does.
bool isRenamedByUser(const SetupItem& source) {
    const String name = source.getString(isCleared(source) ? VID_DISPLAY_NAME : VID_NAME);
    return name.view().find(L":Value") != std::wstring_view::npos;
}

struct Place {
    uint32_t message;
    int offset, length;
    std::optional<uint32_t> multiplexValue;

    auto operator<=>(const Place&) const = default;
};

Place placeOf(const RCPtr<SetupItem>& source) {
    const CanSetupSignal signal(source);
    const quor::CanBitField bits = signal.place().bitField();
    const bool isMultiplexed = signal.multiplexing().isMultiplexed();
    return {CanSourceIndex::messageKey(*source), bits.offset, bits.length,
            isMultiplexed ? std::optional(signal.multiplexing().value().index) : std::nullopt};
}

Place placeOf(const sdb::SignalProperties& signal, uint32_t message) {
    const quor::CanBitField bits = signal.bitField();
    return {message, bits.offset, bits.length,
            signal.isMultiplexed ? std::optional(signal.multiplexValue) : std::nullopt};
}

String quantityOf(const RCPtr<SetupItem>& source) {
    for (const RCPtr<SetupItem>& channel : channelsReading(source))
        if (const String quantity = getSensorUnits(*channel).quantity; !quantity.empty()) return quantity;
    return {};
}

/// Another signal may have come to the bits since.
bool measuresTheSame(const Setup& setup, const RCPtr<SetupItem>& source,
                     const sdb::SignalProperties& signal) {
    const String quantity = namedUnits(setup, {String::fromTrimmed(String(signal.unit))}).quantity;
    const String former = quantityOf(source);
    return quantity.empty() || former.empty() || quantity == former;
}

/// In any order. A quantity shows none, whatever the database calls single numbers of it.
bool hasSameTexts(const SetupItem& channel, const sdb::SignalProperties& signal) {
    BitStringTable table;
    table.load(channel.getReference(RID_SENSOR).get());
    std::map<uint64_t, String> former, now;
    for (const BitStringEntry& entry : table.items) former.emplace(entry.mask, entry.string);
    if (ImportCan::hasTexts(channel.getSetup(), signal))
        for (const auto& [value, text] : signal.valueDescriptions) now.emplace(uint64_t(value), text);
    return former == now;
}

/// Whether all but the name is what the database tells now.
bool isSameButForItsName(const RCPtr<SetupItem>& source, const sdb::Signal& signal) {
    const sdb::SignalProperties& told = signal.properties;
    const std::vector<RCPtr<SetupItem>> channels = channelsReading(source);
    if (channels.empty()) return false;
    const CanSetupSignal known(channels.front());
    const CanDbcData layout = signal.layout();
    const bool isReciprocal = told.unit.starts_with(sdb::reciprocalMark);
    return (known.place().byteOrder() == quor::CanEndian::Little) == layout.isLittleEndian &&
           known.place().dbcDataType() == layout.dataType && known.scaling().multiplier() == told.factor &&
           known.scaling().offset() == told.offset && known.scaling().isReciprocal() == isReciprocal &&
           measuresTheSame(source->getSetup(), source, told) && hasSameTexts(*channels.front(), told);
}

/// A source that the port has, or had.
struct Former {
    RCPtr<SetupItem> source;
    uint32_t key;
    size_t messageIndex;
    String message, signal; // as the database called them; empty when that isn't known
    String identity;        // both
    String channel;
    bool isRenamed;
    bool isTaken = false;
};

std::vector<Former> readSources(const std::vector<RCPtr<SetupItem>>& sources) {
    std::vector<Former> former;
    for (const RCPtr<SetupItem>& source : sources) {
        Former each{.source = source,
                    .key = CanSourceIndex::messageKey(*source),
                    .messageIndex = 0,
                    .message = {},
                    .signal = source->getString(VID_IDENTIFIER),
                    .identity = source->getString(VID_IDENTIFIER),
                    .channel = FormerSignals::channelNameOf(*source),
                    .isRenamed = isRenamedByUser(*source)};
        if (const size_t end = each.signal.view().find(wchar_t(afterMessage));
            end != std::wstring_view::npos) {
            each.message = each.signal.substr(0, end);
            each.signal = each.signal.substr(end + 1);
        }
        if (each.signal.empty() && !each.isRenamed) each.signal = withoutNumber(each.channel);
        former.push_back(std::move(each));
    }
    return former;
}

/// Also tells each source which one is its own.
std::vector<KnownCanMessage> messagesOf(std::vector<Former>& former) {
    std::vector<KnownCanMessage> messages;
    std::map<String, size_t> byName;
    std::map<uint32_t, size_t> byKey;
    const auto add = [&](Former& each, size_t index) {
        if (index == messages.size()) messages.push_back({each.key, each.message, {}});
        // An earlier version may have left signals under its identifier.
        messages[index].key = each.key;
        byKey[each.key] = index;
        if (!each.signal.empty()) messages[index].signals.push_back(each.signal);
        each.messageIndex = index;
    };
    for (Former& each : former)
        if (!each.message.empty()) add(each, byName.try_emplace(each.message, messages.size()).first->second);
    for (Former& each : former)
        if (each.message.empty()) add(each, byKey.try_emplace(each.key, messages.size()).first->second);
    return messages;
}

/// An export of a setup doesn't know what the database calls its messages.
bool isNamed(const sdb::Message& message) {
    return message.name != frameName(message.canId());
}

using FormerMessages = std::map<const sdb::Message*, std::optional<size_t>>;

FormerMessages matchMessages(const std::vector<NamedSignal>& signals,
                             const std::vector<KnownCanMessage>& former, bool areSecret) {
    std::vector<const sdb::Message*> messages;
    std::vector<KnownCanMessage> known;
    for (const auto& [signal, name] : signals) {
        const sdb::Message& message = signal->message;
        if (!messages.empty() && messages.back() == &message) continue;
        messages.push_back(&message);
        known.push_back({CanSourceIndex::messageKey(message.canId(), areSecret),
                         isNamed(message) ? String(message.name) : String(),
                         {}});
        // All of them, whatever the user has chosen.
        for (const sdb::Signal& each : message.signals)
            known.back().signals.push_back(String(each.properties.name));
    }
    const std::vector<std::optional<size_t>> found = findFormerMessages(known, former);
    FormerMessages result;
    for (size_t index = 0; index < messages.size(); ++index) result[messages[index]] = found[index];
    return result;
}

/// Sources by some property, of which each is found once.
template <class Key>
class FormerIndex {
  public:
    void add(const Key& key, Former& former) { sources[key].push_back(&former); }
    /// The user may have kept the signal of an earlier version beside it: the one with the identifier counts.
    Former* find(const Key& key, std::optional<uint32_t> identifier = {}) const {
        const auto found = sources.find(key);
        if (found == sources.end()) return nullptr;
        Former* first = nullptr;
        for (Former* const each : found->second) {
            if (each->isTaken) continue;
            if (each->key == identifier) return each;
            if (!first) first = each;
        }
        return first;
    }
    bool isOnlyOne(const Key& key) const {
        const auto found = sources.find(key);
        return found != sources.end() && std::ranges::count(found->second, false, &Former::isTaken) == 1;
    }

  private:
    std::map<Key, std::vector<Former*>> sources;
};

} // namespace

FormerSignals::FormerSignals(const Setup& setup, uint32_t port, const std::vector<NamedSignal>& signals,
                             bool areSecret) {
    const RCPtr<SetupItem> equipment = getCanPortItem(setup, port);
    const RCPtr<SetupGroup> sources = equipment ? equipment->findGroup(TID_SOURCE) : nullptr;
    if (sources) match(setup, sources->items(), signals, areSecret);
    std::vector<NamedSignal> others = signals;
    std::erase_if(others, [this](const NamedSignal& each) { return known.contains(each.first); });
    match(setup, SignalChoices::keptSignals(setup, port), others, areSecret);
}

void FormerSignals::match(const Setup& setup, const std::vector<RCPtr<SetupItem>>& sources,
                          const std::vector<NamedSignal>& signals, bool areSecret) {
    std::vector<Former> former = readSources(sources);
    const std::vector<KnownCanMessage> formerMessages = messagesOf(former);
    const FormerMessages messages = matchMessages(signals, formerMessages, areSecret);
    std::set<size_t> remaining;
    for (const auto& [message, index] : messages)
        if (index) remaining.insert(*index);

    FormerIndex<std::pair<size_t, String>> inMessages, exported;
    FormerIndex<String> renamed;
    FormerIndex<Place> places;
    for (Former& each : former) {
        exported.add({each.messageIndex, String(toDbcIdentifier(each.channel))}, each);
        if (each.signal.empty()) {
            places.add(placeOf(each.source), each);
        } else {
            inMessages.add({each.messageIndex, each.signal}, each);
            // Signals of messages that are gone may be others of the same name.
            if (each.isRenamed && remaining.contains(each.messageIndex)) renamed.add(each.signal, each);
        }
    }
    const auto take = [this](const sdb::Signal* signal, Former* found) {
        if (!found) return false;
        found->isTaken = true;
        known.emplace(signal, Known{found->channel, found->identity, {}, isCleared(*found->source)});
        awaited.emplace(found->channel, found->isRenamed);
        return true;
    };
    // Those that the user doesn't want now haven't gone.
    std::set<std::pair<size_t, String>> stillNamed;
    for (const auto& [message, index] : messages)
        for (const sdb::Signal& each : message->signals)
            if (index) stillNamed.emplace(*index, String(each.properties.name));
    std::map<Place, std::vector<const sdb::Signal*>> unknown;
    std::vector<const sdb::Signal*> others;
    for (const auto& [signal, name] : signals) {
        const std::optional<size_t> message = messages.at(&signal->message);
        const uint32_t key = CanSourceIndex::messageKey(signal->message.canId(), areSecret);
        const bool isFound =
            message && (take(signal, inMessages.find({*message, String(signal->properties.name)}, key)) ||
                        take(signal, inMessages.find({*message, name}, key)));
        if (!isFound) others.push_back(signal);
    }
    std::map<String, int> counts;
    for (const sdb::Signal* const signal : others) ++counts[String(signal->properties.name)];
    for (const sdb::Signal* const signal : others) {
        const String name(signal->properties.name);
        const std::optional<size_t> message = messages.at(&signal->message);
        if (message && take(signal, exported.find({*message, name}))) continue;
        // Other channels that have come into another message are found by their names.
        if (counts[name] == 1 && renamed.isOnlyOne(name) && take(signal, renamed.find(name))) continue;
        if (!message) continue;
        const Place place = placeOf(signal->properties, formerMessages[*message].key);
        Former* const there = places.find(place);
        if (there && measuresTheSame(setup, there->source, signal->properties) && take(signal, there))
            continue;
        unknown[place].push_back(signal);
    }

    FormerIndex<Place> gone;
    for (Former& each : former)
        if (!each.signal.empty() && !each.isTaken && !stillNamed.contains({each.messageIndex, each.signal}))
            gone.add(placeOf(each.source), each);
    for (const auto& [place, candidates] : unknown) {
        if (candidates.size() != 1 || !gone.isOnlyOne(place)) continue;
        Former* const there = gone.find(place);
        if (!isSameButForItsName(there->source, *candidates.front())) continue;
        there->isRenamed = true;
        take(candidates.front(), there);
        known.at(candidates.front()).formerName = there->signal;
    }
    for (const Former& each : former)
        if (!each.identity.empty() && !each.isTaken && !isCleared(*each.source) &&
            !stillNamed.contains({each.messageIndex, each.signal}))
            goneSources.push_back(each.source);
    for (const Former& each : former)
        if (!each.isTaken && !isCleared(*each.source) && !remaining.contains(each.messageIndex))
            otherSources.push_back(each.source);
}

const String* FormerSignals::find(const sdb::Signal* signal) const {
    const auto found = known.find(signal);
    return found == known.end() ? nullptr : &found->second.channel;
}

const String* FormerSignals::formerName(const sdb::Signal* signal) const {
    const auto found = known.find(signal);
    return found == known.end() || found->second.formerName.empty() ? nullptr : &found->second.formerName;
}

bool FormerSignals::isRenamed(const String& name) const {
    const auto found = awaited.find(name);
    return found != awaited.end() && found->second;
}

const String* FormerSignals::findCleared(const sdb::Signal* signal) const {
    const auto found = known.find(signal);
    return found != known.end() && found->second.isCleared ? &found->second.channel : nullptr;
}

void FormerSignals::forget(const sdb::Signal* signal) {
    if (const auto found = known.find(signal); found != known.end()) {
        awaited.erase(found->second.channel);
        known.erase(found);
    }
}

void FormerSignals::keepIdentity(SetupItem& source, const sdb::Signal& signal, bool isSecret) const {
    const bool isExport = !isNamed(signal.message);
    const auto former = known.find(&signal);
    if (isExport && former != known.end() && !former->second.identity.empty())
        source.setString(VID_IDENTIFIER, former->second.identity);
    else
        source.setUtf8(VID_IDENTIFIER,
                       (isSecret || isExport ? std::string() : signal.message.name + afterMessage) +
                           signal.properties.name);
}

String FormerSignals::messageOf(const SetupItem& source) {
    const String identity = source.getString(VID_IDENTIFIER);
    const size_t end = identity.view().find(wchar_t(afterMessage));
    return end == std::wstring_view::npos ? String() : identity.substr(0, end);
}

bool FormerSignals::isOfOtherMessage(const SetupItem& source, const sdb::Signal& signal) {
    const String message = messageOf(source);
    return isNamed(signal.message) && !message.empty() && message != String(signal.message.name);
}

String FormerSignals::channelNameOf(const SetupItem& source) {
    return isRenamedByUser(source) && !isCleared(source) ? channelBaseName(source)
                                                         : source.getString(VID_NAME);
}

bool FormerSignals::isNamedByUser(const SetupItem& source) {
    return isRenamedByUser(source);
}
