#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "can/receive/can_source_index.h"
#include "framework/base/can_bit_field.h"
#include "framework/units/unit_id.h"
#include "setup/channels/can_signal_layout.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/unique_name.h"

class Channel;
class UnifiedChannel;

/// What a signal has to do with multiplexing: the value of one signal tells which others a frame holds.
struct CanMultiplexor {
    enum class Mode : uint32_t { Off, Multiplexor, Multiplexed };

    Mode mode = Mode::Off;
    uint32_t index = 0; ///< the multiplexor's value in the frames that hold a multiplexed signal

    static CanMultiplexor multiplexed(uint32_t index) { return {Mode::Multiplexed, index}; }

    /// "Off", "Multiplexor" or "m=5".
    quor::String text() const;
    quor::String description() const;

    bool operator==(const CanMultiplexor&) const = default;
};

/// How often the display asks for a value of OBD-II.
enum class ObdiiRate : uint8_t { Fast, Medium, Slow, VerySlow };

/// A channel whose value the display reads from some bits of a CAN frame. It is a view of the channel's item
/// and of the source below the port, which holds the layout; the channel's sensor scales the value.
///
/// Each edit is an undo step, or a part of the one that is open. Edits keep up what the signals of one
/// message share: the rate, and the place of the multiplexor. They don't ask `isReadOnly`; editors do.
///
/// A signal of nothing, or of removed items, is empty: it answers defaults and takes no edits.
class CanSetupSignal {
  public:
    using Item = quor::RCPtr<SetupItem>;

    static constexpr uint64_t largestRate = 2147483647;

    CanSetupSignal() = default;
    /// Of a channel's item. A source alone makes a signal without scaling, under the source's name.
    explicit CanSetupSignal(const Item& channelItem);
    explicit CanSetupSignal(const Channel& member);

    // Each makes a signal in one step, or throws a quor::Exception and leaves nothing. It has 16 unsigned
    // big-endian bits at the start of the frame 0x400, unless it takes identifier and layout from a template.

    /// Named "CAN1.1", "CAN1.2" and so on.
    static CanSetupSignal createOnPort(Setup& setup, const CanSetupSignal& like, uint32_t port);
    static CanSetupSignal create(Setup& setup, const CanSetupSignal& like, uint32_t port,
                                 const NamePattern& names);
    /// For the program's own use, also on a protected port. The name must be free.
    static CanSetupSignal createNamed(Setup& setup, uint32_t port, const quor::String& name);
    /// The new signal has the index.
    static CanSetupSignal createNamed(CanSourceIndex& index, const quor::String& name);
    /// The same signal, which finds the others of its message in an index of its port while that lives.
    CanSetupSignal with(CanSourceIndex& portIndex) const;

    explicit operator bool() const { return source && source->isValid(); }
    bool operator==(const CanSetupSignal& other) const { return channel == other.channel; }

    const Item& channelItem() const { return channel; }
    const Item& sourceItem() const { return source; }
    /// Null when there is none.
    Item scalingItem() const;
    UnifiedChannel* unifiedChannel() const;
    /// Removes the channel, and the source unless others read it.
    void erase() const;

    // What it is called, and who may change it

    quor::String name() const;
    /// Tells the user why a name can't be had, and changes nothing then.
    void setName(const quor::String& newName) const;
    quor::String comment() const;
    void setComment(const quor::String& text) const;
    /// The comment, unless there is none or it is secret: then the name.
    quor::String toolTip() const;

    bool isPredefined() const;
    void setPredefined() const;
    /// Whether a model package protects it. Pages don't list it then.
    bool isProtected() const;
    /// Whether the user may edit nothing of it.
    bool isReadOnly() const { return isPredefined() || isProtected(); }
    /// Whether identifier and layout are secret: they are neither shown nor exported.
    bool hidesLayout() const;
    /// Whether it has a place in a frame that users may know. The values of a data set have none.
    bool hasLayout() const;
    /// Whether it has an identifier that only the display's own channels may receive.
    bool isReservedId() const;

    // Its frame, and where it lies there

    quor::CanId canId() const;
    /// It takes the rate of the message that it joins.
    void setCanId(quor::CanId id) const;
    bool isCanFd() const;
    /// This signal alone. An offset that a classic frame lacks becomes 63.
    void setCanFd(bool isFd) const;
    void setMessageCanFd(bool isFd) const;

    quor::CanBitField bitField() const;
    quor::CanEndian byteOrder() const;
    void setByteOrder(quor::CanEndian order) const;
    /// Of the least significant bit. Larger ones than the frame has become its last.
    uint16_t bitOffset() const;
    void setBitOffset(uint16_t offset) const;
    /// At most 64. Floating-point types keep their own.
    uint16_t bitLength() const;
    void setBitLength(uint16_t length) const;
    int dbcStartBit() const { return bitField().dbcStartBit(); }
    CanDataType dbcDataType() const;
    /// Sets the length of floating-point types, and the sign of the others' scaling.
    void setDbcDataType(CanDataType type) const;
    bool isFloat() const;
    /// Spells out the layout of an old source, which only tells its bytes. Belongs to the caller's step.
    void makeLayoutExplicit() const;

    /// Writes the bits that the display reads as a value, or as the nearest one that they can hold.
    void encode(double value, std::span<uint8_t> frame) const;

    // Multiplexing. A multiplexed source holds a copy of its multiplexor's place: the link.

    CanMultiplexor multiplex() const;
    void setMultiplex(CanMultiplexor multiplex) const;
    bool isMultiplexor() const { return multiplex().mode == CanMultiplexor::Mode::Multiplexor; }
    bool isMultiplexed() const { return multiplex().mode == CanMultiplexor::Mode::Multiplexed; }
    /// Whether frames with this value of the multiplexor hold the signal.
    bool matchesMultiplexIndex(uint32_t value) const;
    /// Both "-" for a layout that is secret.
    quor::String multiplexText() const;
    quor::String multiplexToolTip() const;
    /// The source of the message's first multiplexor; null without one.
    Item findMultiplexor() const;
    /// Also true when the multiplexor starts behind bit 255, which a link can't tell.
    bool isMultiplexLinkMissing() const;
    /// Of this signal, and of all on its port. Both belong to the caller's step.
    void refreshMultiplexLink() const;

    // Scaling. A sensor that others use too is copied before it is changed.

    double multiplier() const;
    void setMultiplier(double value) const;
    double offset() const;
    void setOffset(double value) const;
    bool isSigned() const;
    void setSigned(bool isOn) const;
    bool isReciprocal() const;
    void setReciprocal(bool isOn) const;
    quor::units::UnitID units() const;
    quor::String unitsText() const;
    void setUnits(const quor::units::UnitID& newUnits) const;
    InputModifierChain filters() const;
    quor::String filterText() const;

    // Time

    /// What the channel has until the first frame comes.
    std::optional<double> initialValue() const;
    void setInitialValue(double value) const;
    void clearInitialValue() const;
    /// "-" stands for none, and so does an empty text. False, and nothing changes, for what is no number.
    quor::String initialValueText() const;
    bool setInitialValueText(const quor::String& text) const;

    /// The message's period in milliseconds; 0 when it isn't known. A damaged file may hold any number.
    uint64_t rate() const;
    /// Answers a rate, or throws a quor::Exception for one above `largestRate`. Exports pass `rate` through
    /// it.
    uint32_t ensureRate(uint64_t milliseconds) const;
    /// Throws a quor::Exception that tells why the message can't have a rate.
    void checkRate(uint64_t milliseconds) const;
    /// For the whole message. Throws as `checkRate` does.
    void setRate(uint64_t milliseconds) const;

    // OBD-II

    uint8_t obdiiMode() const;
    uint16_t obdiiPid() const;
    /// Of the answer to an extended parameter.
    uint8_t obdiiSize() const;
    ObdiiRate obdiiRate() const;
    void setObdiiRate(ObdiiRate newRate) const;

  private:
    static CanSetupSignal addItems(Setup& setup, uint32_t port, const quor::String& name,
                                   const quor::String& sourceName);
    void takeLayoutOf(const CanSetupSignal& like) const;

    template <Velmora5::StoredNumber T>
    T sourceValue(uint16_t vid, std::type_identity_t<T> fallback) const;
    template <Velmora5::StoredNumber T>
    T scalingValue(uint16_t vid, std::type_identity_t<T> fallback) const;
    template <Velmora5::StoredNumber T>
    void setScalingValue(uint16_t vid, T value, T present, const char* undoText) const;
    quor::String stepName(const char* text) const;
    void writePlace(bool isFd, uint16_t offset, uint16_t length) const;

    uint32_t messageKey() const { return CanSourceIndex::messageKey(*source); }
    /// The sources of a message on the signal's port.
    std::vector<Item> sourcesOf(uint32_t key) const;
    /// The first other signal of its message; empty when there is none.
    CanSetupSignal firstSibling() const;
    void relinkIfMultiplexor() const;

    Item channel;
    Item source;
    quor::GuardedPtr<CanSourceIndex> index;
};
