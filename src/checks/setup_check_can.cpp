/*
 * Reports CAN signals, sent CAN FD messages and port settings that can't work, as warnings or
 * errors added to the check model. The run walks the channel groups: due items of the output group
 * are tested for CAN FD on a port where it is turned off, while CAN items of the other groups go
 * through checkSignal. That function first repairs the multiplex link if the model permits it,
 * then judges the multiplexor, the place in the frame, the protocol and the identifier. Port
 * settings follow once after the groups, whether or not an item was due.
 */
#include "checks/setup_check_can.h"

#include <set>

#include "can/receive/can_port_setup.h"
#include "can/transmit/can_transmit_msg.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "widgets/inputs/can_id_edit.h"

using quor::RCPtr;
using quor::translate;

namespace {

// Acts when the link is missing but a multiplexor can be found. The link is tested again after the
// refresh, so that a fix is announced just when the refresh has restored it.
void repairMultiplexLink(SetupCheckModel& model, const CanSetupSignal& signal) {
    if (!signal.multiplexing().isLinkMissing() || !signal.multiplexing().findMultiplexor()) return;
    signal.multiplexing().refreshLink();
    if (signal.multiplexing().isLinkMissing()) return;
    model.addWarning(
        translate("Fixed multiplex setup on CAN source '%0'").arg(channelBaseName(*signal.sourceItem())),
        signal.sourceItem(), true);
}

/// Reports identifiers that race regulations forbid for the WZN8D.
void checkRegulatedId(SetupCheckModel& model, const CanSetupSignal& signal) {
    const quor::CanId id = signal.canId();
    // An extended identifier has to be exactly 0x103, a standard one from 0x400 to 0x4FF with both
    // ends included. So a standard 0x4FF passes and 0x500 doesn't, while an extended 0x400 is
    // reported although its number would do for a standard one.
    const bool isAllowed =
        id.isExtended() ? id.number() == 0x103 : id.number() >= 0x400 && id.number() <= 0x4FF;
    if (isAllowed) return;
    const char* const text =
        id.isExtended()
            ? "CAN Source '%0' Extended CAN ID is not in the range 0x103-0x103 allowed by regulations."
            : "CAN Source '%0' CAN ID is not in the range 0x400-0x4FF allowed by regulations.";
    model.addError(translate(text).arg(channelBaseName(*signal.sourceItem())), signal.sourceItem(), false);
}

void checkReservedId(SetupCheckModel& model, const CanSetupSignal& signal) {
    if (!signal.isReservedId()) return;
    const RCPtr<SetupItem>& source = signal.sourceItem();
    // Some of the display's own signals aren't marked as predefined, but their channels are.
    const std::vector<RCPtr<SetupItem>> readers = getConsumers(*source);
    // The test for empty matters because all_of is true for an empty list: without it, a reserved
    // identifier that no channel reads would go unreported. One reader that isn't predefined is
    // enough for the error.
    if (!readers.empty() &&
        std::ranges::all_of(readers, [](const auto& each) { return each->isPredefined(); }))
        return;
    // A signal that hides its layout is reported with a dash, so that the message doesn't disclose
    // its identifier.
    const quor::String id =
        signal.hidesLayout() ? quor::String("-") : formatCanId(signal.canId(), qwx::canIdDisplayFormat());
    model.addError(translate("CAN Source '%0' CAN ID %1 may not be configured on this display.")
                       .arg(channelBaseName(*source))
                       .arg(id),
                   source, false);
}

void checkPlace(SetupCheckModel& model, const CanSetupSignal& signal) {
    if (signal.isReadOnly() || !signal.hasLayout()) return;
    if (signal.exceedsFrame())
        model.addWarning(translate("CAN Source '%0' lies beyond the %1 bytes of its frame.")
                             .arg(channelBaseName(*signal.sourceItem()))
                             .arg(signal.place().frameBytes()),
                         signal.sourceItem(), false);
}

void checkMultiplexor(SetupCheckModel& model, const CanSetupSignal& signal) {
    if (signal.isReadOnly() || !signal.multiplexing().isMultiplexed()) return;
    const RCPtr<SetupItem>& source = signal.sourceItem();
    const quor::String name = channelBaseName(*source);
    const uint32_t value = signal.multiplexing().value().index;
    // A missing length counts as 0 bits, which leaves 0 as the one value in reach. With 3 bits, 7
    // >> 3 is 0 and fits, while 8 >> 3 is 1 and is reported. The test for fewer than 32 bits has
    // to precede the shift, as C++ leaves shifting a 32-bit value by 32 or more undefined.
    const auto bits = source->getValueOr<uint8_t>(VID_CAN_MULTIPLEX_LENGTH, 0);
    if (signal.multiplexing().isLinkMissing())
        model.addWarning(translate("CAN Source '%0' is read in every frame of its message, as the display "
                                   "isn't told where the multiplexor is.")
                             .arg(name),
                         source, false);
    else if (bits < 32 && value >> bits != 0)
        model.addWarning(
            translate("CAN Source '%0' is never received: its multiplexor has %1 bits, and can't "
                      "be %2.")
                .arg(name)
                .arg(+bits)
                .arg(value),
            source, false);
}

/// True if CAN FD is turned off for a port of a display that supports it. Such a port responds to CAN FD
/// messages with error frames, which stop the whole bus.
bool isCanFdDisabled(const Setup& setup, uint32_t number) {
    const CanPortSetup port(setup, number);
    return setup.getDisplayType().hasCANFD && port && !port.isVirtual() && port.fdDataBitRate() == 0;
}

void checkReceivedCanFd(SetupCheckModel& model, const CanSetupSignal& signal) {
    const RCPtr<SetupItem>& source = signal.sourceItem();
    if (source->getValueOr<uint16_t>(VID_PROTOCOL_TYPE, classicCanProtocol) != canFdProtocol) return;
    const int port = getCanPort(source);
    // A negative port has to be ruled out before the cast, which would turn -1 into 4294967295.
    // Ports count from 0 in the setup and from 1 in the messages.
    if (port >= 0 && isCanFdDisabled(model.getSetup(), uint32_t(port)))
        model.addError(translate("Port %0 receives CAN FD messages, but CAN FD is disabled.").arg(port + 1),
                       source, false);
}

void checkSentCanFd(SetupCheckModel& model, const CanTransmitMsg& message) {
    if (message && message.isCanFd() && message.isEnabled() &&
        isCanFdDisabled(model.getSetup(), message.port()))
        model.addError(
            translate("Port %0 sends CAN FD messages, but CAN FD is disabled.").arg(message.port() + 1),
            message.item(), false);
}

void checkSignal(SetupCheckModel& model, const CanSetupSignal& signal) {
    // The repair comes first, or checkMultiplexor would report a link as missing that is about to
    // be restored.
    if (model.mayRepair()) repairMultiplexLink(model, signal);
    checkMultiplexor(model, signal);
    checkPlace(model, signal);
    checkReceivedCanFd(model, signal);
    if (model.getSetup().getDisplayType().id == DISPLAY_WZN8D)
        checkRegulatedId(model, signal);
    else
        checkReservedId(model, signal);
}

/// Reports identifiers for XCP that are also used by other messages.
void checkXcpIds(SetupCheckModel& model, const CanPortSetup& port, uint32_t number) {
    const std::set<quor::CanId> others = knownCanIds(model.getSetup(), number);
    const std::pair<const char*, quor::CanId> ids[] = {{"Device TX ID", port.xcpDeviceTxId()},
                                                       {"Device RX ID", port.xcpDeviceRxId()}};
    for (const auto& [name, id] : ids)
        if (others.contains(id))
            model.addWarning(translate("CAN Port %0: another message has the %1 of XCP, %2.")
                                 .arg(number + 1)
                                 .arg(translate(name))
                                 .arg(formatCanId(id, qwx::canIdDisplayFormat())),
                             port.item(), false);
    // This doesn't depend on the loop above: equal identifiers are reported even if no other
    // message has them.
    if (port.xcpDeviceTxId() == port.xcpDeviceRxId())
        model.addWarning(translate("CAN Port %0: XCP has one CAN ID for both directions.").arg(number + 1),
                         port.item(), false);
}

void checkCanPorts(SetupCheckModel& model) {
    const Setup& setup = model.getSetup();
    const DisplayTypeInfo& display = setup.getDisplayType();
    for (uint32_t number = 0; display.hasCANFD && number < display.nCAN; ++number) {
        const CanPortSetup port(setup, number);
        // A data bit rate of 0 is left out, as it would otherwise be below any bit rate and be
        // reported. Equal rates pass.
        if (port.dataBitRate() != 0 && port.dataBitRate() < port.bitRate())
            model.addError(
                translate("CAN Port %0: Data Bit Rate should match or exceed Bit Rate.").arg(number + 1),
                port.item(), false);
    }
    // Unlike the loop above, this one follows the number of connection items and also runs for
    // displays without CAN FD.
    for (uint32_t number = 0; number < setup.getInfoItem()->itemCount(TID_CONNECTION); ++number) {
        const CanPortSetup port(setup, number);
        // Identifiers are compared just for ports whose XCP settings have no error of their own.
        if (const quor::String error = port.xcpError(); !error.empty())
            model.addError(error, port.item(), false);
        else if (port.isXcpEnabled())
            checkXcpIds(model, port, number);
    }
}

} // namespace

void SetupCheckCan::run() {
    const Setup& setup = model.getSetup();
    for (const RCPtr<SetupGroup>& group : getChannelGroups(setup)) {
        const std::vector<Item> changed = dueItems(group);
        if (group->getTid() == TID_OUTPUT) {
            for (const Item& item : changed)
                inspect(item, [&] { checkSentCanFd(model, CanTransmitMsg(item)); });
            continue;
        }
        // Signals have no reference to their multiplexor, so all are checked after a multiplexor has changed.
        const bool areOthersConcerned = std::ranges::any_of(changed, [](const Item& item) {
            return isCanItem(*item) && CanSetupSignal(item).multiplexing().isMultiplexor();
        });
        // If one multiplexor is among the changed items, the whole group is gone through,
        // otherwise just the changed items. Either list can hold items that aren't for CAN, which
        // the next line skips.
        for (const Item& item : areOthersConcerned ? group->items() : changed) {
            if (!isCanItem(*item)) continue;
            inspect(item, [&] { checkSignal(model, CanSetupSignal(item)); });
        }
    }
    checkCanPorts(model);
}
