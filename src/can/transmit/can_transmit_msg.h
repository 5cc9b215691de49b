#pragma once

#include <optional>
#include <set>
#include <span>
#include <vector>

#include "can/transmit/can_transmit_signal.h"
#include "framework/base/can_id.h"
#include "setup/model/unique_name.h"

struct CanMessageLayout;
struct DisplayTypeInfo;

/// How a message stores the places of its signals.
enum class CanTransmitFormat : uint8_t { ByteAligned, Dbc };

/// True if some firmware of the display can send messages of this format, or of any format.
bool supportsCanTransmit(const DisplayTypeInfo& display, CanTransmitFormat format);
bool supportsCanTransmit(const DisplayTypeInfo& display);
/// Returns DBC if the display supports it, or else byte-aligned.
CanTransmitFormat preferredCanTransmitFormat(const DisplayTypeInfo& display);
/// Returns the shortest length of a CAN FD frame that has room for this many bytes; 64 if there is none.
uint8_t roundUpToCanFdLength(int byteCount);

/// Returns the identifiers that are sent or received on a port, except secret ones.
std::set<quor::CanId> knownCanIds(const Setup& setup, uint32_t port);

/// A frame that the display sends periodically. Setups store a message as a hidden channel, and this class
/// gives access to the channel's item.
///
/// Each change is an undo step, or a part of the open one. If the item is missing or removed, getters return
/// defaults, and setters do nothing.
class CanTransmitMsg {
  public:
    static constexpr uint8_t usualRate = 8; ///< twice a second
    static constexpr quor::CanId usualId = quor::CanId::standard(0x100);

    CanTransmitMsg() = default;
    /// Stays empty if the item is no message.
    explicit CanTransmitMsg(const quor::RCPtr<SetupItem>& item);

    // These functions create a message of 8 bytes, byte-aligned if possible. They throw a quor::Exception if
    // the display can't send messages.

    /// The name must be free.
    static CanTransmitMsg create(Setup& setup, uint32_t port, const quor::String& name, quor::CanId id,
                                 uint8_t rateCode = usualRate);
    /// Finds a free name and identifier, and copies the rate of `like`. Also throws for a protected port.
    static CanTransmitMsg createLike(Setup& setup, const CanTransmitMsg& like, uint32_t port,
                                     const NamePattern& names);
    /// Returns the pattern for names such as "CAN Tx1-1".
    static NamePattern usualNames(uint32_t port);
    /// Calls `createLike` with `usualNames`.
    static CanTransmitMsg createOnPort(Setup& setup, const CanTransmitMsg& like, uint32_t port);

    /// Both functions return the messages in the order of the channels, including protected ones.
    static std::vector<CanTransmitMsg> listAll(const Setup& setup);
    static std::vector<CanTransmitMsg> listOnPort(const Setup& setup, uint32_t port);
    /// True if an item is a message of this port.
    static bool isOnPort(const SetupItem& item, uint32_t port);

    explicit operator bool() const { return channel && channel->isValid(); }
    bool operator==(const CanTransmitMsg&) const = default;
    const quor::RCPtr<SetupItem>& item() const { return channel; }
    /// Removes the message with its signals and their conversion channels.
    void remove() const;

    quor::String name() const;
    /// Renames the message. Throws a quor::Exception if the name can't be used.
    void setName(const quor::String& newName) const;
    /// Returns the port's number, counted from 0.
    uint32_t port() const;
    CanTransmitFormat format() const;
    bool isDbcFormat() const { return format() == CanTransmitFormat::Dbc; }
    /// Changes the format if the display supports it, and if the message has no signals and isn't predefined.
    void setFormat(CanTransmitFormat newFormat) const;

    /// True if the message belongs to a feature of the program.
    bool isPredefined() const;
    /// The caller makes the undo step.
    void setPredefined() const;
    /// True if a model package protects the message.
    bool isProtected() const;
    /// True if the user may not change the message. The setters don't check it.
    bool isReadOnly() const { return isPredefined() || isProtected(); }

    // The frame

    bool isEnabled() const;
    void setEnabled(bool isOn) const;
    quor::CanId canId() const;
    void setCanId(quor::CanId id) const;
    bool isCanFd() const;
    /// Doesn't change the stored length.
    void setCanFd(bool isOn) const;
    /// True if the data of a CAN FD frame are sent at the faster bit rate.
    bool isBrs() const;
    void setBrs(bool isOn) const;
    bool isWaitForAll() const;
    void setWaitForAll(bool isOn) const;
    /// The rate as a code of setup/model/rate_code.h.
    uint8_t rate() const;
    void setRate(uint8_t code) const;
    uint32_t ratePeriodMs() const;

    /// The stored length of the data in bytes.
    uint8_t dlc() const;
    /// Sets the length, rounded up to one that the frame can have.
    void setDlc(uint8_t byteCount) const;
    /// Returns the greatest number of bytes that the frame can have.
    int capacity() const;
    /// Returns the number of bytes that are sent, which may be less than `dlc`.
    int payloadLength() const { return std::min<int>(dlc(), capacity()); }

    // The signals

    /// Returns the TID of the signals' items.
    uint16_t signalTid() const { return isDbcFormat() ? TID_SIGNAL : TID_GROUP; }
    int signalCount() const;
    /// Returns an empty signal if there is none at the index.
    CanTransmitSignal signalAt(int index) const;
    std::vector<CanTransmitSignal> signals() const;
    /// Returns a unique name for each signal.
    std::vector<quor::String> dbcIdentifiers() const;
    /// Returns the layout of the frame, with a field for each signal.
    CanMessageLayout layout() const;

    /// Adds a signal after the one at the index, or at the end if there is none. The new signal gets the next
    /// free bits. Without `type`, it gets the type of the signal at the index, or else 16 unsigned bits.
    CanTransmitSignal addSignal(int referenceIndex = -1, std::optional<CanTransmitType> type = {}) const;
    /// Adds a signal for each of these channels, in their order.
    std::vector<CanTransmitSignal> addChannelSignals(int referenceIndex,
                                                     std::span<const quor::RCPtr<SetupItem>> channels) const;
    /// Adds a signal with one of the display's own values.
    CanTransmitSignal addSpecialSignal(int referenceIndex, CanTransmitType type) const;

  private:
    template <Velmora5::StoredNumber T>
    T read(uint16_t vid, T fallback) const;
    template <Velmora5::StoredNumber T>
    void write(uint16_t vid, T value, const quor::String& undoText) const;

    quor::RCPtr<SetupItem> channel;
};
