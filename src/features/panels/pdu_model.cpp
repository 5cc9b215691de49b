/*
 * Represents a power distribution unit by ordinary setup channels and derives its state from them.
 * There are three layers: received status and current, control channels with the settings of the
 * outputs, and a sent message with the current limits. The control channels take received channels
 * as inputs, and the message takes control channels as sources. Modes therefore add layers in this
 * order and remove them in reverse. All lookups go by name and kind of channel, so the name
 * patterns tie the layers together.
 */
#include "features/panels/pdu_model.h"

#include <algorithm>

#include "can/receive/can_setup_signal.h"
#include "can/transmit/can_transmit_msg.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/can_port_items.h"
#include "setup/model/item_references.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

// The inputs of a control channel
constexpr uint16_t pduControlInput = 1;
constexpr uint16_t pduCurrentInput = 2;
constexpr uint16_t pduStatusInput = 3;

// The kinds of a unit's channels
constexpr ChannelFilterWord pduControls = FilterWord::Outputs;
constexpr ChannelFilterWord pduSent = ChannelFlag::CanTransmit | FilterWord::WithHidden;
constexpr ChannelFilterWord pduReceived = ChannelFlag::Can | FilterWord::WithHidden;

constexpr uint32_t firstPduRxId = 0x000A0610;
constexpr uint32_t firstPduTxId = 0x000A0620;
constexpr uint8_t pduOutputsInFrame = 4;

quor::units::UnitID amperes() {
    return {.unit = "A", .quantity = "current"};
}

/// Moves a signal's source to another CAN port. The channel finds the source again by its name.
void moveSource(const CanSetupSignal& signal, uint8_t port) {
    // The port is checked before anything changes, and the copy is made while the original still
    // exists. Ports count from 0 here, so the message adds 1.
    const RCPtr<SetupItem> former = signal.sourceItem();
    const RCPtr<SetupItem> equipment = getCanPortItem(former->getSetup(), port);
    if (!equipment) throw quor::Exception(translate("There is no CAN port %0").arg(port + 1));
    equipment->appendCopyOf(*former);
    former->remove();
}

} // namespace

// ---- An output

UnifiedChannel* PduOutput::ownChannel() const {
    return unifiedChannelOfItem(item);
}

// The item's own name serves while the lists don't contain the channel yet, as when
// `addControlOutputs` writes the first settings.
String PduOutput::name() const {
    if (const UnifiedChannel* const channel = ownChannel()) return channel->name();
    return *this ? item->getString(VID_NAME) : String();
}

// The value is stored with type `T`, so callers must pass the type that the matching getter reads.
template <class T>
void PduOutput::write(uint16_t vid, T value, const char* stepName) const {
    if (!*this) return;
    const SetupUndoScope scope(*item, translate(stepName).arg(name()));
    item->changeValueT<T>(vid, value);
}

bool PduOutput::isEnabled() const {
    return *this && item->getValueOr<uint8_t>(VID_LOWER_LIMIT_ACTIVE, 0) != 0;
}

void PduOutput::setEnabled(bool isOn) const {
    // Without the explicit type, `T` would be bool, but `isEnabled` reads a uint8_t.
    write<uint8_t>(VID_LOWER_LIMIT_ACTIVE, isOn, "Set %0 enable");
}

double PduOutput::currentLimit() const {
    return *this ? item->getValueOr<double>(VID_LIMITER_START, 0) : 0;
}

void PduOutput::setCurrentLimit(double amperes) const {
    write(VID_LIMITER_START, amperes, "Set %0 current limit");
}

uint16_t PduOutput::retryCount() const {
    return *this ? item->getValueOr<uint16_t>(VID_COUNT, 0) : 0;
}

void PduOutput::setRetryCount(uint16_t count) const {
    write(VID_COUNT, count, "Set %0 retry count");
}

void PduOutput::setRetryDelay() const {
    // The declared type becomes the stored type; a plain 2000 would be written as an int.
    constexpr uint16_t milliseconds = 2000;
    write(VID_MILLISECS, milliseconds, "Set %0 retry delay");
}

Channel* PduOutput::controlInput() const {
    return *this ? channelOfItem(item)->source(pduControlInput) : nullptr;
}

std::optional<LostChannel> PduOutput::lostControlInput() const {
    return *this ? findLostChannel(*item, pduControlInput) : std::nullopt;
}

void PduOutput::setInput(uint16_t number, Channel* input, const char* stepName) const {
    if (!*this) return;
    const SetupUndoScope scope(*item, translate(stepName).arg(name()));
    channelOfItem(item)->setSource(number, input);
}

void PduOutput::setControlInput(Channel* input) const {
    // `setInput` silently ignores a missing control channel. Here that would drop the requested
    // input unnoticed, so it is an error.
    if (!*this) throw quor::Exception(translate("Cannot set input: PDU configuration is invalid"));
    setInput(pduControlInput, input, "Set %0 control input");
}

void PduOutput::setCurrentInput(Channel* input) const {
    setInput(pduCurrentInput, input, "Set %0 current input");
}

void PduOutput::setErrorStatusInput(Channel* input) const {
    setInput(pduStatusInput, input, "Set %0 error status input");
}

// ---- A unit

String PduModel::named(const String& pattern) const {
    return pattern.arg(index + 1);
}

// Both numbers are shown from 1: for index 1 and output 3, "PDU%0.Status%1" becomes
// "PDU2.Status4".
String PduModel::named(const String& pattern, uint8_t output) const {
    return pattern.arg(index + 1).arg(output + 1);
}

/// Finds a channel in the setup itself, as the lists of channels don't contain changes of the open undo step.
RCPtr<SetupItem> PduModel::find(const String& name, ChannelFilterWord filter) const {
    // The filter rejects a channel that has the right name but is of another kind. Callers get
    // null for it, just as for a missing one.
    const RCPtr<SetupItem> channel = primaryChannelItem(setup.findChannelItem(name));
    return channel && passesFilter(filter, computeChannelFlags(*channel)) ? channel : nullptr;
}

// Each unit takes two consecutive identifiers: index 2 gets 0x000A0614 and 0x000A0615. The four
// units end at 0x000A0617, below the first `txId`.
quor::CanId PduModel::rxId1() const {
    return quor::CanId::extended(firstPduRxId + 2 * index);
}

quor::CanId PduModel::rxId2() const {
    return quor::CanId::extended(rxId1().number() + 1);
}

quor::CanId PduModel::txId() const {
    return quor::CanId::extended(firstPduTxId + index);
}

PduOutput PduModel::output(uint8_t output) const {
    return PduOutput(find(controlName(output), pduControls));
}

// The first output's status stands for all 16 channels, as `addCanSources` creates them together.
bool PduModel::hasCanSources() const {
    return bool(find(statusName(0), pduReceived));
}

bool PduModel::hasControlOutputs() const {
    return bool(output(0));
}

bool PduModel::hasCanOutputs() const {
    return bool(find(limitName(), pduSent));
}

// ---- Modes

void PduModel::setModeOff() const {
    runAsStep(setup, named(translate("Changed PDU%0 mode to OFF")), [this] {
        removeCanOutputs();
        removeControlOutputs();
        removeCanSources();
    });
}

void PduModel::setModeMonitor() const {
    // Monitor can be reached from both other modes: coming from Control, the upper layers go and
    // the received channels stay; coming from Off, they are added.
    runAsStep(setup, named(translate("Changed PDU%0 mode to Monitor")), [this] {
        removeCanOutputs();
        removeControlOutputs();
        addCanSources();
    });
}

void PduModel::setModeControl() const {
    // The order matters: `addControlOutputs` links to the received channels, and `addCanOutputs`
    // throws if a control channel is missing.
    runAsStep(setup, named(translate("Changed PDU%0 mode to Control")), [this] {
        addCanSources();
        addControlOutputs();
        addCanOutputs();
    });
}

// ---- The port

uint8_t PduModel::canPort() const {
    // Without a record for this unit, port 0 applies.
    const RCPtr<SetupItem> container = setup.getInfoItem()->itemAt(TID_PDU_CONTROL, 0);
    const RCPtr<SetupItem> record = container ? container->itemAt(TID_GROUP, index) : nullptr;
    return record ? record->getValueOr<uint8_t>(VID_CAN_PORT, 0) : 0;
}

void PduModel::setCanPort(uint8_t port) const {
    if (port == canPort()) return;
    runAsStep(setup, named(translate("Set PDU%0 CAN Port")), [&] {
        // A message of this name on another port isn't treated as the unit's and stays there. The
        // comparison needs the former port, so the new one is stored only at the end.
        const CanTransmitMsg message(find(limitName(), pduSent));
        if (message && message.port() == canPort()) message.item()->changeValueT<uint8_t>(VID_CAN_PORT, port);
        for (uint8_t each = 0; each < outputCount; ++each)
            for (const String& name : {statusName(each), currentName(each)})
                if (const RCPtr<SetupItem> channel = find(name, pduReceived))
                    moveSource(CanSetupSignal(channel), port);

        const RCPtr<SetupGroup> records =
            setup.getInfoItem()->firstItem(TID_PDU_CONTROL)->getGroup(TID_GROUP);
        // Grows the list to at least one record per unit and never shrinks it: an empty list gets
        // max(4, index + 1, 0) = 4 records.
        records->resize(std::max<uint32_t>({unitCount, index + 1U, records->count()}));
        records->itemAt(index)->insertValueT<uint8_t>(VID_CAN_PORT, port);
    });
}

// ---- What is received

void PduModel::addCanSources() const {
    // Keeps existing channels when the mode changes between Monitor and Control. Otherwise all
    // names are checked, against channels of every kind, before the first channel is created.
    if (hasCanSources()) return;
    for (uint8_t each = 0; each < outputCount; ++each)
        for (const String& name : {statusName(each), currentName(each)})
            if (setup.findChannelItem(name))
                throw quor::Exception(translate("Channel called %0 already exists").arg(name));

    for (uint8_t each = 0; each < outputCount; ++each) addCanSourcesOf(each);
    // The lists must contain the new channels before they can be linked. Linking here serves
    // control channels that already exist; new ones are linked by `addControlOutputs`.
    setup.flushNodeEvents();
    if (hasControlOutputs()) linkControlOutputs();
}

void PduModel::addCanSourcesOf(uint8_t output) const {
    // Four outputs of 16 bits fill a frame of 8 bytes. Output 5 is the second one in the frame of
    // `rxId2`: its status is at bit offset 16 + 5 = 21 and its current at 16 + 8 = 24.
    constexpr int bitsOfOutput = 16;
    const auto add = [&](const String& name, int bitOffset, uint16_t bitLength) {
        const CanSetupSignal signal = CanSetupSignal::createNamed(setup, canPort(), name);
        signal.setPredefined();
        signal.place().setByteOrder(quor::CanEndian::Big);
        signal.place().setBitOffset(uint16_t(bitsOfOutput * (output % pduOutputsInFrame) + bitOffset));
        signal.place().setBitLength(bitLength);
        signal.setCanId(output < pduOutputsInFrame ? rxId1() : rxId2());
        return signal;
    };

    const RCPtr<SetupItem> status = add(statusName(output), 5, 3).channelItem();
    if (const auto texts =
            setup.getInfoItem()->findLocalUtf8(TID_BIT_STRING, VID_NAME, "PDUErrorStatusText")) {
        // The channel's own scaling is fetched before the reference is redirected, as it couldn't
        // be reached through the channel afterwards. It is removed once the channel no longer
        // refers to it. If the setup lacks the texts, the channel keeps its scaling.
        const RCPtr<SetupItem> scaling = status->getReference(RID_SENSOR);
        status->setReference(RID_SENSOR, texts);
        scaling->remove();
    }

    const CanSetupSignal current = add(currentName(output), 8, 10);
    // Ten bits reach 1023, which gives 102.3 A, the same as `PduOutput::highestCurrentLimit`.
    current.scaling().setMultiplier(0.1);
    current.scaling().setUnits(amperes());
}

void PduModel::removeCanSources() const {
    for (uint8_t each = 0; each < outputCount; ++each)
        for (const String& name : {statusName(each), currentName(each)})
            if (const RCPtr<SetupItem> channel = find(name, pduReceived)) CanSetupSignal(channel).erase();
}

// ---- Control channels

void PduModel::addControlOutputs() const {
    if (hasControlOutputs()) return;
    for (uint8_t each = 0; each < outputCount; ++each)
        if (setup.findChannelItem(controlName(each)))
            throw quor::Exception(
                translate("PDU Control Channel called %0 already exists").arg(controlName(each)));

    for (uint8_t each = 0; each < outputCount; ++each) {
        const RCPtr<SetupItem> channel = addChannel(setup, ChannelKind::PduControl, controlName(each));
        channel->insertValueT<bool>(VID_PREDEFINED, true);
        // A new output starts disabled, with a limit of 0 A and no retries.
        const PduOutput added(channel);
        added.setRetryCount(0);
        added.setRetryDelay();
        added.setEnabled(false);
        added.setCurrentLimit(0);
    }
    // Linking looks the channels up in the lists, which don't contain the new ones before this
    // call.
    setup.flushNodeEvents();
    linkControlOutputs();
}

// Connects each output's control channel to the current and status received for the same output.
// Must run again whenever either side has been created anew.
void PduModel::linkControlOutputs() const {
    for (uint8_t each = 0; each < outputCount; ++each) {
        const PduOutput linked = output(each);
        linked.setCurrentInput(unifiedChannelOfItem(find(currentName(each), pduReceived)));
        linked.setErrorStatusInput(unifiedChannelOfItem(find(statusName(each), pduReceived)));
    }
}

/// Removes the control channels. A user's channel with the same name stays.
void PduModel::removeControlOutputs() const {
    for (uint8_t each = 0; each < outputCount; ++each) {
        UnifiedChannel* const channel = output(each).ownChannel();
        // The name and the filter could also match an output channel made by the user. Only the
        // type of the referenced sensor identifies a control channel of a unit.
        if (!channel || getReferenceTid(*channel->item(), RID_SENSOR) != TID_PDU_CONTROL) continue;
        channel->remove();
    }
}

// ---- What is sent

void PduModel::addCanOutputs() const {
    constexpr uint8_t tenTimesASecond = 6;
    constexpr double amperesOfStep = 0.4;
    if (hasCanOutputs()) return;
    // A sent channel of this name has already led to the return above, so a match here is a
    // channel of another kind.
    const bool isLimitTaken = bool(setup.findChannelItem(limitName()));
    if (isLimitTaken || find(dutyName(), pduSent))
        throw quor::Exception(translate("CAN TX Channel called %0 already exists")
                                  .arg(isLimitTaken ? limitName() : dutyName()));
    // Every output needs its control channel as the source of a signal, so this is checked before
    // the message is created.
    for (uint8_t each = 0; each < outputCount; ++each)
        if (!output(each))
            throw quor::Exception(translate("PDU Control Channel %0 not created").arg(controlName(each)));

    const CanTransmitMsg message =
        CanTransmitMsg::create(setup, canPort(), limitName(), txId(), tenTimesASecond);
    message.setPredefined();
    message.setDlc(outputCount);
    for (uint8_t each = 0; each < outputCount; ++each) {
        // Each output gets one byte, at the position of its number. In steps of 0.4 A, a limit of
        // 10 A is sent as 25.
        const CanTransmitSignal limit = message.addSignal(-1, CanTransmitType::UInt8);
        limit.setBytePosition(each);
        limit.setDbcFactor(amperesOfStep);
        limit.setUnits(amperes());
        limit.setSourceChannel(setup.findChannelItem(controlName(each)));
    }
}

void PduModel::removeCanOutputs() const {
    // As in `setCanPort`, a message on another port isn't the unit's and stays.
    const CanTransmitMsg message(find(limitName(), pduSent));
    if (message && message.port() == canPort()) message.remove();
}
