#include "checks/setup_check_can.h"

#include <map>
#include <set>

#include "can/receive/can_port_setup.h"
#include "can/transmit/can_transmit_msg.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/can_port_items.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "widgets/inputs/can_id_edit.h"

using quor::RCPtr;
using quor::translate;

namespace {

void repairMultiplexLink(SetupCheckModel& model, const CanSetupSignal& signal) {
    if (!signal.multiplexing().isLinkMissing() || !signal.multiplexing().findMultiplexor()) return;
    signal.multiplexing().refreshLink();
    if (signal.multiplexing().isLinkMissing()) return;
    model.addWarning(
        translate("Fixed multiplex setup on CAN source '%0'").arg(channelBaseName(*signal.sourceItem())),
        signal.sourceItem(), true);
}

/// What the rules of the series allow the WZN8D to receive.
void checkRegulatedId(SetupCheckModel& model, const CanSetupSignal& signal) {
    const quor::CanId id = signal.canId();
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
    // The mark of the display's own signals may stand on their channels alone.
    const std::vector<RCPtr<SetupItem>> readers = getConsumers(*source);
    if (!readers.empty() &&
        std::ranges::all_of(readers, [](const auto& each) { return each->isPredefined(); }))
        return;
    const quor::String id =
        signal.hidesLayout() ? quor::String("-") : formatCanId(signal.canId(), qwx::canIdDisplayFormat());
    model.addError(translate("CAN Source '%0' CAN ID %1 may not be configured on this display.")
                       .arg(channelBaseName(*source))
                       .arg(id),
                   source, false);
}

void checkPlace(SetupCheckModel& model, const CanSetupSignal& signal) {
    if (signal.isReadOnly() || !signal.hasLayout()) return;
    const CanSignalPlace place = signal.place();
    const quor::String name = channelBaseName(*signal.sourceItem());
    if (signal.exceedsFrame())
        model.addWarning(translate("CAN Source '%0' lies beyond the %1 bytes of its frame.")
                             .arg(name)
                             .arg(place.frameBytes()),
                         signal.sourceItem(), false);
    else if (const auto likelier = place.likelierOffset())
        model.addWarning(translate("CAN Source '%0' begins within a byte. Its Start Bit is the lowest bit: a "
                                   "DBC file's %1 is %2 here.")
                             .arg(name)
                             .arg(place.bitOffset())
                             .arg(*likelier),
                         signal.sourceItem(), false);
}

/// Compares each signal with the others of its port. Who has a fault stays due, and hears when the other one
/// has gone.
class Neighbours {
  public:
    explicit Neighbours(SetupCheckModel& model) : model(model) {}

    void check(const CanSetupSignal& signal) {
        if (signal.isReadOnly() || !signal.hasLayout()) return;
        const Item& source = signal.sourceItem();
        const int port = getCanPortOfItem(*source->getParent());
        if (port < 0 || source->hasValue(VID_OBDII_PID) || source->hasValue(VID_EXTENDED_OBDII_PID)) return;
        const CanSourceIndex& sources = ports.try_emplace(port, model.getSetup(), port).first->second;
        checkOverlaps(sources, source);
        checkKindOfId(sources, signal);
    }

  private:
    using Item = RCPtr<SetupItem>;
    struct Message {
        std::vector<Item> sources;
        CanMessageLayout layout;
        std::vector<bool> overlapping;
    };

    const Message& messageOf(const CanSourceIndex& sources, const Item& source) {
        const uint32_t key = CanSourceIndex::messageKey(*source);
        const auto [entry, isNew] = messages.try_emplace({sources.port(), key});
        Message& message = entry->second;
        if (!isNew) return message;
        message.sources = sources.find(key);
        CanMessage all;
        for (const Item& each : message.sources) all.signals.emplace_back(each);
        message.layout = all.layout();
        message.overlapping = message.layout.findOverlapping();
        return message;
    }

    void checkOverlaps(const CanSourceIndex& sources, const Item& source) {
        const Message& message = messageOf(sources, source);
        const auto field = int(std::ranges::find(message.sources, source) - message.sources.begin());
        if (field == int(message.sources.size()) || !message.overlapping[field]) return;
        for (const int other : message.layout.overlapsOf(field)) {
            if (!message.layout.cross(field, other)) continue;
            // The same text from both counts once.
            model.addWarning(translate("CAN Sources '%0' and '%1' overlap in part.")
                                 .arg(channelBaseName(*message.sources[std::min(field, other)]))
                                 .arg(channelBaseName(*message.sources[std::max(field, other)])),
                             source, false);
        }
    }

    /// A slip made it extended: it differs from its message in nothing but that.
    void checkKindOfId(const CanSourceIndex& sources, const CanSetupSignal& signal) {
        const quor::CanId id = signal.canId();
        if (!id.isExtended() || id.number() > quor::CanId::standardMask) return;
        const auto standard = quor::CanId::standard(id.number());
        if (sources.find(CanSourceIndex::messageKey(standard, false)).empty()) return;
        model.addWarning(
            translate("CAN Source '%0' has the extended CAN ID %1, but others the standard one %2.")
                .arg(channelBaseName(*signal.sourceItem()))
                .arg(formatCanId(id))
                .arg(formatCanId(standard)),
            signal.sourceItem(), false);
    }

    SetupCheckModel& model;
    std::map<int, CanSourceIndex> ports;
    std::map<std::pair<uint32_t, uint32_t>, Message> messages;
};

void checkMultiplexor(SetupCheckModel& model, const CanSetupSignal& signal) {
    if (signal.isReadOnly() || !signal.multiplexing().isMultiplexed()) return;
    const RCPtr<SetupItem>& source = signal.sourceItem();
    const quor::String name = channelBaseName(*source);
    const uint32_t value = signal.multiplexing().value().index;
    const auto bits = source->getValueOr<uint8_t>(VID_CAN_MULTIPLEX_LENGTH, 0);
    if (signal.multiplexing().isLinkMissing()) // there is none, or no link can tell where it lies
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

void checkSignal(SetupCheckModel& model, const CanSetupSignal& signal, Neighbours& neighbours) {
    if (model.mayRepair()) repairMultiplexLink(model, signal);
    checkMultiplexor(model, signal);
    checkPlace(model, signal);
    neighbours.check(signal);
    if (model.getSetup().getDisplayType().id == DISPLAY_WZN8D)
        checkRegulatedId(model, signal);
    else
        checkReservedId(model, signal);
}

/// The device would answer under the identifier of another message, or take that for a command.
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
    if (port.xcpDeviceTxId() == port.xcpDeviceRxId())
        model.addWarning(translate("CAN Port %0: XCP has one CAN ID for both directions.").arg(number + 1),
                         port.item(), false);
}

/// A display that has CAN FD switched off answers such frames with errors, which stop the whole bus.
void checkCanFd(SetupCheckModel& model, const CanPortSetup& port, const std::vector<CanTransmitMsg>& sent) {
    if (!port || port.isVirtual() || port.fdDataBitRate() != 0) return;
    const auto number = uint32_t(port.port());
    const RCPtr<SetupItem> equipment = getCanPortItem(model.getSetup(), number);
    for (uint32_t index = 0; equipment && index < equipment->itemCount(TID_SOURCE); ++index) {
        const RCPtr<SetupItem> source = equipment->itemAt(TID_SOURCE, index);
        if (source->getValueOr<uint16_t>(VID_PROTOCOL_TYPE, classicCanProtocol) != canFdProtocol) continue;
        model.addError(translate("Port %0 receives CAN FD messages, but CAN FD is disabled.").arg(number + 1),
                       source, false);
        break;
    }
    for (const CanTransmitMsg& message : sent) {
        if (message.port() != number || !message.isCanFd() || !message.isEnabled()) continue;
        model.addError(translate("Port %0 sends CAN FD messages, but CAN FD is disabled.").arg(number + 1),
                       message.item(), false);
        break;
    }
}

void checkCanPorts(SetupCheckModel& model) {
    const Setup& setup = model.getSetup();
    const DisplayTypeInfo& display = setup.getDisplayType();
    const std::vector<CanTransmitMsg> sent =
        display.hasCANFD ? CanTransmitMsg::listAll(setup) : std::vector<CanTransmitMsg>();
    for (uint32_t number = 0; display.hasCANFD && number < display.nCAN; ++number) {
        const CanPortSetup port(setup, number);
        checkCanFd(model, port, sent);
        if (port.dataBitRate() != 0 && port.dataBitRate() < port.bitRate())
            model.addError(
                translate("CAN Port %0: Data Bit Rate should match or exceed Bit Rate.").arg(number + 1),
                port.item(), false);
    }
    for (uint32_t number = 0; number < setup.getInfoItem()->itemCount(TID_CONNECTION); ++number) {
        const CanPortSetup port(setup, number);
        if (const quor::String error = port.xcpError(); !error.empty())
            model.addError(error, port.item(), false);
        else if (port.isXcpEnabled())
            checkXcpIds(model, port, number);
    }
}

} // namespace

void SetupCheckCan::run() {
    const Setup& setup = model.getSetup();
    Neighbours neighbours(model);
    for (const RCPtr<SetupGroup>& group : getChannelGroups(setup)) {
        if (group->getTid() == TID_OUTPUT) continue;
        const std::vector<Item> changed = dueItems(group);
        // The signals of a message have one multiplexor, and don't refer to it.
        const bool areOthersConcerned = std::ranges::any_of(changed, [](const Item& item) {
            return isCanItem(*item) && CanSetupSignal(item).multiplexing().isMultiplexor();
        });
        for (const Item& item : areOthersConcerned ? group->items() : changed) {
            if (!isCanItem(*item)) continue;
            inspect(item, [&] { checkSignal(model, CanSetupSignal(item), neighbours); });
        }
    }
    checkCanPorts(model);
}
