/*
 * Converts the CAN transmit setup of a logger to and from items of a store. Below the log's item
 * there is one TID_CAN_TRANSMIT item, with a channel for each bus, which has messages, their
 * signals and the signals' aliases; messages and signals have one function for each direction.
 * save() compares the setup with what load() returns, so both directions must agree on the values
 * and their types.
 */
#include "logdata/stf/can_transmit_setup.h"

#include "logdata/stf/item_fields.h"

namespace qtr {

namespace {

constexpr CanIdPlace messageId{VID_CANCODE, VID_EXT_CAN_CODE, true, false};

CanTxSubSignal loadSignal(const SetupItemAdaptor& item) {
    CanTxSubSignal signal{.name = item.getString(VID_NAME),
                          .loggerChannel = item.getValueOr<int16_t>(VID_IDNUM, 0),
                          .startBit = item.getValueOr<uint8_t>(VID_CAN_DBC_START_BIT, 0),
                          .length = item.getValueOr<uint8_t>(VID_CAN_DBC_LENGTH, 0),
                          .valueType = item.getValueOr<uint8_t>(VID_CAN_DBC_DATA_TYPE, 0),
                          .isLittleEndian = item.getBool(VID_LITTLE_ENDIAN, false),
                          .aliases = {}};
    for (const SetupItemAdaptor& alias : item.childRange(TID_ALIAS))
        signal.aliases.push_back({alias.getString(VID_NAME), alias.getValueOr<uint64_t>(VID_BITMASK_64, 0)});
    return signal;
}

// Appends aliases without removing old ones, so the item must be new. The same holds for
// saveMessage() and its signals.
void saveSignal(const CanTxSubSignal& signal, SetupItemAdaptor item) {
    item.setString(VID_NAME, signal.name);
    item.insertValueT<int16_t>(VID_IDNUM, signal.loggerChannel);
    item.insertValueT<uint8_t>(VID_CAN_DBC_START_BIT, signal.startBit);
    item.insertValueT<uint8_t>(VID_CAN_DBC_LENGTH, signal.length);
    item.insertValueT<uint8_t>(VID_CAN_DBC_DATA_TYPE, signal.valueType);
    item.insertValueT<uint8_t>(VID_LITTLE_ENDIAN, signal.isLittleEndian);
    for (const CanTxSubSignal::Alias& alias : signal.aliases) {
        SetupItemAdaptor child = item.appendItem(TID_ALIAS);
        child.setString(VID_NAME, alias.name);
        child.insertValueT<uint64_t>(VID_BITMASK_64, alias.bits);
    }
}

CanTxMessage loadMessage(const SetupItemAdaptor& item) {
    // An item without a readable identifier gets a default CanId, and the message is still loaded.
    CanTxMessage message{.name = item.getString(VID_NAME),
                         .id = stf::readLogCanId(item, messageId).value_or(quor::CanId()),
                         .length = item.getValueOr<uint8_t>(VID_CAN_DLC, 0),
                         .periodMs = item.getValueOr<uint16_t>(VID_MILLISECS, 0),
                         .signals = {}};
    for (const SetupItemAdaptor& signal : item.childRange(TID_SIGNAL))
        message.signals.push_back(loadSignal(signal));
    return message;
}

void saveMessage(const CanTxMessage& message, SetupItemAdaptor item) {
    item.setString(VID_NAME, message.name);
    writeCanId(item, messageId, message.id);
    item.insertValueT<uint8_t>(VID_CAN_DLC, message.length);
    item.insertValueT<uint16_t>(VID_MILLISECS, message.periodMs);
    for (const CanTxSubSignal& signal : message.signals) saveSignal(signal, item.appendItem(TID_SIGNAL));
}

} // namespace

CanTransmitSetup CanTransmitSetup::load(const SetupItemAdaptor& logItem) {
    CanTransmitSetup setup;
    const SetupItemAdaptor item = logItem.getItem(TID_CAN_TRANSMIT, 0);
    setup.isEnabled = item.getBool(VID_ENABLED, false);
    for (const SetupItemAdaptor& bus : item.childRange(TID_CHANNEL)) {
        // Channel items with the same number share one list, and one without a number counts as
        // bus 0. A bus without messages still gets an entry, which matters when setups are
        // compared.
        auto& messages = setup.messagesByBus[bus.getValueOr<uint16_t>(VID_IDNUM, 0)];
        for (const SetupItemAdaptor& message : bus.childRange(TID_MESSAGE))
            messages.push_back(loadMessage(message));
    }
    return setup;
}

void CanTransmitSetup::save(SetupItemAdaptor logItem) const {
    // An unchanged setup writes nothing. Thus a log without a transmit item doesn't get one for a
    // default setup.
    if (*this == load(logItem)) return;
    SetupItemAdaptor item = logItem.getItem(TID_CAN_TRANSMIT, 0);
    if (!item) item = logItem.appendItem(TID_CAN_TRANSMIT);
    item.insertValueT<uint8_t>(VID_ENABLED, isEnabled);
    // Drops the old buses with all that is below them; otherwise the loop would append the new
    // ones behind them.
    item.setItemCount(TID_CHANNEL, 0);
    for (const auto& [number, messages] : messagesByBus) {
        SetupItemAdaptor bus = item.appendItem(TID_CHANNEL);
        bus.insertValueT<uint16_t>(VID_IDNUM, number);
        for (const CanTxMessage& message : messages) saveMessage(message, bus.appendItem(TID_MESSAGE));
    }
}

} // namespace qtr
