#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "framework/base/can_id.h"
#include "setup/model/setup_item.h"

/// A fixed frame that the display sends to wake other units or to ask them for data: once after its start,
/// periodically, or in answer to a frame. It is a view of the item of a hidden channel.
///
/// Each edit is an undo step, or a part of the one that is open. A request of nothing, or of a removed item,
/// answers defaults and takes no edits.
class CanRequestItem {
  public:
    static constexpr uint8_t largestDlc = 8;

    CanRequestItem() = default;
    explicit CanRequestItem(quor::RCPtr<SetupItem> item) : channel(std::move(item)) {}

    /// A new one, with the rate of a template if there is one. Throws a quor::Exception, and leaves nothing,
    /// when that fails.
    static CanRequestItem create(Setup& setup, const CanRequestItem& like, uint32_t port,
                                 quor::CanId id = quor::CanId::standard(0x100));
    /// Nothing for a channel's item that is no request.
    static std::optional<uint32_t> portOf(const SetupItem& item);
    static bool isOnPort(const SetupItem& item, uint32_t port) { return portOf(item) == port; }

    explicit operator bool() const { return channel && channel->isValid(); }
    const quor::RCPtr<SetupItem>& item() const { return channel; }
    void erase() const;

    quor::String name() const;
    /// Tells the user why a name can't be had, and changes nothing then.
    void setName(const quor::String& newName) const;
    quor::CanId canId() const;
    void setCanId(quor::CanId id) const;

    /// The number of data bytes. Larger ones than a frame has become `largestDlc`.
    uint8_t dlc() const;
    void setDlc(uint8_t length) const;
    bool isByteUsed(unsigned number) const { return number < dlc(); }
    /// All data bytes; the first is the least significant one.
    uint64_t value() const;
    void setValue(uint64_t bytes) const;
    /// Bytes count from 0 to 7.
    uint8_t byteAt(unsigned number) const { return uint8_t(value() >> 8 * number); }
    void setByte(unsigned number, uint8_t byte) const;

    /// The period in milliseconds; 0 for a request that is sent once. Setting it ends the answering.
    uint16_t rate() const;
    void setRate(uint16_t milliseconds) const;
    /// The frame that it answers. While there is one, the rate doesn't count.
    std::optional<quor::CanId> respondToId() const;
    void setRespondToId(quor::CanId id) const;
    void clearRespondToId() const;

  private:
    template <Velmora5::StoredNumber T>
    void write(uint16_t vid, T number, const char* undoText) const;

    quor::RCPtr<SetupItem> channel;
};

/// When a request with a rate is sent. A negative one stands for answering.
quor::String canRequestWhenText(int rate);

/// Lets the setups that are opened from now on hide their requests and transmit messages among the channels,
/// which older programs didn't always do. Called once, at program start.
void plugInCanMessages();
