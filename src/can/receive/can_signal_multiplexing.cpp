/*
 * Reads and changes a signal's role in multiplexing, and keeps the links in step with it. The role
 * is stored in the source as a multiplexor flag or as an index; each also has a protected form,
 * which is only read here. `set` writes the role first and then looks up the message's sources, so
 * that the search for a multiplexor sees the new state. `relink` and `link` write the
 * multiplexor's place into the multiplexed sources, or remove it. A later change of that place
 * reaches them through `updateOthers`.
 */
#include "can/receive/can_signal_multiplexing.h"

#include <algorithm>
#include <limits>

#include "can/receive/can_setup_signal.h"
#include "framework/base/exception.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "setup/channels/can_signal_layout.h"
#include "setup/model/setup_undo_scope.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

CanMultiplexor multiplexOfSource(const SetupItem& source) {
    // The presence of a multiplexor value decides, not its content, and it goes before any index.
    // `set` therefore deletes the value instead of storing false.
    if (source.hasValue(VID_CAN_DBC_MULTIPLEXOR) || source.hasValue(VID_PROTECTED_CAN_DBC_MULTIPLEXOR))
        return {CanMultiplexor::Mode::Multiplexor};
    for (const uint16_t vid : {VID_CAN_DBC_MULTIPLEX_INDEX, VID_PROTECTED_CAN_DBC_MULTIPLEX_INDEX})
        if (const auto index = source.getValueTP<uint32_t>(vid)) return CanMultiplexor::multiplexed(*index);
    return {};
}

bool isMultiplexorSource(const RCPtr<SetupItem>& source) {
    return multiplexOfSource(*source).mode == CanMultiplexor::Mode::Multiplexor;
}

bool hasLink(const RCPtr<SetupItem>& source) {
    return source->hasValue(VID_CAN_MULTIPLEX_START_BIT) && source->hasValue(VID_CAN_MULTIPLEX_LENGTH);
}

std::optional<CanDbcData> placeOf(const RCPtr<SetupItem>& source) {
    return source ? CanDbcData::read(source.get()) : std::nullopt;
}

/// Copies the link from another source of the message. This is needed if no channel reads the multiplexor.
void linkLikeOthers(SetupItem& source, const std::vector<RCPtr<SetupItem>>& message) {
    const auto linked = std::ranges::find_if(message, hasLink);
    // A link that the source already has is kept, for example when only its index changes from 1
    // to 2.
    if (linked == message.end() || hasLink(&source)) return;
    for (const uint16_t vid : {VID_CAN_MULTIPLEX_START_BIT, VID_CAN_MULTIPLEX_LENGTH})
        source.changeValueT<uint8_t>(vid, uint8_t((*linked)->getInteger(vid)));
}

} // namespace

String CanMultiplexor::text() const {
    if (mode == Mode::Multiplexed) return String("m=%0").arg(index);
    return translate(mode == Mode::Multiplexor ? "Multiplexor" : "Off");
}

String CanMultiplexor::description() const {
    if (mode == Mode::Multiplexor) return translate("This signal is the multiplexor for this CAN frame");
    if (mode != Mode::Multiplexed) return translate("Not Multiplexed");
    // Pads to 2, 4 or 8 digits: 5 becomes 0x05, 300 becomes 0x012C, and 70000 becomes 0x00011170.
    const int digits = index <= 0xFF ? 2 : index <= 0xFFFF ? 4 : 8;
    const String hexadecimal = quor::formatInteger(index, digits, 16, '0').Upper();
    return String("Multiplex Index: %0 (0x%1)").arg(index).arg(hexadecimal);
}

CanMultiplexor CanSignalMultiplexing::value() const {
    return source ? multiplexOfSource(*source) : CanMultiplexor();
}

void CanSignalMultiplexing::set(CanMultiplexor multiplex) const {
    using Mode = CanMultiplexor::Mode;
    if (!*this) return;
    // Rejected before the undo step opens, so nothing has changed yet.
    if (multiplex.mode > Mode::Multiplexed) throw quor::InternalException("Unexpected multiplex mode value");
    const SetupUndoScope scope(*source, stepName("Set multiplex mode on %0"));
    // Has to be read before the values change: a signal that stops being the multiplexor must
    // still cause a relink, or the others would keep a link to its place.
    const bool wasMultiplexor = isMultiplexor();
    if (multiplex.mode == Mode::Multiplexor)
        source->changeValueT<bool>(VID_CAN_DBC_MULTIPLEXOR, true);
    else
        source->deleteValue(VID_CAN_DBC_MULTIPLEXOR);
    if (multiplex.mode == Mode::Multiplexed) {
        source->changeValueT<uint32_t>(VID_CAN_DBC_MULTIPLEX_INDEX, multiplex.index);
    } else {
        source->deleteValue(VID_CAN_DBC_MULTIPLEX_INDEX);
        link(*source, std::nullopt);
    }
    const std::vector<Item> message = sourcesOf(messageKey());
    // With no multiplexor before or after the change, relinking would delete the links of the
    // whole message, so the link is copied from another source instead.
    if (wasMultiplexor || findMultiplexor())
        relink(message);
    else if (isMultiplexed())
        linkLikeOthers(*source, message);
}

bool CanSignalMultiplexing::matches(uint32_t multiplexorValue) const {
    // A signal that isn't multiplexed is in every frame; one with index 5 matches only the value
    // 5.
    return !isMultiplexed() || value().index == multiplexorValue;
}

String CanSignalMultiplexing::text() const {
    return CanSetupSignal(channel).hidesLayout() ? String("-") : value().text();
}

String CanSignalMultiplexing::toolTip() const {
    return CanSetupSignal(channel).hidesLayout() ? String("-") : value().description();
}

CanSignalItems::Item CanSignalMultiplexing::findMultiplexor() const {
    if (!*this) return nullptr;
    const std::vector<Item> sources = sourcesOf(messageKey());
    const auto found = std::ranges::find_if(sources, isMultiplexorSource);
    return found == sources.end() ? nullptr : *found;
}

bool CanSignalMultiplexing::isLinkMissing() const {
    return isMultiplexed() && !hasLink(source);
}

void CanSignalMultiplexing::refreshLink() const {
    if (*this) link(*source, value() == CanMultiplexor() ? std::nullopt : placeOf(findMultiplexor()));
}

void CanSignalMultiplexing::updateOthers() const {
    if (isMultiplexor()) relink(sourcesOf(messageKey()));
}

void CanSignalMultiplexing::relink(const std::vector<Item>& sources) {
    const auto last = std::find_if(sources.rbegin(), sources.rend(), isMultiplexorSource);
    const std::optional<CanDbcData> multiplexor = last == sources.rend() ? std::nullopt : placeOf(*last);
    for (const RCPtr<SetupItem>& source : sources)
        if (multiplexOfSource(*source).mode == CanMultiplexor::Mode::Multiplexed) link(*source, multiplexor);
}

void CanSignalMultiplexing::link(ValueInterface& source, const std::optional<CanDbcData>& multiplexor) {
    // The link stores the start bit in 8 bits. A multiplexor at bit 300 of a CAN FD frame would be
    // cut to 44, a wrong place, so the link is removed instead.
    if (multiplexor && multiplexor->startBit <= std::numeric_limits<uint8_t>::max()) {
        source.changeValueT<uint8_t>(VID_CAN_MULTIPLEX_START_BIT, uint8_t(multiplexor->startBit));
        source.changeValueT<uint8_t>(VID_CAN_MULTIPLEX_LENGTH, uint8_t(multiplexor->length));
    } else {
        source.deleteValue(VID_CAN_MULTIPLEX_START_BIT);
        source.deleteValue(VID_CAN_MULTIPLEX_LENGTH);
    }
}
