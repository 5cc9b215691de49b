/*
 * Creates sensors in a setup and judges from their stored values whether they leave numbers or
 * units unchanged. New sensors get a name that is unique among their parent's sensors of that
 * kind, then the initial values of the kind.
 */
#include "setup/sensors/sensor_items.h"

#include <unordered_set>

#include "setup/sensors/function_table.h"
#include "setup/sensors/sensor_types.h"

using quor::String;

SetupItemAdaptor createSensor(SetupItemAdaptor parent, const String& baseName, uint16_t tid) {
    const String name = uniqueSensorName(parent, baseName, tid);
    SetupItemAdaptor sensor = parent.appendItem(tid);
    sensor.setString(VID_NAME, name);
    if (tid != TID_MATHS) sensor.insertValueT<uint8_t>(VID_AUTO, 1);
    // Runs last, so the kind's own initialiser finds the name and VID_AUTO already in place.
    if (const auto initialise = sensorTypeInfo(tid).initialise) initialise(sensor);
    return sensor;
}

String uniqueSensorName(const SetupItemAdaptor& parent, const String& baseName, uint16_t tid) {
    // This search spares the common case from collecting all names. After a hit, the names under
    // this parent decide: if "Speed" and "Speed0" exist there, the result is "Speed1".
    const bool isTaken = VM5_containsUtf8ForTidAndVid(VM5_getItemSession(parent.storeItem()), tid, VID_NAME,
                                                      baseName.toUtf8().c_str());
    if (!isTaken) return baseName;
    std::unordered_set<String> taken;
    for (const SetupItemAdaptor sensor : parent.childRange(tid)) taken.insert(sensor.getString(VID_NAME));
    String name = baseName;
    for (unsigned number = 0; taken.contains(name); ++number) name = baseName + quor::toString(number);
    return name;
}

SetupItemAdaptor ensureIdentityScalar(SetupItemAdaptor setupItem) {
    // The name alone decides, so repeated calls share one scalar.
    if (SetupItemAdaptor known = setupItem.findChild(TID_SCALAR, identityScalarName)) return known;
    SetupItemAdaptor sensor = setupItem.appendItem(TID_SCALAR);
    sensor.setUtf8(VID_NAME, identityScalarName);
    sensor.insertValueT<double>(VID_MULTIPLIER, 1);
    return sensor;
}

bool isIdentityScalar(const SetupItemAdaptor& sensor) {
    // A scalar without VID_GAIN yields 10 here, so both a missing gain and a stored 0 or 10 count
    // as neutral.
    const uint8_t gain = getSensorGain(sensor);
    return isScalarSensorItem(sensor) && getSensorMultiplier(sensor) == 1 && getSensorOffset(sensor) == 0 &&
           !isSensorReciprocal(sensor) && (gain == 10 || gain == 0);
}

bool isIdentityFunctionTable(const SetupItemAdaptor& sensor) {
    return isFunctionTableSensorItem(sensor) && FunctionTable::isIdentity(sensor);
}

bool isUnitsTransparentSensor(const SetupItemAdaptor& sensor) {
    return isIdentityScalar(sensor) || isIdentityFunctionTable(sensor) || sensorTypeInfoOf(sensor).keepsUnits;
}

uint64_t getSensorBitmask(const ValueInterface& sensor) {
    // A mask of 0 counts as missing, and the next narrower one is tried. The result is 0 if all
    // three are missing or 0.
    if (const uint64_t mask = sensor.getValueOr<uint64_t>(VID_BITMASK_64, 0)) return mask;
    if (const uint32_t mask = sensor.getValueOr<uint32_t>(VID_LONG_BITMASK, 0)) return mask;
    return sensor.getValueOr<uint16_t>(VID_BITMASK, 0);
}
