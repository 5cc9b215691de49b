/*
 * Converts CAN frames to and from the messages exchanged with a simulator host. Writing and
 * reading must keep the same order of fields, and both take the size of the data block from
 * bytesOnTheLink.
 */
#include "sim/host/host_messages.h"

#include <algorithm>

#include "framework/services/framed_messages.h"

using quor::CanFrame;
using quor::CanId;

namespace {

// The data block has a fixed size for each kind of frame, whatever the frame's length is.
uint8_t bytesOnTheLink(const CanFrame& frame) {
    return frame.isFd ? CanFrame::fdCapacity : CanFrame::classicCapacity;
}

} // namespace

Message::RecordWriter beginHostMessage(HostMessage id) {
    return Message::RecordWriter(uint16_t(id));
}

Message::RecordWriter writeCanMessage(uint8_t bus, const CanFrame& frame) {
    const CanId id = frame.isExtended ? CanId::extended(frame.identifier) : CanId::standard(frame.identifier);
    const uint8_t size = bytesOnTheLink(frame);
    auto message = beginHostMessage(frame.isFd ? HostMessage::CanFdFrame : HostMessage::CanFrame);
    message.write(bus).write(std::min(frame.length, size));
    if (frame.isFd) message.write(uint8_t{frame.switchesBitRate});
    message.write(id.bits()).writeBytes({reinterpret_cast<const char*>(frame.data.data()), size});
    return message;
}

HostCanFrame readCanMessage(Message::Record& record) {
    const auto bus = record.read<uint8_t>();
    CanFrame frame;
    frame.isFd = HostMessage(record.id()) == HostMessage::CanFdFrame;
    frame.length = record.read<uint8_t>();
    // A classic message has no byte for the bit rate. Reading one would shift the fields after it.
    frame.switchesBitRate = frame.isFd && record.read<uint8_t>() != 0;
    const auto identifier = record.read<uint32_t>();
    // The number and the mark for extended identifiers share these 32 bits, so they are separated
    // here.
    frame.identifier = identifier & CanId::extendedMask;
    frame.isExtended = identifier & CanId::extendedFlag;
    std::ranges::copy(record.read(bytesOnTheLink(frame)), frame.data.begin());
    return {bus, frame};
}
