/*
 * Gathers CAN signals by the frames that carry them, so that a log needs each frame only once. A
 * source is read as a message with one signal, and merge joins such messages under a common key.
 * Once the messages are merged, relink can point an output at the first source of its group. It
 * stores the signal's own position with the output, because that source describes a different
 * signal of the frame.
 */
#include "logdata/logger/can_message_groups.h"

#include <algorithm>
#include <bit>
#include <iterator>
#include <limits>

#include "framework/base/can_bit_field.h"
#include "logdata/logger/logger_channel.h"

namespace {

using quor::CanBitField;

CanBitField bitFieldOf(int startBit, int length, bool isLittleEndian) {
    return {startBit, length, isLittleEndian ? quor::CanEndian::Little : quor::CanEndian::Big};
}

uint32_t touchedFrameBytes(int startBit, int length, bool isLittleEndian) {
    const CanBitField field = bitFieldOf(startBit, length, isLittleEndian);
    uint32_t mask = 0;
    // The loop stops at the number of bits in the mask, since a larger shift would be undefined. A
    // little-endian signal of 8 bits from bit 4 on touches bytes 0 and 1, which gives mask 0b11.
    for (int byte = 0; byte < std::numeric_limits<uint32_t>::digits; ++byte)
        if (field.bitsInByte(byte) != 0) mask |= 1u << byte;
    return mask;
}

/// Writes a start bit or a length. Only CAN FD has values that need more than a byte.
void writeSignalPosition(SetupItemAdaptor& output, uint16_t vid, uint16_t canFdVid, uint16_t position) {
    if (position <= std::numeric_limits<uint8_t>::max())
        output.changeValueT<uint8_t>(vid, static_cast<uint8_t>(position));
    else
        output.changeValueT<uint16_t>(canFdVid, position);
}

} // namespace

std::optional<CanDbcMessage> readLoggedCanMessage(const SetupItemAdaptor& source) {
    // A source without a stored rate counts as not logged.
    if (source.getValueOr<uint8_t>(VID_ABS_RATE, LoggerChannel::notLogged) == LoggerChannel::notLogged)
        return std::nullopt;
    CanDbcMessage message;
    return message.addSignal(source) ? std::optional(std::move(message)) : std::nullopt;
}

bool fitsIntoRecord(const CanDbcMessage& message) {
    return std::ranges::all_of(message.signals, [](const CanDbcData& signal) {
        const CanBitField field = bitFieldOf(signal.startBit, signal.length, signal.isLittleEndian);
        // Shifts out the bits that a record can hold; a bit that remains lies beyond them. A
        // message without signals fits.
        return (field.mask() >> 8 * CanBitField::classicBytes).none();
    });
}

CanByteMask canMessageByteMask(const CanDbcMessage& message) {
    uint32_t mask = 0;
    for (const CanDbcData& signal : message.signals) {
        mask |= touchedFrameBytes(signal.startBit, signal.length, signal.isLittleEndian);
        // Sources don't store the byte order of their multiplexor. It is assumed to be that of the signal.
        if (message.isMultiplexed)
            mask |=
                touchedFrameBytes(message.multiplexStartBit, message.multiplexLength, signal.isLittleEndian);
    }
    // Mask 0b1011 has three bytes; its lowest clear bit is 2, so it becomes 0b1111. An odd count
    // means that at least one of the first eight bytes is free, so the added bit stays among them.
    if (std::popcount(static_cast<uint8_t>(mask)) % 2 != 0) mask |= 1u << std::countr_one(mask);
    return {mask, static_cast<uint8_t>(std::popcount(static_cast<uint8_t>(mask)))};
}

CanMessageGroups::Key CanMessageGroups::keyOf(const CanDbcMessage& message) {
    if (!message.isMultiplexed) return {message.id, message.parameter, std::nullopt};
    return {message.id, message.parameter,
            Multiplexing{message.multiplexIndex, message.multiplexStartBit, message.multiplexLength}};
}

void CanMessageGroups::merge(CanDbcMessage message) {
    // The map holds indexes, because pointers to groups would dangle when the vector grows. An
    // existing key keeps its index, so the earliest group wins.
    const auto [first, isNew] = firstGroups.emplace(keyOf(message), groups.size());
    if (isNew) {
        // Signals that aren't multiplexed are in all frames with this identifier. So they can join this
        // group.
        firstGroups.emplace(Key{message.id, message.parameter, std::nullopt}, groups.size());
        // The group is added last, since both entries above use the old size as its index. If
        // plain signals already have a group, the second entry changes nothing and they stay
        // there.
        groups.push_back(std::move(message));
        return;
    }
    CanDbcMessage& group = groups[first->second];
    std::ranges::move(message.signals, std::back_inserter(group.signals));
    // The smaller value is the faster rate. A message without a rate leaves the group's rate
    // alone, and a group without one takes over the message's.
    if (message.rate) group.rate = std::min(*message.rate, group.rate.value_or(*message.rate));
}

const CanDbcMessage* CanMessageGroups::find(const CanDbcMessage& message) const {
    const auto first = firstGroups.find(keyOf(message));
    // The pointer is valid only until the next merge, which may move the groups.
    return first == firstGroups.end() ? nullptr : &groups[first->second];
}

bool CanMessageGroups::relink(SetupItemAdaptor output, SetupItemAdaptor source) const {
    const std::optional<CanDbcMessage> message = readLoggedCanMessage(source);
    const CanDbcMessage* const group = message && fitsIntoRecord(*message) ? find(*message) : nullptr;
    if (!group) return false;
    const CanDbcData& signal = message->signals.front();
    source.changeValueT<uint8_t>(VID_LITTLE_ENDIAN, signal.isLittleEndian);
    writeSignalPosition(output, VID_CAN_DBC_START_BIT, VID_CAN_DBC_START_BIT_16, signal.startBit);
    writeSignalPosition(output, VID_CAN_DBC_LENGTH, VID_CAN_DBC_LENGTH_16, signal.length);
    output.changeValueT<CanDataType>(VID_CAN_DBC_DATA_TYPE, signal.dataType);
    output.changeValueT<uint8_t>(VID_LITTLE_ENDIAN, signal.isLittleEndian);
    // The first signal is the one that founded the group. Later merges only append, so this target
    // stays the same.
    output.createReference(RID_INPUT, VID_NAME, group->signals.front().item);
    return true;
}
