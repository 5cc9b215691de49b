/*
 * Adds channels to a setup, together with the sensors or sources behind them. `addChannel` chooses
 * by kind: received channels become a TID_SOURCE item, numeric ones a lone TID_OUTPUT item, and
 * the rest a TID_OUTPUT item that refers to a sensor through RID_SENSOR. For the last group,
 * `sensorsOfKinds` gives the sensor's TID, and `complete` adds extras after the sensor is linked.
 * The public functions that name an undo step open their scope before the first change, so that
 * all items made for one channel fall within it.
 */
#include "setup/model/new_channels.h"

#include <algorithm>
#include <iterator>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/model/can_port_items.h"
#include "setup/model/channel_items.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/model/unique_name.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_lists.h"
#include "setup/sensors/sensor_types.h"

using quor::RCPtr;
using quor::String;

namespace {

/// A kind of channel that has a sensor of this TID.
struct SensorOfKind {
    ChannelKind kind;
    uint16_t tid;
};
// Source, CAN and numeric kinds are missing here because `addChannel` handles them before it
// searches this table. Scalar and UnitsConversion share a TID; `complete` tells them apart by a
// value on the channel.
constexpr SensorOfKind sensorsOfKinds[] = {
    {ChannelKind::Text, TID_BIT_STRING},
    {ChannelKind::Scalar, TID_SCALAR},
    {ChannelKind::FunctionTable, TID_FUNCTION},
    {ChannelKind::Logic, TID_ALARM},
    {ChannelKind::Notification, TID_ERROR_STRING},
    {ChannelKind::BitmapSelector, TID_BITMAP_SEL},
    {ChannelKind::ColourGradient, TID_COLOUR_GRADIENT},
    {ChannelKind::Filter, TID_RATE_FILTER},
    {ChannelKind::Stopwatch, TID_STOPWATCH},
    {ChannelKind::PerformanceTimer, TID_PERFORMANCE_TIMER},
    {ChannelKind::OnChange, TID_ON_CHANGE},
    {ChannelKind::UnitsConversion, TID_SCALAR},
    {ChannelKind::PduControl, TID_PDU_CONTROL},
};

RCPtr<SetupItem> createChannelItem(Setup& setup, const String& name, SensorOutputType outputType) {
    SetupItem& info = *setup.getInfoItem();
    // Both checks must succeed for the exception, so a name that `isNameTaken` reports is still
    // accepted if the info item has no channel stored under it. This runs before anything is
    // appended, so a duplicate leaves the setup unchanged.
    if (isNameTaken(setup, TID_OUTPUT, name) && info.findLocalUtf8(TID_OUTPUT, VID_NAME, storedName(name)))
        throw quor::Exception("Duplicate channel name: " + name);
    RCPtr<SetupItem> channel = info.appendItem(TID_OUTPUT);
    channel->setString(VID_NAME, name);
    channel->insertValueT<uint16_t>(VID_OUTPUT_TYPE, static_cast<uint16_t>(outputType));
    return channel;
}

RCPtr<SetupItem> createChannelWithSensor(Setup& setup, uint16_t sensorTid, const String& name) {
    RCPtr<SetupItem> channel = createChannelItem(setup, name, sensorTypeInfo(sensorTid).outputType);
    // Refers to the sensor by the sensor's own name. A shared sensor may be called something other
    // than this channel.
    channel->createReference(RID_SENSOR, VID_NAME, *findOrCreateSensor(setup, sensorTid, name));
    return channel;
}

RCPtr<SetupItem> createSource(Setup& setup, const String& name) {
    RCPtr<SetupItem> source = setup.getInfoItem()->appendItem(TID_SOURCE);
    source->setString(VID_NAME, name);
    return source;
}

/// Adds what new channels of some kinds need from the start.
void complete(SetupItem& channel, ChannelKind kind) {
    // Works on the linked sensor, so RID_SENSOR must be set before `complete` is called.
    if (kind == ChannelKind::Logic) appendLogicCondition(channel.getReference(RID_SENSOR).get());
    if (kind == ChannelKind::Notification) addNotificationMessage(channel);
    // This mark is put on the channel, not on the sensor.
    if (kind == ChannelKind::UnitsConversion)
        channel.insertValueT<ModifierKind>(VID_NJ_MOD_TYPE, ModifierKind::Conversion);
}

String undoName(const String& channelName) {
    return quor::translate("Add Channel %0").arg(channelName);
}

} // namespace

RCPtr<SetupItem> findOrCreateSensor(Setup& setup, uint16_t sensorTid, const String& name) {
    const RCPtr<SetupItem>& info = setup.getInfoItem();
    if (isInstanceBoundSensorType(sensorTid)) {
        // The name is ignored here: the existing sensor keeps the one it has.
        if (RCPtr<SetupItem> shared = info->itemAt(sensorTid, 0)) return shared;
        // If this type is bound to the setup, its sensor must exist already. It isn't created on
        // demand like the others.
        if (sensorTid == TID_COLOUR_GRADIENT)
            throw quor::Exception("Default colour gradient sensor not found");
    }
    // `storeItem` gives a handle, which is turned back into the item that callers need.
    return setup.getItemOfHandle(createSensor(info.get(), name, sensorTid).storeItem());
}

RCPtr<SetupItem> addChannel(Setup& setup, ChannelKind kind, const String& name) {
    const SetupUndoScope scope(setup, undoName(name));
    if (kind == ChannelKind::Source) return createSource(setup, name);
    // Ports count from 0: CanSource1 gives port 0, the kind with value 4 gives port 2, and
    // CanSource8 gives port 7.
    if (kind >= ChannelKind::CanSource1 && kind <= ChannelKind::CanSource8)
        return addCanSource(setup, name,
                            static_cast<uint32_t>(kind) - static_cast<uint32_t>(ChannelKind::CanSource1));
    if (kind == ChannelKind::Numeric) return createChannelItem(setup, name, SensorOutputType::Numeric);

    // A new kind needs a row in the table or a branch above, or else it ends in the exception
    // below.
    const auto sensor = std::ranges::find(sensorsOfKinds, kind, &SensorOfKind::kind);
    if (sensor == std::end(sensorsOfKinds))
        throw quor::Exception("SetupModel::addChannel: Unhandled channel type");
    RCPtr<SetupItem> channel = createChannelWithSensor(setup, sensor->tid, name);
    complete(*channel, kind);
    return channel;
}

RCPtr<SetupItem> addAutoChannel(Setup& setup, ChannelKind kind, const String& name) {
    // Opened here as well, although `addChannel` opens its own, so that the VID_AUTO value set
    // afterwards is covered too.
    const SetupUndoScope scope(setup, undoName(name));
    RCPtr<SetupItem> channel = addChannel(setup, kind, name);
    channel->insertValueT<uint8_t>(VID_AUTO, 1);
    // For received kinds, the value goes to the source item, since that is what `addChannel`
    // returns.
    return channel;
}

RCPtr<SetupItem> addChannelWithTID(Setup& setup, uint16_t sensorTid, const String& name) {
    const SetupUndoScope scope(setup, undoName(name));
    const SensorTypeInfo& type = sensorTypeInfo(sensorTid);
    // Both checks come before any change. A TID of 0 in the result marks a type that can't be
    // used.
    if (type.tid == 0) throw quor::Exception("SetupModel::addChannelWithTID: Invalid sensor type");
    if (type.outputType == SensorOutputType::None)
        throw quor::Exception("SetupModel::addChannelWithTID: sensor output type not handled");
    // `complete` isn't called on this path, so a caller that wants a first condition or message
    // has to add it.
    return createChannelWithSensor(setup, sensorTid, name);
}

RCPtr<SetupItem> addCanSource(Setup& setup, const String& name, uint32_t port) {
    const RCPtr<SetupItem> equipment = getCanPortItem(setup, port);
    if (!equipment) throw quor::Exception("addCanSource: Invalid source external equipment index");
    // The source becomes a child of the port's item. Sources of the kind ChannelKind::Source are
    // children of the info item instead.
    RCPtr<SetupItem> source = equipment->appendItem(TID_SOURCE);
    source->setString(VID_NAME, name);
    source->insertValueT<uint16_t>(VID_CAN_OUTPUT, 0);
    return source;
}

void addNotificationMessage(SetupItem& channel) {
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    if (!sensor) return;
    // Read before appending, so it is the index of the new message: 0 for the first, 2 if the
    // sensor has two already.
    const uint32_t position = sensor->itemCount(TID_GROUP);
    const RCPtr<SetupItem> message = sensor->appendItem(TID_GROUP);
    message->setUtf8(VID_VARSTR, {});
    message->setUtf8(VID_FORMAT, {});
    // The text lives in the sensor, and the channel holds only its index. Removing or reordering
    // the sensor's TID_GROUP items would make this number point to another message.
    channel.appendItem(TID_GROUP)->insertValueT<uint16_t>(VID_IDNUM, static_cast<uint16_t>(position));
}
