/*
 * Changes which sensor a channel refers to, and keeps its units, output type, input stages and
 * hidden companion in step. A change first leaves the old sensor, storing its reference and units
 * in an entry below the channel, and then restores the sensor kept for the new TID or takes a new
 * one. Library sensors take another path: they live in a holder below the channel and are
 * referenced by UUID. Whether a sensor is shared or owned decides if it may be renamed,
 * overwritten or removed.
 */
#include "setup/channels/channel_sensors.h"

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/item_references.h"
#include "setup/model/new_channels.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/model/unique_name.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"

using quor::RCPtr;
using quor::String;
using quor::units::UnitID;

namespace {

String undoName(const char* text, const SetupItem& channel) {
    return quor::translate(text).arg(channelDisplayName(channel));
}

/// True if the setup itself owns the sensor. Channels then never remove or rename it.
bool belongsToSetup(const SetupItem& sensor) {
    // Besides types that are bound to an instance and predefined sensors, this covers the one
    // scalar that is recognized by its name, `identityScalarName`. Renaming that scalar would make
    // it count as a channel's own.
    return isInstanceBoundSensorType(sensor.getTid()) || sensor.isPredefined() ||
           sensor.getTid() == TID_CAN_TX_WAKEUP ||
           (sensor.getTid() == TID_SCALAR && sensor.getUtf8String(VID_NAME) == identityScalarName);
}

// ---- A channel's former sensors are kept, one of each TID

RCPtr<SetupItem> findKeptSensor(const SetupItem& channel, uint16_t sensorTid) {
    // The entries are children of the channel, and their `VID_REF` holds the TID of the kept
    // sensor.
    return channel.findLocal<uint16_t>(TID_REF_TEMPLATE, VID_REF, sensorTid);
}

/// Removes entries without a TID, which older programs have left.
void dropEmptyEntries(const SetupItem& channel) {
    const RCPtr<SetupGroup> entries = channel.findGroup(TID_REF_TEMPLATE);
    if (!entries) return;
    for (const RCPtr<SetupItem>& entry : entries->items())
        if (!entry->hasValue(VID_REF)) entry->remove();
}

void keepSensor(SetupItem& channel) {
    const RCPtr<SetupItem> reference = channel.findReferenceItem(RID_SENSOR);
    // A library sensor needs no entry, as its holder stays below the channel when the channel
    // changes to another type.
    if (!reference || isSensorFromLibrary(channel)) return;
    dropEmptyEntries(channel);
    const auto sensorTid = reference->getValueOr<uint16_t>(VID_REF, 0);
    RCPtr<SetupItem> kept = findKeptSensor(channel, sensorTid);
    if (!kept) {
        kept = channel.appendItem(TID_REF_TEMPLATE);
        kept->insertValueT<uint16_t>(VID_REF, sensorTid);
    }
    // The entry stores a copy of the reference and not of the sensor. An earlier reference for the
    // same TID is replaced, so the sensor used last is the one that comes back.
    kept->deleteItems(TID_REFERENCE);
    kept->appendItem(TID_REFERENCE)->copyValuesFrom(*reference);
}

/// Keeps the channel's units with its sensor. Its formula or factor was made for them.
void keepUnits(SetupItem& channel) {
    // The TID is read from the channel's present reference, so this must run after `keepSensor`
    // has made the entry and before the reference is removed.
    const RCPtr<SetupItem> kept = findKeptSensor(channel, getReferenceTid(channel, RID_SENSOR));
    if (!kept) return;
    const UnitID converted = keptInputUnits(&channel, RID_INPUT);
    // Units that the input is converted to take precedence. Those of the source are used only if
    // there are none.
    const UnitID taken = converted.isEmpty() ? sourceUnits({&channel, RID_INPUT}) : converted;
    kept->changeString(VID_INPUT_UNITS, taken.toText());
    kept->changeString(VID_UNITS, channel.getString(VID_UNITS));
}

void takeUnitsOf(const SetupItem& sensor, SetupItem& channel) {
    // A sensor without stored units leaves those of the channel as they are.
    if (const std::optional<String> units = sensor.findString(VID_UNITS))
        channel.changeString(VID_UNITS, *units);
}

RCPtr<SetupItem> restoreSensor(SetupItem& channel, uint16_t sensorTid) {
    const RCPtr<SetupItem> kept = findKeptSensor(channel, sensorTid);
    const RCPtr<SetupItem> sensor = kept ? kept->getReference(RID_SENSOR) : nullptr;
    // An entry may outlast its sensor. Null then tells the caller to take a new one.
    if (!sensor) return nullptr;
    channel.appendItem(TID_REFERENCE)->copyValuesFrom(*kept->findReferenceItem(RID_SENSOR));
    // The sensor's own units win over those in the entry, which were the channel's when it left
    // the sensor.
    takeUnitsOf(sensor->hasValue(VID_UNITS) ? *sensor : *kept, channel);
    // If the input is shown in other units now, a check converts it.
    const UnitID taken = UnitID::fromText(kept->getString(VID_INPUT_UNITS));
    if (const RCPtr<SetupItem> input = channel.findReferenceItem(RID_INPUT); input && !taken.isEmpty())
        setInputLabel(input.get(), taken);
    return sensor;
}

// ---- The hidden channel that an on-change channel needs

void addRevertCompanion(SetupItem& channel) {
    Setup& setup = channel.getSetup();
    const String name = channelBaseName(channel) + ChannelSuffix::onChangeRevert;
    const RCPtr<SetupItem> companion =
        addAutoChannel(setup, ChannelKind::OnChange, freeChannelName(setup, name));
    companion->insertValueT<uint8_t>(VID_HIDDEN, 1);
    // Both directions are needed: `removeRevertCompanion` starts from the channel, while the
    // naming functions start from the companion and check that the channel refers back to it.
    setXref(*companion, RID_SENSOR_OUTPUT, VID_NAME, channel);
    setXref(channel, RID_REVERT_COMPANION, VID_NAME, *companion);
}

void removeRevertCompanion(SetupItem& channel) {
    const RCPtr<SetupItem> companion = getXref(channel, RID_REVERT_COMPANION);
    if (!companion) return;
    // The companion is looked up through the cross reference, so the reference goes last.
    removeChannelItem(*companion);
    removeXref(channel, RID_REVERT_COMPANION);
}

// ---- Changing the sensor

/// Removes the conversion of the input. Also removes filters if the new sensor can't have any.
void leaveInput(SetupItem& channel, uint16_t newSensorTid) {
    // Without a sensor, or with `TID_COMSTR`, the input is read directly, so filters and
    // conversions both go.
    if (newSensorTid == 0 || newSensorTid == TID_COMSTR) return removeStages(channel, RID_INPUT);
    // A channel that is itself a filter or conversion keeps its input as it is. For others, only
    // the conversion goes and the filters stay.
    if (InputModifierChain::kindOf(channel) != InputModifierChain::Kind::None) return;
    InputModifierChain input(&channel, RID_INPUT);
    if (const RCPtr<SetupItem> conversion = input.conversionStage()) input.remove(conversion);
}

void leaveSensor(SetupItem& channel) {
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    // The companion must go while the reference still tells that the sensor is an on-change
    // sensor.
    if (sensor && sensor->getTid() == TID_ON_CHANGE) removeRevertCompanion(channel);
    // The order matters: `keepSensor` makes the entry that `keepUnits` fills, and both read the
    // reference that is removed next.
    keepSensor(channel);
    keepUnits(channel);
    channel.removeReference(RID_SENSOR);
    // The flag is cleared last, as `keepSensor` uses it to skip library sensors.
    if (isSensorFromLibrary(channel)) channel.insertValueT<uint8_t>(VID_FROM_LIBRARY, 0);
}

void setOutputType(SetupItem& channel, uint16_t sensorTid) {
    channel.changeValueT<uint16_t>(VID_OUTPUT_TYPE,
                                   static_cast<uint16_t>(sensorTypeInfo(sensorTid).outputType));
}

RCPtr<SetupItem> takeNewSensor(SetupItem& channel, uint16_t sensorTid) {
    Setup& setup = channel.getSetup();
    const bool isMissing =
        isInstanceBoundSensorType(sensorTid) && setup.getInfoItem()->itemCount(sensorTid) == 0;
    // A missing instance is an error only if the display type doesn't support the sensor either.
    // Otherwise `findOrCreateSensor` provides it.
    if (isMissing && !setup.getDisplayType().supportsSensor(sensorTid))
        throw quor::Exception("Sensor instance not found");
    RCPtr<SetupItem> sensor = findOrCreateSensor(setup, sensorTid, makeSensorName(channel, sensorTid));
    channel.createReference(RID_SENSOR, VID_NAME, *sensor);
    return sensor;
}

// ---- Sensors from the library are children of the channel

void linkLibrarySensor(SetupItem& channel, const SetupItem& sensor) {
    channel.insertValueT<uint8_t>(VID_FROM_LIBRARY, 1);
    // The reference goes by UUID, so the sensor must have one before this call. Sensors outside
    // the library are referenced by name.
    channel.createReference(RID_SENSOR, VID_UUID_STR, sensor);
    channel.changeString(VID_UNITS, sensor.getString(VID_UNITS));
    setOutputType(channel, sensor.getTid());
}

RCPtr<SetupItem> createLibrarySensor(SetupItem& channel) {
    const RCPtr<SetupItem> holder = channel.appendItem(TID_SENSOR_LIBRARY);
    // `VID_REF` must match the TID of the child, as `findOrCreateLibrarySensor` uses it to find
    // the sensor again.
    holder->insertValueT<uint16_t>(VID_REF, TID_SCALAR);
    RCPtr<SetupItem> sensor = holder->appendItem(TID_SCALAR);
    const quor::Uuid uuid = quor::Uuid::create();
    sensor->setUuid(uuid);
    // The UUID also serves as the name, so no name has to be chosen.
    sensor->setString(VID_NAME, uuid.toString());
    return sensor;
}

RCPtr<SetupItem> findOrCreateLibrarySensor(SetupItem& channel) {
    // A holder from an earlier use is taken up again, so its settings return. A holder that names
    // no TID, or has no child of that TID, raises an exception and isn't replaced.
    const RCPtr<SetupItem> holder = channel.itemAt(TID_SENSOR_LIBRARY, 0);
    if (!holder) return createLibrarySensor(channel);
    const auto sensorTid = holder->getValueOr<uint16_t>(VID_REF, 0);
    if (sensorTid == 0) throw quor::Exception("Invalid library sensor reference");
    RCPtr<SetupItem> sensor = holder->itemAt(sensorTid, 0);
    if (!sensor) throw quor::Exception("Invalid library sensor reference (2)");
    return sensor;
}

RCPtr<SetupItem> changeToLibrarySensor(SetupItem& channel) {
    if (isSensorFromLibrary(channel)) return channel.getReference(RID_SENSOR);
    const SetupUndoScope scope(channel, undoName("Change sensor type on channel %0", channel));
    // The old sensor must be left before `linkLibrarySensor` sets the flag and the new reference,
    // or it would be taken for a library sensor and not be kept.
    leaveSensor(channel);
    leaveInput(channel, TID_SENSOR_LIBRARY);
    RCPtr<SetupItem> sensor = findOrCreateLibrarySensor(channel);
    linkLibrarySensor(channel, *sensor);
    return sensor;
}

} // namespace

ScalingKind scalingKindOfChannel(const SetupItem& channel) {
    if (!channel.isValid()) return ScalingKind::None;
    // The library comes first, so a scalar from the library is reported as `SensorLibrary` and not
    // as the kind of its TID.
    if (isSensorFromLibrary(channel)) return ScalingKind::SensorLibrary;
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    const ScalingKind kind = sensor ? scalingKindOfSensor(sensor->getTid()) : ScalingKind::None;
    if (kind != ScalingKind::None) return kind;

    const ChannelFlags flags = computeChannelFlags(channel);
    // The TID comes from the reference itself, so a channel whose sensor can't be found still gets
    // a kind. Text is checked before it, and a filter counts only if nothing else fits.
    const uint16_t wantedTid = getReferenceTid(channel, RID_SENSOR);
    if (flags & ChannelFlag::Text) return ScalingKind::Text;
    if (wantedTid == TID_FUNCTION) return ScalingKind::Function;
    if (wantedTid == TID_SCALAR) return ScalingKind::Linear;
    return flags & ChannelFlag::Filter ? ScalingKind::Filter : ScalingKind::None;
}

bool isSensorFromLibrary(const SetupItem& channel) {
    return channel.getBool(VID_FROM_LIBRARY, false);
}

bool isSensorShared(const SetupItem& channel) {
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    if (!sensor) return false;
    // Library and setup sensors count as shared whatever refers to them. For others, a reference
    // from outside the channel decides.
    return isSensorFromLibrary(channel) || belongsToSetup(*sensor) ||
           sensor->hasReferrer([&](const SetupItem& reference) {
               // An entry for a former sensor isn't a use. If another channel merely keeps this
               // sensor, it still counts as this channel's own.
               const bool isOnlyKept = reference.getParent()->getTid() == TID_REF_TEMPLATE;
               return !isOnlyKept && !reference.isDescendantOf(channel);
           });
}

bool ownsSensor(const SetupItem& channel) {
    return channel.getReference(RID_SENSOR) && !isSensorShared(channel);
}

String makeSensorName(const SetupItem& channel, uint16_t sensorTid) {
    // The prefix is the stored name with a dot, such as "Oil.", so a renamed channel must have its
    // new name before this is called.
    return makeUniqueName(channel.getSetup(), sensorTid, {.prefix = channel.getString(VID_NAME) + "."});
}

// Returns the channel's sensor after the change, or null for TID 0, which leaves the channel
// without a sensor. If a sensor of this type is already in use, nothing changes, unless it comes
// from the library: the channel then gets one outside it.
RCPtr<SetupItem> changeSensorType(SetupItem& channel, uint16_t sensorTid) {
    if (sensorTid == TID_SENSOR_LIBRARY) return changeToLibrarySensor(channel);
    RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    if (sensor && sensor->getTid() == sensorTid && !isSensorFromLibrary(channel)) return sensor;

    const SetupUndoScope scope(channel, undoName("Change sensor type on channel %0", channel));
    // This and the units must be read before `leaveSensor`, which removes the reference they
    // depend on. They matter if both the old and the new type keep the units of the input.
    const bool goesOnPassing =
        sensorTypeInfoOf(sensor.get()).keepsUnits && sensorTypeInfo(sensorTid).keepsUnits;
    const quor::units::UnitID units = getInputUnits(channel);
    leaveSensor(channel);
    // Filter sensors can work behind the present filters and conversions, so the input is left
    // alone for them.
    if (!isFilterSensorType(sensorTid)) leaveInput(channel, sensorTid);
    if (sensorTid == 0) return nullptr;
    // A kept sensor comes first. Going from a scalar to a function and back thus returns the
    // former scalar with its factor, as long as it still exists.
    sensor = restoreSensor(channel, sensorTid);
    if (!sensor) sensor = takeNewSensor(channel, sensorTid);
    setOutputType(channel, sensorTid);
    if (sensorTid == TID_ON_CHANGE) addRevertCompanion(channel);
    // Restoring may have brought back the units of an earlier time. The units from before the
    // change are set again, and the sensor is read anew because the reference may lead elsewhere
    // afterwards.
    if (goesOnPassing && getInputUnits(channel) != units) {
        setInputUnits(channel, units);
        sensor = channel.getReference(RID_SENSOR);
    }
    return sensor;
}

void setSensorFromLibrary(SetupItem& channel, const ValueInterface& librarySensor) {
    const SetupUndoScope scope(channel, undoName("Set sensor from library on channel %0", channel));
    leaveSensor(channel);
    leaveInput(channel, TID_SENSOR_LIBRARY);
    // Removes the holder of an earlier library sensor. `leaveSensor` has already removed a
    // reference to it.
    channel.deleteItems(TID_SENSOR_LIBRARY);
    const RCPtr<SetupItem> holder = channel.appendItem(TID_SENSOR_LIBRARY);
    const RCPtr<SetupItem> sensor = holder->appendCopyOf(librarySensor);
    // The copy gets its own UUID, so that channels with the same library sensor refer to separate
    // copies. It must be set before `linkLibrarySensor` creates the reference.
    sensor->setUuid(quor::Uuid::create());
    holder->insertValueT<uint16_t>(VID_REF, sensor->getTid());
    linkLibrarySensor(channel, *sensor);
}

void setSharedSensor(SetupItem& channel, SetupItem& sensor) {
    if (channel.getReference(RID_SENSOR) == &sensor) return;
    const SetupUndoScope scope(channel, undoName("Set shared sensor on channel %0", channel));
    // Changing the type first sets the output type, input and companion as for any other change.
    // It may create or restore a sensor that is needed only until the shared one is linked.
    const RCPtr<SetupItem> former = changeSensorType(channel, sensor.getTid());
    // Ownership must be checked before the reference changes, as it is judged by the sensor that
    // the channel refers to.
    const bool wasOwn = ownsSensor(channel);
    channel.createReference(RID_SENSOR, VID_NAME, sensor);
    takeUnitsOf(sensor, channel);
    // The former sensor is removed if it was the channel's own. The comparison protects the shared
    // sensor itself, which `changeSensorType` may have restored from an entry.
    if (wasOwn && former != &sensor) former->remove();
}

RCPtr<SetupItem> unshareSensor(SetupItem& channel) {
    RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    // `isSensorShared` is false without a sensor, so the TID is never read from null, and the
    // result is null then. Sensors bound to an instance can't be copied and are returned as they
    // are.
    if (!isSensorShared(channel) || isInstanceBoundSensorType(sensor->getTid())) return sensor;
    const SetupUndoScope scope(channel, quor::translate("Unshare sensor"));
    RCPtr<SetupItem> copy = sensor->duplicate(makeSensorName(channel, sensor->getTid()));
    // A copy that still counted as predefined would belong to the setup, and so would remain
    // shared.
    copy->deleteValue(VID_PREDEFINED);
    channel.createReference(RID_SENSOR, VID_NAME, *copy);
    // Makes the entry for this TID lead to the copy. Otherwise, a later return to this type could
    // bring back the shared sensor.
    keepSensor(channel);
    return copy;
}

void pasteSensor(SetupItem& channel, const ValueInterface& copied) {
    const SetupUndoScope scope(channel, undoName("Paste sensor on channel %0", channel));
    const uint16_t sensorTid = VM5_getTid(copied.storeItem(), nullptr);
    changeSensorType(channel, sensorTid);
    // For these types only the type is taken over. The copied settings aren't used, as the sensor
    // belongs to the setup.
    if (isInstanceBoundSensorType(sensorTid)) return;

    // The sensor is overwritten below, so it must be the channel's own first, or other channels
    // would change too.
    const RCPtr<SetupItem> sensor = unshareSensor(channel);
    // Name and UUID identify this sensor to its references. They are saved here because `clear`
    // and `copyFrom` replace them.
    const String name = sensor->getString(VID_NAME);
    const std::optional<std::string> uuid = sensor->findUtf8String(VID_UUID_STR);
    sensor->clear();
    sensor->copyFrom(copied);
    sensor->deleteValue(VID_PREDEFINED);
    sensor->setString(VID_NAME, name);
    if (uuid)
        sensor->setUtf8(VID_UUID_STR, *uuid);
    else
        sensor->deleteValue(VID_UUID_STR);
    // A copied sensor without named units leaves the channel's units unchanged.
    if (!getNamedUnits(*sensor).isEmpty()) takeUnitsOf(*sensor, channel);
}

void removeOwnSensor(const SetupItem& channel) {
    // Sensors that are shared, predefined or from the library stay, and so does a channel without
    // a sensor. Call it while the channel still has its reference.
    if (ownsSensor(channel)) channel.getReference(RID_SENSOR)->remove();
}
