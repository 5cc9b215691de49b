#pragma once

#include <cstdint>
#include <vector>

#include "can/transmit/can_transmit_types.h"
#include "framework/units/unit_id.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/setup_item.h"
#include "setup/store/ids.h"

class CanTransmitMsg;

/// Makes `value * factor + offset` of a value.
struct CanScaling {
    double factor = 1;
    double offset = 0;

    bool isIdentity() const { return factor == 1 && offset == 0; }
    /// The way back. A factor of 0 counts as 1.
    CanScaling inverse() const;
    bool operator==(const CanScaling&) const = default;
};

/// A field of a message that the display sends. It is a view of its item. In a DBC message it has any bits;
/// in a byte-aligned one it has a first byte, and its type tells the rest. The getters answer for both.
///
/// Each edit is an undo step, or a part of the one that is open; none asks `isReadOnly`. A signal of nothing,
/// or of a removed item, answers defaults and takes no edits.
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
    /// Whether its message is predefined or protected.
    bool isReadOnly() const;
    /// With its conversion channel, in the caller's undo step.
    void remove() const;

    // What it holds

    CanTransmitType type() const;
    const CanTransmitTypeInfo& typeInfo() const { return canTransmitTypeInfo(type()); }
    /// Deletes the settings of a counter or CRC that it is no more. A new CRC is one of 8 bits. A value of
    /// the display gets the bits that it has in byte-aligned messages, from its first byte on.
    void setType(CanTransmitType newType) const;
    /// The same as the user's choice: a DBC signal that becomes a counter or CRC loses its channel.
    void changeType(CanTransmitType newType) const;
    bool isNamedByEncoding() const { return typeInfo().namesItsSignal(); }
    /// Whether it is a DBC signal of one of these types.
    bool isCounterOrCrc() const;

    /// The item of the channel that feeds it, behind any conversion channel; null without one.
    quor::RCPtr<SetupItem> sourceChannel() const;
    std::optional<LostChannel> lostSourceChannel() const;
    void setSourceChannel(const quor::RCPtr<SetupItem>& channel) const;
    quor::String sourceChannelDisplayName() const;

    // Where it lies

    uint16_t bytePosition() const;
    /// For byte-aligned signals.
    void setBytePosition(uint16_t byte) const;
    uint16_t byteLength() const;
    int lastByte() const;
    /// As DBC files tell it: of a big-endian signal, the most significant bit.
    uint16_t startBit() const;
    uint16_t bitLength() const;
    quor::CanEndian byteOrder() const;
    bool isBigEndian() const { return byteOrder() == quor::CanEndian::Big; }
    CanDataType dbcDataType() const;
    bool isFloat() const;
    bool isSigned() const { return dbcDataType() == CanDataType::Signed; }
    quor::CanBitField bits() const;

    // These are for DBC signals.
    void setStartBit(uint16_t bit) const;
    void setBitLength(uint16_t length) const;
    void setByteOrder(quor::CanEndian order) const;
    /// Floats and doubles get their lengths too.
    void setDbcDataType(CanDataType dataType) const;

    /// What the user calls its position: the start bit of a DBC signal, else the first byte.
    uint16_t position() const { return isDbcSignal() ? startBit() : bytePosition(); }
    void setPosition(uint16_t bitOrByte) const;
    /// In the longest frame of its message's kind.
    int lastPosition() const;

    // Its scale and units. A conversion channel comes and goes with them.

    bool hasScaling() const { return !isDbcSignal() || typeInfo().isScaledInDbc(); }
    /// The factor and offset of DBC files, which make the physical value of the one that is sent.
    CanScaling scaling() const;
    void setScaling(CanScaling newScaling) const;
    /// Throws a quor::Exception for 0, by which receivers would make one value of all.
    void setDbcFactor(double factor) const;
    void setDbcOffset(double offset) const { setScaling({scaling().factor, offset}); }
    /// Makes what is sent of the physical value.
    CanScaling inverseScaling() const { return scaling().inverse(); }
    void setInverseScaling(CanScaling inverse) const { setScaling(inverse.inverse()); }
    void setInverseScalar(double factor) const;
    void setInverseOffset(double offset) const;

    /// Those into which the channel's value is converted before it is scaled.
    quor::units::UnitID units() const;
    void setUnits(const quor::units::UnitID& newUnits) const;
    quor::String unitsText() const;
    bool needsConversionChannel() const { return !inverseScaling().isIdentity() || hasUnits(); }
    /// False also for those that are "unitless".
    bool hasUnits() const;
    /// Without own ones, those of its channel.
    quor::units::UnitID effectiveUnits() const;
    quor::String effectiveUnitsText() const;
    /// What DBC files tell instead: the key of a unit, or any text.
    quor::String exportUnits() const;
    void setExportUnits(const quor::String& text) const;
    quor::String exportUnitsText() const;

    // Its names

    /// That of its channel, or of its type.
    quor::String defaultName() const;
    /// As the user has typed it; may be empty.
    quor::String identifier() const;
    /// Throws a quor::Exception for a text that DBC files can't hold as a name.
    void setIdentifier(const quor::String& text) const;
    /// Its name in DBC files, which no other signal of the message has.
    quor::String dbcIdentifier() const;
    /// "bit 8, 16 bits, unsigned, LE; x 0.01 + 100 [kPa]"
    quor::String summary() const;

    // Counters and CRCs. can_transmit_crc.h has more.

    /// Counters of the same name count together; empty for one of the message's own.
    quor::String counterName() const;
    void setCounterName(const quor::String& name) const;
    /// What it refers to, whether it uses that or not.
    quor::RCPtr<SetupItem> crcPreset() const;
    /// Null makes it use its own definition.
    void setCrcPreset(const quor::RCPtr<SetupItem>& preset) const;
    bool usesCrcPreset() const;

    // For the setup check

    /// Whether it has a length that its data type can have, and lies in the bytes that are sent.
    bool isPlacementValid() const;
    /// True for what is no CRC.
    bool isCrcValid() const;
    /// Writes the values that a byte-aligned signal lacks. Whether there were any.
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
