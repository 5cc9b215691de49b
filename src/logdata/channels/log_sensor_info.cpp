/*
 * Describes how raw samples become physical values. The description is filled from an ECU object
 * or a setup item, and can be written back to an item. `kind()` is derived from `tid`, and the
 * loaders and savers use it to choose the scaling, mask and tables, so `tid` has to be settled
 * before a step that depends on the kind. `load` does this first, then reads the common values and
 * ends with the tables. It returns false for an unknown kind, and for an attached maths item with
 * a `VID_LONG_VARSTR` value.
 */
#include "logdata/channels/log_sensor_info.h"

#include <cmath>

#include "ecu/model/ecu_object.h"
#include "ecu/model/enumeration.h"
#include "framework/base/tagged_number_text.h"
#include "logdata/channels/v1_formatter.h"
#include "logdata/channels/v2_formatter.h"
#include "setup/sensors/maths_sensor.h"
#include "setup/store/ids.h"

namespace qtr {

using quor::TaggedNumber;
using quorcom::RationalFunction;

namespace {

/// The VID_SCALING_TYPE that stands for the item's own type.
constexpr uint16_t ownScalingType = 252;

// Two item types share `Integrate`. A type that isn't listed has the kind `None`, which makes
// `load` refuse the item.
constexpr std::pair<uint16_t, LogSensorInfo::Kind> sensorKinds[] = {
    {TID_SCALAR, LogSensorInfo::Kind::Scalar},
    {TID_RATIONAL, LogSensorInfo::Kind::Rational},
    {TID_INTEGRATE, LogSensorInfo::Kind::Integrate},
    {TID_INTEGRATOR, LogSensorInfo::Kind::Integrate},
    {TID_BITMASK, LogSensorInfo::Kind::Bitmask},
    {TID_FUNCTION, LogSensorInfo::Kind::FunctionTable},
    {TID_FUNCTION_STRING, LogSensorInfo::Kind::FunctionString},
    {TID_COMSTR, LogSensorInfo::Kind::ComString},
    {TID_BIT_STRING, LogSensorInfo::Kind::BitString},
    {TID_MATHS, LogSensorInfo::Kind::Maths},
};

int8_t gainOfEntry(const LogMapEntry& entry, const quorcom::EcuObject& object) {
    // Two-byte entries get 0, matching `loadSampleType`, where a gain of 0 stands for a sample of
    // two bytes. Widths other than 1 and 2 have no gain.
    if (entry.width != 1) return entry.width == 2 ? 0 : LogSensorInfo::noGain;
    const quorcom::DataRef& bytes = object.storage().dataRef;
    const bool isBigEndian = object.resolvedEndianMode() == quor::ByteOrder::Big;
    const bool isHighByte =
        bytes.size == 2 && uint32_t(entry.position) + (isBigEndian ? 0 : 1) == bytes.address;
    return isHighByte ? 9 : 1;
}

RationalFunction functionOfShift(int shift) {
    // A shift of 3 gives the factor 8. A shift of -3 puts the 8 in the last coefficient, so that
    // the value is divided by 8.
    if (shift >= 0) return RationalFunction::linear(std::ldexp(1.0, shift), 0.0);
    return {1.0, 0.0, 0.0, std::ldexp(1.0, -shift)};
}

template <class Value>
void writeOrDelete(SetupItemAdaptor& item, uint16_t vid, bool isWanted, Value value) {
    // An unwanted value is deleted, so that none stays from an earlier save. `Value` also sets the
    // stored type, so the casts in the calls matter.
    if (isWanted)
        item.insertValueT<Value>(vid, value);
    else
        item.deleteValue(vid);
}

void writeOrDelete(SetupItemAdaptor& item, uint16_t vid, const quor::String& text) {
    if (text.empty())
        item.deleteValue(vid);
    else
        item.setString(vid, text);
}

} // namespace

LogSensorInfo::LogSensorInfo(const quorcom::EcuObject& object)
    : name(object.displayName(nullptr)),
      dataType(object.rawType(nullptr)),
      isSigned(object.isSigned(nullptr)),
      bitmask(object.bitMask()) {
    const quorcom::ValueRange range = object.range(quorcom::defaultPosition, false, nullptr);
    minimum = range.minimum.toDouble();
    maximum = range.maximum.toDouble();
    // A table wins over texts, and a scaling is only taken if the object has neither.
    if (const FunctionTable* const table = object.getFunctionTable()) {
        tid = TID_FUNCTION;
        functionTable = *table;
    } else if (const quorcom::Enumeration* const texts = object.getEnumeration(nullptr)) {
        tid = TID_BIT_STRING;
        bitString = texts->toBitStringTable();
    } else {
        scaling = object.ownFunction(nullptr);
        tid = scaling.isLinear() ? TID_SCALAR : TID_RATIONAL;
    }
}

LogSensorInfo::LogSensorInfo(const LogMapEntry& entry, const quorcom::EcuObject& object)
    : LogSensorInfo(object) {
    gain = gainOfEntry(entry, object);
    const int shift = object.storage().bitShift;
    // The mask moves against the shift: 0xFF0 becomes 0xFF with a shift of 4, and 0xFF00 with -4.
    // Shifting a 64-bit value by 64 or more is undefined in C++, so such a mask becomes 0.
    bitmask = std::abs(shift) >= 64 ? 0 : shift > 0 ? bitmask >> shift : bitmask << -shift;
    const RationalFunction linked = functionOfShift(shift).compose(object.userScalarFunction(nullptr));
    if (kind() == Kind::FunctionTable) {
        for (FunctionTable::Point& point : functionTable.points) point.real = linked.evaluate(point.real);
        // The points have changed, so the ranges have to be brought up to date.
        functionTable.updateRanges();
    } else if (kind() != Kind::BitString) {
        scaling = RationalFunction::linear(gainWeight(), 0.0).compose(linked.compose(scaling));
        // A linear or reciprocal result keeps the type that the other constructor chose.
        if (!scaling.isLinearOrReciprocal()) tid = TID_RATIONAL;
    }
}

LogSensorInfo::Kind LogSensorInfo::kind() const {
    for (const auto& [itemType, itemKind] : sensorKinds)
        if (itemType == tid) return itemKind;
    return Kind::None;
}

void LogSensorInfo::setSigned(bool hasSign) {
    // A floating type never counts as signed here. The flag in `dataType` is kept in step, unless
    // no type is set.
    isSigned = hasSign && (dataType & TaggedNumber::floatingFlag) == 0;
    if (dataType != TaggedNumber::None)
        dataType = TaggedNumber::Tag((dataType & ~TaggedNumber::signedFlag) |
                                     (isSigned ? TaggedNumber::signedFlag : 0));
}

void LogSensorInfo::updateFormatter() {
    // Dropped first, so that an empty format or another format kind leaves no formatter.
    formatter.reset();
    if (format.empty()) return;
    if (formatKind == FormatKind::V1) formatter = new V1Formatter(format);
    if (formatKind == FormatKind::V2) formatter = new V2Formatter(format.toUtf8());
}

bool LogSensorInfo::load(const SetupItemAdaptor& item) {
    groupIndex = -1;
    tid = item.getValueOr<uint16_t>(VID_SCALING_TYPE, ownScalingType);
    const bool isOwnKind = tid == ownScalingType;
    if (isOwnKind) tid = VM5_getTid(item.storeItem(), &groupIndex);
    // Only `tid` and `groupIndex` have changed when this returns.
    if (kind() == Kind::None) return false;
    bookmark.number = VM5_createBookmark(item.storeItem());

    name = item.getString(VID_NAME);
    comment = item.getString(VID_COMMENT);
    units = quor::units::UnitID::fromText(item.getString(VID_UNITS));
    format = item.getString(VID_FORMAT);
    updateFormatter();
    loadSampleType(item);
    loadBitmask(item);
    minimum = item.getValueOr<double>(VID_MIN, minimum);
    maximum = item.getValueOr<double>(VID_MAX, maximum);
    isReciprocal = item.getBool(VID_RECIPROCAL, false);
    scaling =
        kind() == Kind::Rational ? RationalFunction::loadRational(item) : RationalFunction::loadLinear(item);
    if (kind() == Kind::ComString) count = item.getValueOr<int16_t>(VID_COUNT, count);

    // An item that names another scaling type may hold its tables in a child of that type. Without
    // an attached child, the item itself is read.
    const SetupItemAdaptor child = isOwnKind ? SetupItemAdaptor() : item.getItem(tid, 0);
    return loadTables(child && !VM5_isItemDetached(child.storeItem()) ? child : item);
}

void LogSensorInfo::loadSampleType(const SetupItemAdaptor& item) {
    gain = item.getValueOr<int8_t>(VID_GAIN, 0);
    // This size, and the sign below, hold for sensors without a data type; a known type overrides
    // both.
    sampleSize = gain == 0 ? 2 : 1;
    isSigned = item.getBool(VID_SIGNED, false);
    hasByteOrder = item.hasValue(VID_LITTLE_ENDIAN);
    isLittleEndian = item.getBool(VID_LITTLE_ENDIAN, false);
    if (const auto code = item.getValueTP<uint8_t>(VID_DATA_TYPE))
        dataType = quor::fromRawDataType(*code).tag;
    if (dataType == TaggedNumber::None) return;
    sampleSize = int32_t(dataType & TaggedNumber::sizeMask);
    isSigned = (dataType & TaggedNumber::signedFlag) != 0;
    // The gain has to agree with the size: a four-byte type with a stored gain of 0 gets `noGain`,
    // because 0 stands for two bytes.
    gain = sampleSize == 2 ? 0 : gain == 0 ? noGain : gain;
}

void LogSensorInfo::loadBitmask(const SetupItemAdaptor& item) {
    const uint16_t oldest = kind() == Kind::Bitmask ? item.getValueOr<uint16_t>(VID_BITMASK, 0) : 0;
    // The widest stored mask wins. The 32-bit value that `save` writes has only the low bits, so
    // 0x1FFFFFFFF is complete in the 64-bit value alone.
    bitmask = item.getValueOr<uint64_t>(VID_BITMASK_64, item.getValueOr<uint32_t>(VID_LONG_BITMASK, oldest));
}

bool LogSensorInfo::loadTables(const SetupItemAdaptor& item) {
    if (VM5_isItemDetached(item.storeItem())) return true;
    if (kind() == Kind::FunctionTable) functionTable.load(item);
    if (kind() == Kind::FunctionString) functionString.load(item);
    if (kind() == Kind::BitString) bitString.load(item);
    if (kind() != Kind::Maths) return true;
    if (item.hasValue(VID_LONG_VARSTR)) return false;
    mathFunction = item.getString(VID_MATH_FUNCTION);
    mathsOperators = loadMathFormula(item);
    // An item without a function text gets one from its operators.
    if (mathFunction.empty()) mathFunction = mathsOperators.scriptText();
    return true;
}

void LogSensorInfo::save(SetupItemAdaptor item) const {
    item.setString(VID_NAME, name);
    writeOrDelete(item, VID_COMMENT, comment);
    writeOrDelete(item, VID_UNITS, units.toText());
    item.insertValueT<int8_t>(VID_GAIN, gain);
    item.insertValueT<bool>(VID_SIGNED, isSigned);
    item.insertValueT<double>(VID_MIN, minimum);
    item.insertValueT<double>(VID_MAX, maximum);
    if (kind() == Kind::Rational)
        scaling.saveRational(item);
    else
        scaling.writeVelmoraLinear(item);
    writeOrDelete(item, VID_FORMAT, format);
    writeOrDelete(item, VID_LONG_BITMASK, bitmask != 0, uint32_t(bitmask));
    writeOrDelete(item, VID_BITMASK_64, bitmask != 0, bitmask);
    // Only this kind reads the 16-bit mask back, and it is written even when it is 0.
    writeOrDelete(item, VID_BITMASK, kind() == Kind::Bitmask, uint16_t(bitmask));
    writeOrDelete(item, VID_LITTLE_ENDIAN, hasByteOrder, isLittleEndian);
    saveTables(item);
    writeOrDelete(item, VID_DATA_TYPE, dataType != TaggedNumber::None, quor::toRawDataType(dataType));
}

void LogSensorInfo::saveTables(SetupItemAdaptor& item) const {
    if (kind() == Kind::FunctionTable) functionTable.save(item);
    if (kind() == Kind::FunctionString) functionString.save(item);
    if (kind() == Kind::BitString) {
        BitStringTable texts = bitString; // `save` overwrites the item's mask
        // A mask that the texts already have is kept; the sensor's mask only fills in for 0.
        if (texts.mask == 0) texts.mask = bitmask;
        texts.save(item);
    }
    if (kind() == Kind::ComString) item.insertValueT<int16_t>(VID_COUNT, count);
    if (kind() != Kind::Maths) return;
    // Without operators the item's groups are removed, so that none stay from an earlier save.
    if (mathsOperators.entries.empty()) item.setItemCount(TID_GROUP, 0);
    writeOrDelete(item, VID_MATH_FUNCTION, mathFunction);
}

} // namespace qtr
