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

/// How a message tells where its signals lie.
enum class CanTransmitFormat : uint8_t { ByteAligned, Dbc };

/// Whether some firmware of a display sends such messages, or those of either format.
bool supportsCanTransmit(const DisplayTypeInfo& display, CanTransmitFormat format);
bool supportsCanTransmit(const DisplayTypeInfo& display);
/// DBC where the display has it.
CanTransmitFormat preferredCanTransmitFormat(const DisplayTypeInfo& display);
/// The shortest data of a CAN FD frame that hold so many bytes; 64 when none do.
uint8_t roundUpToCanFdLength(int byteCount);

/// What is sent or received on a port, but for what is secret.
std::set<quor::CanId> knownCanIds(const Setup& setup, uint32_t port);

/// A frame that the display sends periodically. It is a view of the item of a hidden channel.
///
/// Each edit is an undo step, or a part of the one that is open; reading never writes. A message of nothing,
/// or of a removed item, answers defaults and takes no edits.
class CanTransmitMsg {
  public:
    static constexpr uint8_t usualRate = 8; ///< twice a second
    static constexpr quor::CanId usualId = quor::CanId::standard(0x100);

    CanTransmitMsg() = default;
    /// Of nothing for an item that is no message.
    explicit CanTransmitMsg(const quor::RCPtr<SetupItem>& item);

    // New ones have 8 bytes, and are byte-aligned where the display can do that. These throw a
    // quor::Exception, and leave nothing, when the display sends no messages.

    /// The name must be free.
    static CanTransmitMsg create(Setup& setup, uint32_t port, const quor::String& name, quor::CanId id,
                                 uint8_t rateCode = usualRate);
    /// With a free name and identifier, and the rate of a template if there is one. Also refuses a protected
    /// port.
    static CanTransmitMsg createLike(Setup& setup, const CanTransmitMsg& like, uint32_t port,
                                     const NamePattern& names);
    /// "CAN Tx1-1" and so on.
    static NamePattern usualNames(uint32_t port);
    /// The same, with one of these names.
    static CanTransmitMsg createOnPort(Setup& setup, const CanTransmitMsg& like, uint32_t port);

    /// In the order of the channels; protected ones too.
    static std::vector<CanTransmitMsg> listAll(const Setup& setup);
    static std::vector<CanTransmitMsg> listOnPort(const Setup& setup, uint32_t port);
    /// Whether an item is a message of that port.
    static bool isOnPort(const SetupItem& item, uint32_t port);

    explicit operator bool() const { return channel && channel->isValid(); }
    bool operator==(const CanTransmitMsg&) const = default;
    const quor::RCPtr<SetupItem>& item() const { return channel; }
    /// With its signals and their conversion channels.
    void remove() const;

    quor::String name() const;
    /// Tells the user why a name can't be had, and changes nothing then.
    void setName(const quor::String& newName) const;
    /// From 0.
    uint32_t port() const;
    CanTransmitFormat format() const;
    bool isDbcFormat() const { return format() == CanTransmitFormat::Dbc; }
    /// Does nothing for a predefined message, for one with signals, and for a format that the display lacks.
    void setFormat(CanTransmitFormat newFormat) const;

    /// Whether a feature of the program keeps it.
    bool isPredefined() const;
    /// In the caller's undo step.
    void setPredefined() const;
    /// Whether a model package hides it.
    bool isProtected() const;
    /// The setters don't ask.
    bool isReadOnly() const { return isPredefined() || isProtected(); }

    // Its frames

    bool isEnabled() const;
    void setEnabled(bool isOn) const;
    quor::CanId canId() const;
    void setCanId(quor::CanId id) const;
    bool isCanFd() const;
    /// The stored length stays.
    void setCanFd(bool isOn) const;
    /// Whether the data of a CAN FD frame go at the faster bit rate.
    bool isBrs() const;
    void setBrs(bool isOn) const;
    bool isWaitForAll() const;
    void setWaitForAll(bool isOn) const;
    /// A code of setup/model/rate_code.h.
    uint8_t rate() const;
    void setRate(uint8_t code) const;
    uint32_t ratePeriodMs() const;

    /// The length of its data in bytes, as it is stored.
    uint8_t dlc() const;
    /// Takes the next length that such a frame can have.
    void setDlc(uint8_t byteCount) const;
    /// The most bytes that a frame of its kind has.
    int capacity() const;
    /// The bytes that are sent: fewer than `dlc` for a long message that is CAN FD no more.
    int payloadLength() const { return std::min<int>(dlc(), capacity()); }

    // Its signals

    /// That of its signals' items.
    uint16_t signalTid() const { return isDbcFormat() ? TID_SIGNAL : TID_GROUP; }
    int signalCount() const;
    /// Of nothing when there is none.
    CanTransmitSignal signalAt(int index) const;
    std::vector<CanTransmitSignal> signals() const;
    /// One for each signal, all different.
    std::vector<quor::String> dbcIdentifiers() const;
    /// A field for each signal.
    CanMessageLayout layout() const;

    /// A new signal behind the one at an index, like that one, in the next free bits; behind all for a
    /// negative index. Where no bits are free it lies on the last signal. Without a type it is one for a
    /// channel: an unsigned number of 16 bits where there is no other such signal to copy.
    CanTransmitSignal addSignal(int referenceIndex = -1, std::optional<CanTransmitType> type = {}) const;
    /// One for each channel's item, in their order.
    std::vector<CanTransmitSignal> addChannelSignals(int referenceIndex,
                                                     std::span<const quor::RCPtr<SetupItem>> channels) const;
    /// One with a value of the display's own, and with a channel where the display needs one to send it.
    CanTransmitSignal addSpecialSignal(int referenceIndex, CanTransmitType type) const;

  private:
    template <Velmora5::StoredNumber T>
    T read(uint16_t vid, T fallback) const;
    template <Velmora5::StoredNumber T>
    void write(uint16_t vid, T value, const quor::String& undoText) const;

    quor::RCPtr<SetupItem> channel;
};
