/*
 * Reads and changes one signal of a CAN message through the setup item that stores it. Getters of
 * stored values go through `read` and `readText`, which cope with a missing item, and a setter
 * opens an undo scope around its change, so a setter that calls others nests their scopes in its
 * own. The place getters first ask `isDbcSignal`: a DBC signal stores its bits itself, while a
 * byte-aligned one derives them from its type and a byte position. The scale is stored once, as
 * the DBC factor and offset, and its inverse is computed on demand. After a change of scale or
 * units, `updateConversionChannel` must run in the same undo step.
 */
#include "can/transmit/can_transmit_signal.h"

#include <algorithm>
#include <cmath>

#include "can/layout/dbc_identifier.h"
#include "can/transmit/can_transmit_crc.h"
#include "can/transmit/can_transmit_msg.h"
#include "can/transmit/conversion_channel.h"
#include "framework/base/exception.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"

using quor::CanEndian;
using quor::RCPtr;
using quor::String;
using quor::translate;
using quor::units::UnitID;

namespace {

// The reference slot of the CRC preset. `crcPreset`, `setCrcPreset` and `clearCrc` must all use
// the same slot.
constexpr uint16_t crcPresetReference = RID_SENSOR;
// The length in bits of a DBC signal that has none stored, and the length that a new CRC gets.
constexpr uint16_t usualBitLength = 8;

/// Returns the length of a floating-point type; empty for integers, which can have any length.
std::optional<uint16_t> bitLengthOfFloats(CanDataType dataType) {
    // The empty result for integers matters to the callers: `setDbcDataType` then keeps the stored
    // length, and `isPlacementValid` accepts any length up to the limit.
    if (dataType == CanDataType::Float) return 32;
    if (dataType == CanDataType::Double) return 64;
    return {};
}

// The order of the tests counts: `isSigned` is false for floating-point types, so without the
// float test before it, they would be called "unsigned".
String dataTypeWord(const CanTransmitSignal& signal) {
    if (signal.isNamedByEncoding()) return canTransmitTypeName(signal.type());
    if (signal.isFloat()) return translate(signal.bitLength() == 64 ? "double" : "float");
    return translate(signal.isSigned() ? "signed" : "unsigned");
}

} // namespace

// Solves y = x * factor + offset for x, which gives x = y / factor - offset / factor. For example,
// factor 0.5 and offset 10 become factor 2 and offset -20.
CanScaling CanScaling::inverse() const {
    const double divisor = factor == 0 ? 1 : factor;
    return {1 / divisor, offset == 0 ? 0 : -offset / divisor}; // avoids "-0"
}

// The type of the fallback selects the stored type that is read, so `true` reads a bool. A plain 0
// would read an int, which is why some callers name `uint16_t` explicitly.
template <Velmora5::StoredNumber T>
T CanTransmitSignal::read(uint16_t vid, T fallback) const {
    return *this ? field->getValueOr<T>(vid, fallback) : fallback;
}

// The item is tested first because the undo scope dereferences it. The scope must be open before
// the value changes.
template <Velmora5::StoredNumber T>
void CanTransmitSignal::write(uint16_t vid, T value, const String& undoText) const {
    if (!*this) return;
    const SetupUndoScope scope(*field, undoText);
    field->changeValueT<T>(vid, value);
}

String CanTransmitSignal::readText(uint16_t vid) const {
    return *this ? field->getString(vid) : String();
}

void CanTransmitSignal::writeText(uint16_t vid, const String& text, const char* undoText) const {
    if (!*this) return;
    const SetupUndoScope scope(*field, translate(undoText));
    field->changeString(vid, text);
}

CanTransmitMsg CanTransmitSignal::message() const {
    return CanTransmitMsg(*this ? field->getParent() : nullptr);
}

bool CanTransmitSignal::isReadOnly() const {
    return message().isReadOnly();
}

void CanTransmitSignal::remove() const {
    if (!*this) return;
    // The source is cut off first, while the item is still valid. After the removal, this object
    // counts as empty.
    feedSignal(*this, nullptr);
    field->remove();
}

// ---- The content

CanTransmitType CanTransmitSignal::type() const {
    // A signal without a stored type counts as UInt8. `fillDefaults` relies on this when it writes
    // the missing type.
    return read(VID_DATA_SPEC, CanTransmitType::UInt8);
}

void CanTransmitSignal::setType(CanTransmitType newType) const {
    if (!*this) return;
    const SetupUndoScope scope(
        *field, translate("Set CAN transmit signal type to %0").arg(canTransmitTypeName(newType)));
    // Must be found out before the next line overwrites the old type.
    const bool isChanged = newType != type();
    field->changeValueT<CanTransmitType>(VID_DATA_SPEC, newType);
    // The name survives only if a counter is set to be a counter again.
    if (isChanged || newType != CanTransmitType::Counter) field->deleteValue(VID_CAN_TX_COUNTER_NAME);
    // Setting the same type again leaves alone the bits that the user may have adjusted.
    if (isChanged && isDbcSignal()) takeBitsOfType();
    // A CRC type in a byte-aligned message also takes the second branch, so it keeps no CRC
    // settings.
    if (newType == CanTransmitType::Crc && isDbcSignal())
        resetCrc(isChanged);
    else
        clearCrc();
}

// Gives the signal the length, encoding and byte order of its new type, but keeps it in the byte
// where it started. Types that are fed by a channel or have no fixed length leave the bits as they
// are.
void CanTransmitSignal::takeBitsOfType() const {
    const CanTransmitTypeInfo& info = typeInfo();
    if (info.isFedByChannel() || info.byteLength == 0) return;
    // The integer division rounds down to the first bit of the byte: start bit 13 gives 8. A
    // big-endian type of two bytes then gets start bit 15 and 16 bits.
    const int firstBit = startBit() / 8 * 8;
    setDbcDataType(info.dataType);
    setBitLength(uint16_t(8 * info.byteLength));
    if (info.byteLength > 1) setByteOrder(info.byteOrder); // for a single byte, the order has no effect
    // Comes after the byte order is set, because `isBigEndian` reads the stored order.
    setStartBit(uint16_t(firstBit + (isBigEndian() ? 7 : 0)));
}

void CanTransmitSignal::resetCrc(bool isNew) const {
    // A signal that has just become a CRC starts with 8 unsigned bits, and without the preset or
    // definition that the item may still hold.
    if (isNew) {
        setBitLength(usualBitLength);
        setDbcDataType(CanDataType::Unsigned);
        clearCrc();
    }
    // A missing polynomial means that no definition is stored. Default parameters are then
    // written, but the ranges are read from the item first, so that they are kept.
    if (!field->hasValue(VID_CRC_POLY_64))
        CanTransmitCrcDefinition{.ranges = CanTransmitCrcDefinition::read(*field).ranges}.write(*field);
}

// Doesn't check the item or open an undo scope: `setType` has done both before it gets here,
// directly or through `resetCrc`.
void CanTransmitSignal::clearCrc() const {
    CanTransmitCrcDefinition::erase(*field);
    field->deleteValue(VID_CRC_USE_PRESET_RANGES);
    field->setReference(crcPresetReference, nullptr);
}

void CanTransmitSignal::changeType(CanTransmitType newType) const {
    if (!*this) return;
    const SetupUndoScope scope(*field, translate("Change CAN transmit signal type"));
    setType(newType);
    // Tests the new type, since `setType` has already stored it.
    if (isCounterOrCrc()) setSourceChannel(nullptr);
}

bool CanTransmitSignal::isCounterOrCrc() const {
    return isDbcSignal() && typeInfo().content == CanTransmitTypeInfo::Content::Generated;
}

RCPtr<SetupItem> CanTransmitSignal::sourceChannel() const {
    return *this ? feederOfSignal(*field) : nullptr;
}

std::optional<LostChannel> CanTransmitSignal::lostSourceChannel() const {
    if (!*this) return std::nullopt;
    const RCPtr<SetupItem> conversion = conversionChannelOf(*field);
    // If there is a conversion channel, it is the one that refers to the user's channel, so the
    // lost reference is searched there and not in the signal.
    std::optional<LostChannel> lost = findLostChannel(conversion ? *conversion : *field, RID_INPUT);
    // The user doesn't know conversion channels, so the signal's own name is shown.
    if (lost && isConversionChannelName(lost->name)) lost->name = dbcIdentifier();
    return lost;
}

void CanTransmitSignal::setSourceChannel(const RCPtr<SetupItem>& channel) const {
    if (!*this) return;
    // A channel that is no longer valid counts as none, so `feedSignal` gets either a valid item
    // or null.
    runAsStep(field->getSetup(), translate("Set CAN transmit signal source channel"),
              [&] { feedSignal(*this, channel && channel->isValid() ? channel : nullptr); });
}

String CanTransmitSignal::sourceChannelDisplayName() const {
    const RCPtr<SetupItem> source = sourceChannel();
    return source ? channelDisplayName(*source) : String();
}

// ---- The place

uint16_t CanTransmitSignal::bytePosition() const {
    // Start bit 15 gives byte 1. This is the signal's first byte in both byte orders, since a
    // big-endian start bit is the most significant bit.
    return isDbcSignal() ? startBit() / 8 : read<uint16_t>(VID_POS, 0);
}

void CanTransmitSignal::setBytePosition(uint16_t byte) const {
    write(VID_POS, byte, translate("Set CAN transmit signal byte position to %0").arg(byte));
}

uint16_t CanTransmitSignal::byteLength() const {
    // Rounds up to whole bytes: 12 bits take 2 bytes, and 0 bits take none.
    return uint16_t((bitLength() + 7) / 8);
}

int CanTransmitSignal::lastByte() const {
    // Four bytes from position 2 end at byte 5. Without the `max`, a signal of length 0 would end
    // before its own position.
    return bytePosition() + std::max(byteLength() - 1, 0);
}

// For a byte-aligned signal, computes the start bit that a DBC file would have: byte 2 gives 16 if
// little-endian and 23 if big-endian. Byte 8192 gives 65536, which is limited to 65535 instead of
// wrapping to 0.
uint16_t CanTransmitSignal::startBit() const {
    if (isDbcSignal()) return read<uint16_t>(VID_CAN_DBC_START_BIT_16, 0);
    // In a damaged file, a large position would overflow, and seem to lie in the frame.
    return uint16_t(std::min(8 * bytePosition() + (isBigEndian() ? 7 : 0), 0xFFFF));
}

void CanTransmitSignal::setStartBit(uint16_t bit) const {
    write(VID_CAN_DBC_START_BIT_16, bit, translate("Set CAN transmit start bit"));
}

uint16_t CanTransmitSignal::bitLength() const {
    return isDbcSignal() ? read(VID_CAN_DBC_LENGTH_16, usualBitLength) : 8 * typeInfo().byteLength;
}

void CanTransmitSignal::setBitLength(uint16_t length) const {
    write(VID_CAN_DBC_LENGTH_16, length, translate("Set CAN transmit bit length"));
}

CanEndian CanTransmitSignal::byteOrder() const {
    if (!isDbcSignal()) return typeInfo().byteOrder;
    // A DBC signal without a stored byte order is little-endian.
    return read(VID_LITTLE_ENDIAN, true) ? CanEndian::Little : CanEndian::Big;
}

void CanTransmitSignal::setByteOrder(CanEndian order) const {
    write(VID_LITTLE_ENDIAN, order == CanEndian::Little, translate("Set CAN transmit byte order"));
}

CanDataType CanTransmitSignal::dbcDataType() const {
    return isDbcSignal() ? read(VID_CAN_DBC_DATA_TYPE, CanDataType::Unsigned) : typeInfo().dataType;
}

void CanTransmitSignal::setDbcDataType(CanDataType dataType) const {
    if (!*this) return;
    const SetupUndoScope scope(*field, translate("Set CAN transmit encoding"));
    field->changeValueT<CanDataType>(VID_CAN_DBC_DATA_TYPE, dataType);
    // Runs within the scope above, so type and length are undone together. A change back to an
    // integer type keeps the length of 32 or 64.
    if (const auto length = bitLengthOfFloats(dataType)) setBitLength(*length);
}

bool CanTransmitSignal::isFloat() const {
    return bitLengthOfFloats(dbcDataType()).has_value();
}

// Works for both kinds of signal, because each of the three getters handles both.
quor::CanBitField CanTransmitSignal::bits() const {
    return quor::CanBitField::fromDbcStartBit(startBit(), bitLength(), byteOrder());
}

void CanTransmitSignal::setPosition(uint16_t bitOrByte) const {
    if (isDbcSignal())
        setStartBit(bitOrByte);
    else
        setBytePosition(bitOrByte);
}

int CanTransmitSignal::lastPosition() const {
    // With a capacity of 8 bytes, this is 63 for a DBC signal and 7 for a byte-aligned one. The
    // signal's own length isn't taken into account.
    return message().capacity() * (isDbcSignal() ? 8 : 1) - 1;
}

// ---- The scale and the units

CanScaling CanTransmitSignal::scaling() const {
    return {read(VID_MULTIPLIER, 1.0), read(VID_OFFSET, 0.0)};
}

void CanTransmitSignal::setScaling(CanScaling newScaling) const {
    if (!*this) return;
    runAsStep(field->getSetup(), translate("Set CAN transmit signal DBC scale"), [&] {
        // Both values are written in statements of their own. Joined by `||` in one expression, a
        // changed factor would keep the offset from being written.
        const bool isNewFactor = field->changeValueT<double>(VID_MULTIPLIER, newScaling.factor);
        const bool isNewOffset = field->changeValueT<double>(VID_OFFSET, newScaling.offset);
        if (isNewFactor || isNewOffset) updateConversionChannel(*this);
    });
}

void CanTransmitSignal::setDbcFactor(double factor) const {
    // Comes before the test for 0, so putting back an unchanged factor never throws and makes no
    // undo step.
    if (factor == scaling().factor) return;
    if (factor == 0)
        throw quor::Exception(translate("The scalar can't be 0: receivers would always get the same value."));
    setScaling({factor, scaling().offset});
}

// Keeps the inverse offset, so the stored DBC offset changes too. With a stored factor of 0.5 and
// offset 10, the inverse is 2 and -20; a new multiplier of 4 stores 0.25 and 5.
void CanTransmitSignal::setInverseScalar(double factor) const {
    if (!*this) return;
    const SetupUndoScope scope(*field, translate("Set CAN transmit signal multiplier to %0").arg(factor));
    setInverseScaling({factor, inverseScaling().offset});
}

// Keeps the multiplier, so only the stored offset changes: with multiplier 2, a new offset of -30
// stores 15. The outer scope gives the undo step its more specific text.
void CanTransmitSignal::setInverseOffset(double offset) const {
    if (!*this) return;
    const SetupUndoScope scope(*field, translate("Set CAN transmit signal scale offset to %0").arg(offset));
    setInverseScaling({inverseScaling().factor, offset});
}

UnitID CanTransmitSignal::units() const {
    return UnitID::fromText(readText(VID_UNITS));
}

void CanTransmitSignal::setUnits(const UnitID& newUnits) const {
    if (!*this || newUnits == units()) return;
    // Runs before the step begins, so that an exception leaves the setup unchanged. Without a
    // source channel, there is nothing to convert from, and any units are accepted.
    if (const SetupChannel* const source = channelOfItem(sourceChannel()))
        requireUnitsConversion(field->getSetup(), source->displayUnits(), newUnits);
    const String text = newUnits.toText();
    runAsStep(field->getSetup(), translate("Set CAN transmit signal units to %0").arg(text), [&] {
        field->setString(VID_UNITS, text);
        updateConversionChannel(*this);
    });
}

String CanTransmitSignal::unitsText() const {
    return *this ? field->getSetup().getUnitSystem()->abbreviationOf(units()) : String();
}

bool CanTransmitSignal::hasUnits() const {
    const UnitID own = units();
    // A signal set to "unitless" is thus treated like one without units: `effectiveUnits` returns
    // the units of its channel.
    return !own.isEmpty() && own.quantity != "unitless";
}

UnitID CanTransmitSignal::effectiveUnits() const {
    if (hasUnits()) return units();
    const SetupChannel* const source = channelOfItem(sourceChannel());
    return source ? source->displayUnits() : UnitID();
}

String CanTransmitSignal::effectiveUnitsText() const {
    return *this ? field->getSetup().getUnitSystem()->abbreviationOf(effectiveUnits()) : String();
}

String CanTransmitSignal::exportUnits() const {
    return readText(VID_UNITS_OVERRIDE);
}

void CanTransmitSignal::setExportUnits(const String& text) const {
    if (text != exportUnits()) writeText(VID_UNITS_OVERRIDE, text, "Set CAN transmit signal export units");
}

String CanTransmitSignal::exportUnitsText() const {
    const String text = exportUnits();
    // Also covers a missing item, whose text is empty. The next line dereferences the item without
    // a check.
    if (text.empty()) return {};
    const quor::units::UnitSystem& known = *field->getSetup().getUnitSystem();
    const UnitID id = UnitID::fromText(text);
    // The key of a known unit becomes its abbreviation; free text is returned as typed.
    return known.findUnit(id) ? known.abbreviationOf(id) : text;
}

// ---- Names

String CanTransmitSignal::defaultName() const {
    const String name = isNamedByEncoding() ? String() : sourceChannelDisplayName();
    return name.empty() ? canTransmitTypeName(type()) : name;
}

String CanTransmitSignal::identifier() const {
    return readText(VID_IDENTIFIER);
}

void CanTransmitSignal::setIdentifier(const String& text) const {
    // An empty text is allowed, since it removes the typed name.
    if (!text.empty() && !isDbcIdentifier(text))
        throw quor::Exception(
            translate("Invalid DBC signal identifier. Use a letter or underscore followed by letters, "
                      "digits, or underscores."));
    if (text != identifier()) writeText(VID_IDENTIFIER, text, "Set CAN transmit signal identifier");
}

String CanTransmitSignal::dbcIdentifier() const {
    const std::vector<String> names = message().dbcIdentifiers();
    // For a missing item, the index is set past the end, so the test below returns an empty name.
    // The names of the whole message are needed because each must differ from the others.
    const size_t index = *this ? size_t(field->indexInGroup()) : names.size();
    return index < names.size() ? names[index] : String();
}

String CanTransmitSignal::summary() const {
    String text;
    if (isDbcSignal())
        text = translate("bit %0, %1 bits, %2, %3")
                   .arg(startBit())
                   .arg(bitLength())
                   .arg(dataTypeWord(*this))
                   .arg(isBigEndian() ? "BE" : "LE");
    else
        text = translate("byte %0, %1").arg(bytePosition()).arg(canTransmitTypeName(type()));
    // The sign is split from the offset for spacing: factor 0.5 and offset -40 give "; x 0.5 -
    // 40".
    if (const CanScaling scale = scaling(); !scale.isIdentity())
        text += String(translate("; x %0 %1 %2")
                           .arg(scale.factor)
                           .arg(scale.offset < 0 ? "-" : "+")
                           .arg(std::abs(scale.offset)));
    // Export units take precedence over the signal's or its channel's units.
    const String unit = exportUnits().empty() ? effectiveUnitsText() : exportUnitsText();
    if (!unit.empty()) text += " [" + unit + "]";
    return text;
}

// ---- Counters and CRCs

String CanTransmitSignal::counterName() const {
    return readText(VID_CAN_TX_COUNTER_NAME);
}

void CanTransmitSignal::setCounterName(const String& name) const {
    writeText(VID_CAN_TX_COUNTER_NAME, name, "Set CAN transmit counter name");
}

RCPtr<SetupItem> CanTransmitSignal::crcPreset() const {
    return *this ? field->getReference(crcPresetReference) : nullptr;
}

void CanTransmitSignal::setCrcPreset(const RCPtr<SetupItem>& preset) const {
    if (!*this) return;
    const SetupUndoScope scope(*field, translate("Set CAN transmit CRC preset"));
    field->setReference(crcPresetReference, preset);
    // Written for null too, as false, so that `usesCrcPreset` doesn't have to fall back on the
    // reference.
    field->changeValueT<bool>(VID_CRC_USE_PRESET_RANGES, bool(preset));
}

bool CanTransmitSignal::usesCrcPreset() const {
    return read(VID_CRC_USE_PRESET_RANGES, bool(crcPreset()));
}

// ---- For the setup check

bool CanTransmitSignal::isPlacementValid() const {
    const int sentBytes = message().payloadLength();
    // The last byte is an index and `sentBytes` a count: two bytes from position 6 end at 7, which
    // fits in 8.
    if (!isDbcSignal()) return lastByte() < sentBytes;
    const uint16_t length = bitLength();
    // For integers, `value_or` compares the length with itself, so only floating-point types are
    // held to a fixed length.
    return length <= mostBits && length == bitLengthOfFloats(dbcDataType()).value_or(length) &&
           bits().fitsIn(sentBytes);
}

bool CanTransmitSignal::isCrcValid() const {
    if (type() != CanTransmitType::Crc) return true;
    const RCPtr<SetupItem> preset = crcPreset();
    // A preset must be an item of the right kind. Without one, the signal is invalid if its flag
    // still says that it uses a preset.
    if (preset ? preset->getTid() != TID_CRC_PRESET : usesCrcPreset()) return false;
    const CanTransmitCrcDefinition definition = CanTransmitCrcDefinition::of(*this);
    const int sentBytes = message().payloadLength();
    // An empty list of ranges passes this test.
    return isDbcSignal() && definition.fitsWidth(bitLength()) &&
           std::ranges::all_of(definition.ranges, [&](const auto& range) { return range.liesIn(sentBytes); });
}

bool CanTransmitSignal::fillDefaults() const {
    if (!*this || isDbcSignal()) return false;
    const auto lacks = [this](uint16_t vid) { return !field->hasValue(vid); };
    // All three gaps are recorded before the first write, so the setters can't affect the result.
    const bool lacksType = lacks(VID_DATA_SPEC);
    const bool lacksPosition = lacks(VID_POS);
    const bool lacksScaling = lacks(VID_MULTIPLIER) || lacks(VID_OFFSET);
    if (lacksType) setType(type());
    if (lacksPosition) setBytePosition(0);
    // Keeps whichever value exists: a factor of 0.5 without an offset is stored as 0.5 and 0.
    if (lacksScaling) setScaling(scaling());
    return lacksType || lacksPosition || lacksScaling;
}
