#pragma once

#include <cstdint>
#include <vector>

#include "can/transmit/can_transmit_types.h"
#include "framework/units/unit_id.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/setup_item.h"
#include "setup/store/ids.h"

class CanTransmitMsg;

/// Converts a value into `value * factor + offset`.
struct CanScaling {
    double factor = 1;
    double offset = 0;

    bool isIdentity() const { return factor == 1 && offset == 0; }
    /// Returns the scaling for the opposite direction. A factor of 0 counts as 1.
    CanScaling inverse() const;
    bool operator==(const CanScaling&) const = default;
};

/// A signal of a message that the display sends. This class gives access to the signal's item. In a DBC
/// message, the signal can have any bits. In a byte-aligned message, it begins with a whole byte, and its
/// type determines its length.
///
/// Each change is an undo step, or a part of the open one. The setters don't check `isReadOnly`. If the item
/// is missing or removed, getters return defaults, and setters do nothing.
class CanTransmitSignal {
  public:
    static constexpr int mostBits = 64;

    CanTransmitSignal() = default;
    explicit CanTransmitSignal(quor::RCPtr<SetupItem> item) : field(std::move(item)) {}

    explicit operator bool() const { return field && field->isValid(); }
    bool operator==(const CanTransmitSignal&) const = default;
    const quor::RCPtr<SetupItem>& item() const { return field; }
    CanTransmitMsg message() const;
    bool isDbcSignal() const { return *this && field->getTid() == TID_SIGNAL; }
    /// True if the message is predefined or protected.
    bool isReadOnly() const;
    /// Removes the signal with its conversion channel. The caller makes the undo step.
    void remove() const;

    // The content

    CanTransmitType type() const;
    const CanTransmitTypeInfo& typeInfo() const { return canTransmitTypeInfo(type()); }
    /// Sets the type, and deletes the settings of a former counter or CRC. In a DBC message, a new type may
    /// also change the signal's bits.
    void setType(CanTransmitType newType) const;
    /// Does the same as `setType`, but a counter or CRC of a DBC message also loses its channel.
    void changeType(CanTransmitType newType) const;
    bool isNamedByEncoding() const { return typeInfo().namesItsSignal(); }
    /// True for a counter or a CRC in a DBC message.
    bool isCounterOrCrc() const;

    /// Returns the item of the user's channel that the signal sends; null if there is none.
    quor::RCPtr<SetupItem> sourceChannel() const;
    std::optional<LostChannel> lostSourceChannel() const;
    void setSourceChannel(const quor::RCPtr<SetupItem>& channel) const;
    quor::String sourceChannelDisplayName() const;

    // The place

    uint16_t bytePosition() const;
    /// Only for byte-aligned signals.
    void setBytePosition(uint16_t byte) const;
    uint16_t byteLength() const;
    int lastByte() const;
    /// Returns the start bit as in DBC files: for a big-endian signal, the most significant bit.
    uint16_t startBit() const;
    uint16_t bitLength() const;
    quor::CanEndian byteOrder() const;
    bool isBigEndian() const { return byteOrder() == quor::CanEndian::Big; }
    CanDataType dbcDataType() const;
    bool isFloat() const;
    bool isSigned() const { return dbcDataType() == CanDataType::Signed; }
    quor::CanBitField bits() const;

    // These functions are only for DBC signals.
    void setStartBit(uint16_t bit) const;
    void setBitLength(uint16_t length) const;
    void setByteOrder(quor::CanEndian order) const;
    /// Sets the type, and also the length if it is a floating-point type.
    void setDbcDataType(CanDataType dataType) const;

    /// The position that the user sees: the start bit of a DBC signal, or else the first byte.
    uint16_t position() const { return isDbcSignal() ? startBit() : bytePosition(); }
    void setPosition(uint16_t bitOrByte) const;
    /// Returns the last position in the longest frame that the message can have.
    int lastPosition() const;

    // The scale and the units. The setters add or remove the conversion channel.

    bool hasScaling() const { return !isDbcSignal() || typeInfo().isScaledInDbc(); }
    /// The factor and the offset of DBC files, which convert the sent value into the physical value.
    CanScaling scaling() const;
    void setScaling(CanScaling newScaling) const;
    /// Throws a quor::Exception if the factor is 0.
    void setDbcFactor(double factor) const;
    void setDbcOffset(double offset) const { setScaling({scaling().factor, offset}); }
    /// The factor and the offset that convert the physical value into the sent value.
    CanScaling inverseScaling() const { return scaling().inverse(); }
    void setInverseScaling(CanScaling inverse) const { setScaling(inverse.inverse()); }
    void setInverseScalar(double factor) const;
    void setInverseOffset(double offset) const;

    /// The units into which the channel's value is converted before it is scaled.
    quor::units::UnitID units() const;
    void setUnits(const quor::units::UnitID& newUnits) const;
    quor::String unitsText() const;
    bool needsConversionChannel() const { return !inverseScaling().isIdentity() || hasUnits(); }
    /// True if the signal has units of its own, other than "unitless".
    bool hasUnits() const;
    /// Returns the signal's own units, or else those of its channel.
    quor::units::UnitID effectiveUnits() const;
    quor::String effectiveUnitsText() const;
    /// The units for DBC files: the key of a unit, or any text. If empty, files get the effective units.
    quor::String exportUnits() const;
    void setExportUnits(const quor::String& text) const;
    quor::String exportUnitsText() const;

    // Names

    /// Returns the name of the signal's channel or of its type.
    quor::String defaultName() const;
    /// The name that the user has typed; may be empty.
    quor::String identifier() const;
    /// Throws a quor::Exception for a text that can't be a name in DBC files.
    void setIdentifier(const quor::String& text) const;
    /// Returns the signal's name in DBC files. No other signal of the message has the same name.
    quor::String dbcIdentifier() const;
    /// Returns a text such as "bit 8, 16 bits, unsigned, LE; x 0.01 + 100 [kPa]".
    quor::String summary() const;

    // Counters and CRCs. can_transmit_crc.h has more.

    /// Counters with the same name share one count. A counter without a name has its own count.
    quor::String counterName() const;
    void setCounterName(const quor::String& name) const;
    /// Returns the signal's preset, even if the signal doesn't use it.
    quor::RCPtr<SetupItem> crcPreset() const;
    /// Makes the signal use a preset, or its own definition for null.
    void setCrcPreset(const quor::RCPtr<SetupItem>& preset) const;
    bool usesCrcPreset() const;

    // For the setup check

    /// True if the signal's length is possible for its data type, and if all its bits are sent.
    bool isPlacementValid() const;
    /// True if the CRC's settings are valid, or if the signal is no CRC.
    bool isCrcValid() const;
    /// Writes default values that are missing in a byte-aligned signal. Returns true if any were missing.
    bool fillDefaults() const;

  private:
    template <Velmora5::StoredNumber T>
    T read(uint16_t vid, T fallback) const;
    template <Velmora5::StoredNumber T>
    void write(uint16_t vid, T value, const quor::String& undoText) const;
    quor::String readText(uint16_t vid) const;
    void writeText(uint16_t vid, const quor::String& text, const char* undoText) const;
    void takeBitsOfType() const;
    void resetCrc(bool isNew) const;
    void clearCrc() const;

    quor::RCPtr<SetupItem> field;
};
