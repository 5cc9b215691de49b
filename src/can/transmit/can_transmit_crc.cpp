/*
 * Resolves the byte ranges of a CRC against a frame's length, and moves CRC definitions between
 * `CanTransmitCrcDefinition` and setup items. `read`, `write` and `erase` work on the same set of
 * values and range items, so a new field has to be added to all three. They treat a signal's own
 * item and a preset's item alike, and `of` picks between the two.
 */
#include "can/transmit/can_transmit_crc.h"

#include <algorithm>
#include <bit>

#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"

using quor::RCPtr;

// With 8 bytes, {0, -1} becomes {0, 7}, which leaves out the last byte, and {-2, 0} becomes {6,
// 8}, the last two. An end of 0 therefore means the frame's end, while a start of 0 is the first
// byte.
CanTransmitCrcRange CanTransmitCrcRange::resolved(int dlc) const {
    return {start < 0 ? start + dlc : start, end <= 0 ? end + dlc : end};
}

// An empty range such as {3, 3} passes. With 8 bytes, a start of -9 resolves to -1 and fails.
bool CanTransmitCrcRange::liesIn(int dlc) const {
    const CanTransmitCrcRange bytes = resolved(dlc);
    return bytes.start >= 0 && bytes.start <= bytes.end && bytes.end <= dlc;
}

std::vector<int> crcRangeBytes(const CanTransmitCrcRange& range, int dlc) {
    return crcRangesBytes({&range, 1}, dlc);
}

std::vector<int> crcRangesBytes(std::span<const CanTransmitCrcRange> ranges, int dlc) {
    std::vector<int> bytes;
    for (const CanTransmitCrcRange& range : ranges) {
        const auto [start, end] = range.resolved(dlc);
        // Cuts the range to the frame instead of refusing it: {-10, 4} with 8 bytes resolves to
        // {-2, 4} and gives bytes 0 to 3. A reversed range gives none.
        for (int byte = std::max(start, 0); byte < std::min(end, dlc); ++byte) bytes.push_back(byte);
    }
    return bytes;
}

CanTransmitCrcDefinition CanTransmitCrcDefinition::read(const SetupItem& item) {
    CanTransmitCrcDefinition definition;
    // A missing value leaves the default polynomial of the struct, which is 7 and not 0. The other
    // missing values become 0 or false.
    definition.polynomial = item.getValueOr<uint64_t>(VID_CRC_POLY_64, definition.polynomial);
    definition.initialValue = item.getValueOr<uint64_t>(VID_CRC_INIT_64, 0);
    definition.xorOut = item.getValueOr<uint64_t>(VID_CRC_XOROUT_64, 0);
    definition.reflectInput = item.getBool(VID_CRC_REFIN, false);
    definition.reflectOutput = item.getBool(VID_CRC_REFOUT, false);
    definition.padByte = item.getValueOr<uint8_t>(VID_CRC_PAD, 0);
    for (uint32_t index = 0; index < item.itemCount(TID_CRC_RANGE); ++index) {
        const RCPtr<SetupItem> range = item.itemAt(TID_CRC_RANGE, index);
        definition.ranges.push_back({range->getValueOr<int32_t>(VID_CRC_RANGE_START_32, 0),
                                     range->getValueOr<int32_t>(VID_CRC_RANGE_END_32, 0)});
    }
    return definition;
}

CanTransmitCrcDefinition CanTransmitCrcDefinition::of(const CanTransmitSignal& signal) {
    if (!signal) return {};
    // Falls back to the signal's own item if the signal is set to use a preset but none is found.
    const RCPtr<SetupItem> preset = signal.usesCrcPreset() ? signal.crcPreset() : nullptr;
    return read(preset ? *preset : *signal.item());
}

void CanTransmitCrcDefinition::write(SetupItem& item) const {
    item.changeValueT<uint64_t>(VID_CRC_POLY_64, polynomial);
    item.changeValueT<uint64_t>(VID_CRC_INIT_64, initialValue);
    item.changeValueT<uint64_t>(VID_CRC_XOROUT_64, xorOut);
    item.changeValueT<bool>(VID_CRC_REFIN, reflectInput);
    item.changeValueT<bool>(VID_CRC_REFOUT, reflectOutput);
    item.changeValueT<uint8_t>(VID_CRC_PAD, padByte);
    // Unchanged ranges keep their items. Otherwise all of them are replaced, as their order
    // matters too.
    if (read(item).ranges == ranges) return;
    item.deleteItems(TID_CRC_RANGE);
    for (const CanTransmitCrcRange& range : ranges) {
        const RCPtr<SetupItem> added = item.appendItem(TID_CRC_RANGE);
        added->insertValueT<int32_t>(VID_CRC_RANGE_START_32, range.start);
        added->insertValueT<int32_t>(VID_CRC_RANGE_END_32, range.end);
    }
}

// After this, `read` gives the default definition for the item.
void CanTransmitCrcDefinition::erase(SetupItem& item) {
    for (const uint16_t vid :
         {VID_CRC_POLY_64, VID_CRC_INIT_64, VID_CRC_XOROUT_64, VID_CRC_REFIN, VID_CRC_REFOUT, VID_CRC_PAD})
        item.deleteValue(vid);
    item.deleteItems(TID_CRC_RANGE);
}

bool CanTransmitCrcDefinition::fitsWidth(int width) const {
    return width >= 1 && width <= CanTransmitSignal::mostBits &&
           int(std::bit_width(polynomial | initialValue | xorOut)) <= width;
}

std::vector<RCPtr<SetupItem>> listCrcPresets(const Setup& setup) {
    // The group can be missing, in which case the list is empty.
    const RCPtr<SetupGroup> presets = setup.getInfoItem()->findGroup(TID_CRC_PRESET);
    return presets ? presets->items() : std::vector<RCPtr<SetupItem>>();
}

// Doesn't check whether the name is taken or too long. `CanTransmitCrcConfig` does that before it
// gets here.
RCPtr<SetupItem> addCrcPreset(Setup& setup, const quor::String& name) {
    const SetupUndoScope scope(setup, quor::translate("Add CAN transmit CRC preset"));
    RCPtr<SetupItem> preset = setup.getInfoItem()->appendItem(TID_CRC_PRESET);
    preset->setString(VID_NAME, name);
    return preset;
}
