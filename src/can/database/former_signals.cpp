#include "can/database/former_signals.h"

#include <compare>
#include <deque>
#include <map>
#include <optional>

#include "can/receive/can_setup_signal.h"
#include "can/receive/received_channels.h"
#include "framework/base/characters.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/foreign_units.h"
#include "setup/model/can_port_items.h"
#include "setup/model/setup_group.h"

using quor::RCPtr;
using quor::String;

namespace {

/// "Oil" for "Oil (2)", as the second signal of a name is called.
String withoutNumber(const String& name) {
    std::wstring_view stem = name.view();
    if (!stem.ends_with(L')')) return name;
    stem.remove_suffix(1);
    while (!stem.empty() && quor::isDigit(stem.back())) stem.remove_suffix(1);
    return stem.ends_with(L" (") ? name.substr(0, stem.size() - 2) : name;
}

/// Renaming a channel gives its source this ending, which no import does.
bool isRenamedByUser(const SetupItem& source) {
    return source.getString(VID_NAME).view().find(L":Value") != std::wstring_view::npos;
}

struct Place {
    uint32_t message;
    int offset, length;
    std::optional<uint32_t> multiplexValue;

    auto operator<=>(const Place&) const = default;
};

Place placeOf(const RCPtr<SetupItem>& source, uint32_t message) {
    const CanSetupSignal signal(source);
    const quor::CanBitField bits = signal.place().bitField();
    const bool isMultiplexed = signal.multiplexing().isMultiplexed();
    return {message, bits.offset, bits.length,
            isMultiplexed ? std::optional(signal.multiplexing().value().index) : std::nullopt};
}

Place placeOf(const sdb::SignalProperties& signal, uint32_t message) {
    const quor::CanBitField bits = signal.bitField();
    return {message, bits.offset, bits.length,
            signal.isMultiplexed ? std::optional(signal.multiplexValue) : std::nullopt};
}

struct RenamedSignal {
    String name, quantity;
};

String quantityOf(const RCPtr<SetupItem>& source) {
    for (const RCPtr<SetupItem>& channel : channelsReading(source))
        if (const String quantity = getSensorUnits(*channel).quantity; !quantity.empty()) return quantity;
    return {};
}

/// Another signal may have come to the bits since.
bool measuresTheSame(const Setup& setup, const RenamedSignal& former, const sdb::SignalProperties& signal) {
    const String quantity = namedUnits(setup, {String::fromTrimmed(String(signal.unit))}).quantity;
    return quantity.empty() || former.quantity.empty() || quantity == former.quantity;
}

} // namespace

FormerSignals::FormerSignals(const Setup& setup, uint32_t port, const std::vector<NamedSignal>& signals,
                             bool areSecret) {
    std::map<std::pair<uint32_t, String>, std::deque<String>> channels; // by message and signal
    std::map<Place, RenamedSignal> renamed;
    const RCPtr<SetupItem> equipment = getCanPortItem(setup, port);
    const RCPtr<SetupGroup> sources = equipment ? equipment->findGroup(TID_SOURCE) : nullptr;
    for (const RCPtr<SetupItem>& source : sources ? sources->items() : std::vector<RCPtr<SetupItem>>()) {
        const uint32_t message = CanSourceIndex::messageKey(*source);
        const String name = channelNameOf(*source);
        if (isRenamedByUser(*source)) renamed.try_emplace(placeOf(source, message), name, quantityOf(source));
        channels[{message, withoutNumber(name)}].push_back(name);
    }
    std::vector<const sdb::Signal*> others;
    const auto keyOf = [&](const sdb::Signal& signal) {
        return CanSourceIndex::messageKey(signal.message.canId(), areSecret);
    };
    for (const auto& [signal, name] : signals) {
        const auto found = channels.find({keyOf(*signal), name});
        if (found == channels.end() || found->second.empty()) {
            others.push_back(signal);
            continue;
        }
        match(signal, found->second.front(), false);
        found->second.pop_front();
    }
    for (const sdb::Signal* const signal : others) {
        const auto found = renamed.find(placeOf(signal->properties, keyOf(*signal)));
        if (found != renamed.end() && !isAwaited(found->second.name) &&
            measuresTheSame(setup, found->second, signal->properties))
            match(signal, found->second.name, true);
    }
}

void FormerSignals::match(const sdb::Signal* signal, const String& name, bool isRenamed) {
    names.emplace(signal, name);
    awaited.emplace(name, isRenamed);
}

const String* FormerSignals::find(const sdb::Signal* signal) const {
    const auto found = names.find(signal);
    return found == names.end() ? nullptr : &found->second;
}

bool FormerSignals::isRenamed(const String& name) const {
    const auto found = awaited.find(name);
    return found != awaited.end() && found->second;
}

String FormerSignals::channelNameOf(const SetupItem& source) {
    return isRenamedByUser(source) ? channelBaseName(source) : source.getString(VID_NAME);
}
