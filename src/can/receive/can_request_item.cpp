/*
 * Stores each fixed frame that the display sends as a hidden output channel, and reads and edits
 * the values of that channel. What marks an output as a request is the kind of its sensor:
 * requests refer to one shared wake-up item, while the port, identifier, length, data and rate are
 * values of the output itself. Creation runs as one step, and the setters open an undo scope
 * around their writes. Separately, two steps are registered that run on whole setups: one hides
 * outputs that send messages, the other upgrades received signals.
 */
#include "can/receive/can_request_item.h"

#include <algorithm>

#include "can/receive/received_upgrade.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/model/unique_name.h"
#include "setup/store/can_identifiers.h"

using quor::CanId;
using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

// Returns 0 if the output has no sensor, so that callers can compare kinds without a null check.
uint16_t sensorTidOfOutput(const SetupItem& output) {
    const RCPtr<SetupItem> sensor = output.getReference(RID_SENSOR);
    return sensor ? sensor->getTid() : 0;
}

std::vector<RCPtr<SetupItem>> outputsOf(const Setup& setup) {
    const RCPtr<SetupGroup> outputs = setup.getInfoItem()->findGroup(TID_OUTPUT);
    return outputs ? outputs->items() : std::vector<RCPtr<SetupItem>>();
}

/// Returns the sensor that all requests share. Adds it if it is missing.
RCPtr<SetupItem> findOrAddWakeUpItem(SetupItem& info) {
    // The first item of this kind is the shared one. Another is added only if there is none, so
    // creating many requests doesn't pile up sensors.
    if (RCPtr<SetupItem> found = info.itemAt(TID_CAN_TX_WAKEUP, 0)) return found;
    RCPtr<SetupItem> added = info.appendItem(TID_CAN_TX_WAKEUP);
    added->setUtf8(VID_NAME, "CANTXWAKEUP");
    return added;
}

// Outputs that are hidden already are skipped, so a fix is reported only for an output that really
// changes, and a second run changes nothing.
void hideSentMessages(Setup& setup) {
    for (const RCPtr<SetupItem>& output : outputsOf(setup)) {
        if (output->getBool(VID_HIDDEN, false)) continue;
        const uint16_t tid = sensorTidOfOutput(*output);
        if (tid != TID_CAN_TX_WAKEUP && tid != TID_CAN_OUTPUT_SSR && tid != TID_CAN_TRANSMIT) continue;
        output->insertValueT<bool>(VID_HIDDEN, true);
        setup.reportAutomaticFix();
    }
}

} // namespace

void plugInCanMessages() {
    addSetupStep(SetupStage::CanMessages, hideSentMessages);
    addSetupStep(SetupStage::CanMessages,
                 [](Setup& setup) { upgradeReceivedSignals(setup, setup.getEditorVersion()); });
}

// For example, 100 gives "Every 100ms", 0 gives "Startup Only", and -1 gives "Respond To...".
String canRequestWhenText(int rate) {
    if (rate > 0) return translate("Every %0ms").arg(rate);
    return translate(rate == 0 ? "Startup Only" : "Respond To...");
}

CanRequestItem CanRequestItem::create(Setup& setup, const CanRequestItem& like, uint32_t port, CanId id) {
    constexpr uint16_t usualRate = 100;
    return runAsStep(setup, translate("Create CAN request item"), [&] {
        // Names count ports from 1, but the stored port counts from 0: port 0 leads to the prefix
        // "CAN Request P1-".
        const String name =
            makeUniqueName(setup, TID_OUTPUT, {.prefix = String("CAN Request P%0-").arg(port + 1)});
        const RCPtr<SetupItem> wakeUp = findOrAddWakeUpItem(*setup.getInfoItem());
        const RCPtr<SetupItem> item = setup.getInfoItem()->appendItem(TID_OUTPUT);
        item->setString(VID_NAME, name);
        item->insertValueT<uint8_t>(VID_CAN_PORT, uint8_t(port));
        item->insertValueT<bool>(VID_HIDDEN, true);
        // This reference is what makes the output a request. With another sensor, `portOf` returns
        // nothing.
        item->setReference(RID_SENSOR, wakeUp);
        writeCanId(*item, canOutputId, id);
        // Only the rate comes from `like`, even if it is 0. The identifier that `like` answers
        // isn't copied.
        item->insertValueT<uint16_t>(VID_MILLISECS, like ? like.rate() : usualRate);
        item->insertValueT<uint8_t>(VID_CAN_DLC, largestDlc);
        item->insertValueT<uint64_t>(VID_RAW_VALUE_64, 0);
        addMonitorChannel(item);

        // The channel models must know the new item by now, since `erase` and `setName` work
        // through the unified channel and do nothing without one.
        if (!channelOfItem(item))
            throw quor::InternalException(translate("Unexpected failure to create request item"));
        if (!unifiedChannelOfItem(item))
            throw quor::InternalException(translate("Unexpected failure to create request item (2)"));
        // Reads the port back from the item. A port above 255 fails here: 256 is stored as 0,
        // which isn't equal to 256.
        if (!isOnPort(*item, port))
            throw quor::InternalException(translate("Unexpected failure to create request item (3)"));
        return CanRequestItem(item);
    });
}

// A request without a stored port counts as one of port 0.
std::optional<uint32_t> CanRequestItem::portOf(const SetupItem& item) {
    if (sensorTidOfOutput(item) != TID_CAN_TX_WAKEUP) return {};
    return item.getValueOr<uint8_t>(VID_CAN_PORT, 0);
}

// Without a unified channel, nothing is removed, not even the monitor gauge. The gauge is looked
// up and removed first, while the channel that leads to it still exists.
void CanRequestItem::erase() const {
    UnifiedChannel* const family = unifiedChannelOfItem(channel);
    if (!family) return;
    const SetupUndoScope scope(*channel, translate("Remove channel %0").arg(name()));
    if (const RCPtr<SetupItem> monitor = findMonitorGauge(*channel)) monitor->remove();
    family->remove();
}

// `T` also decides the stored type, so callers pass the type that the getter reads, such as
// uint64_t for the data.
template <Velmora5::StoredNumber T>
void CanRequestItem::write(uint16_t vid, T number, const char* undoText) const {
    if (!*this) return;
    const SetupUndoScope scope(*channel, translate(undoText));
    channel->changeValueT<T>(vid, number);
}

String CanRequestItem::name() const {
    return *this ? channel->getString(VID_NAME) : String();
}

void CanRequestItem::setName(const String& newName) const {
    if (UnifiedChannel* const family = unifiedChannelOfItem(channel))
        family->getSetup().part<UnifiedChannelModel>().renameChannel(*family, newName);
}

CanId CanRequestItem::canId() const {
    return *this ? readCanId(*channel, canOutputId).value_or(CanId()) : CanId();
}

void CanRequestItem::setCanId(CanId id) const {
    if (!*this) return;
    const SetupUndoScope scope(*channel, translate("Set CAN Transmit Message CAN ID"));
    writeCanId(*channel, canOutputId, id);
}

uint8_t CanRequestItem::dlc() const {
    return *this ? channel->getValueOr<uint8_t>(VID_CAN_DLC, largestDlc) : largestDlc;
}

// A greater length is cut to the limit: 12 is stored as 8.
void CanRequestItem::setDlc(uint8_t length) const {
    write(VID_CAN_DLC, std::min(length, largestDlc), "Set CAN Transmit Message DLC");
}

uint64_t CanRequestItem::value() const {
    return *this ? channel->getValueOr<uint64_t>(VID_RAW_VALUE_64, 0) : 0;
}

void CanRequestItem::setValue(uint64_t bytes) const {
    write(VID_RAW_VALUE_64, bytes, "Set CAN Transmit Message Value");
}

// Clears the eight bits of the byte, then fills in the new ones. With the value 0x1122, number 1
// and byte 0xAB, clearing leaves 0x0022, and the result is 0xAB22. `number` must be less than 8,
// as shifting a 64-bit number by 64 is undefined.
void CanRequestItem::setByte(unsigned number, uint8_t byte) const {
    setValue((value() & ~(uint64_t(0xFF) << 8 * number)) | uint64_t(byte) << 8 * number);
}

uint16_t CanRequestItem::rate() const {
    return *this ? channel->getValueOr<uint16_t>(VID_MILLISECS, 0) : 0;
}

// This scope encloses the one in `clearRespondToId`, so a single undo brings back both the former
// rate and the answered identifier.
void CanRequestItem::setRate(uint16_t milliseconds) const {
    if (!*this) return;
    const SetupUndoScope scope(*channel, translate("Set CAN Transmit Message Rate"));
    channel->changeValueT<uint16_t>(VID_MILLISECS, milliseconds);
    clearRespondToId();
}

std::optional<CanId> CanRequestItem::respondToId() const {
    return *this ? readCanId(*channel, respondToCanId) : std::nullopt;
}

// The stored rate stays, and counts again after `clearRespondToId`.
void CanRequestItem::setRespondToId(CanId id) const {
    if (!*this) return;
    const SetupUndoScope scope(*channel, translate("Set CAN Transmit Message Respond-to CAN ID"));
    writeCanId(*channel, respondToCanId, id);
}

// The identifier can be stored as a standard or as an extended one. Both values are deleted, so
// that `respondToId` finds neither.
void CanRequestItem::clearRespondToId() const {
    if (!*this) return;
    const SetupUndoScope scope(*channel, translate("Clear CAN Transmit Message Respond-to CAN ID"));
    channel->deleteValue(respondToCanId.standardVid);
    channel->deleteValue(respondToCanId.extendedVid);
}
