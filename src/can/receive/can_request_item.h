#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "framework/base/can_id.h"
#include "setup/model/setup_item.h"

/// A fixed frame that the display sends to wake other units or to ask them for data: once after its start,
/// periodically, or in answer to a frame. Setups store a request as a hidden channel, and this class gives
/// access to the channel's item.
///
/// Each change is an undo step, or a part of the open one. Without a valid item, getters return defaults, and
/// setters do nothing.
class CanRequestItem {
  public:
    static constexpr uint8_t largestDlc = 8;

    CanRequestItem() = default;
    explicit CanRequestItem(quor::RCPtr<SetupItem> item) : channel(std::move(item)) {}

    /// Creates a request with the rate of `like`, if there is one. On failure, throws a quor::Exception and
    /// changes nothing.
    static CanRequestItem create(Setup& setup, const CanRequestItem& like, uint32_t port,
                                 quor::CanId id = quor::CanId::standard(0x100));
    /// Returns the port of a request. Empty if the item is no request.
    static std::optional<uint32_t> portOf(const SetupItem& item);
    static bool isOnPort(const SetupItem& item, uint32_t port) { return portOf(item) == port; }

    explicit operator bool() const { return channel && channel->isValid(); }
    const quor::RCPtr<SetupItem>& item() const { return channel; }
    void erase() const;

    quor::String name() const;
    /// Renames the request. Throws a quor::Exception if the name can't be used.
    void setName(const quor::String& newName) const;
    quor::CanId canId() const;
    void setCanId(quor::CanId id) const;

    /// The number of data bytes, at most `largestDlc`.
    uint8_t dlc() const;
    void setDlc(uint8_t length) const;
    bool isByteUsed(unsigned number) const { return number < dlc(); }
    /// All data bytes in one number. The first byte is the least significant one.
    uint64_t value() const;
    void setValue(uint64_t bytes) const;
    /// Bytes count from 0 to 7.
    uint8_t byteAt(unsigned number) const { return uint8_t(value() >> 8 * number); }
    void setByte(unsigned number, uint8_t byte) const;

    /// The period in milliseconds; 0 for a request that is sent only once. `setRate` also clears
    /// `respondToId`.
    uint16_t rate() const;
    void setRate(uint16_t milliseconds) const;
    /// The identifier of the frame that the request answers. If it is set, the rate has no effect.
    std::optional<quor::CanId> respondToId() const;
    void setRespondToId(quor::CanId id) const;
    void clearRespondToId() const;

  private:
    template <Velmora5::StoredNumber T>
    void write(uint16_t vid, T number, const char* undoText) const;

    quor::RCPtr<SetupItem> channel;
};

/// Returns a text that tells when a request with this rate is sent. A negative rate stands for answering a
/// frame.
quor::String canRequestWhenText(int rate);

/// Registers the corrections of CAN messages that are made when a setup is opened. Call it once, at program
/// start.
void plugInCanMessages();
