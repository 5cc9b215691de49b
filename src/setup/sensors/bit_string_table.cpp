/*
 * Finds the text whose bit mask matches a number, and keeps the table of texts in a setup item or
 * an archive. `load` fills the entries and the way of comparing, `find` filters a number by the
 * table's mask and picks among the fitting entries by priority, and `save` writes the same values
 * back. Setup items hold masks in three widths, which the helpers here write and delete together.
 */
#include "setup/sensors/bit_string_table.h"

#include <algorithm>
#include <functional>

#include "framework/serial/archive/archive_containers.h"
#include "setup/sensors/sensor_items.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

namespace {

/// Stores the mask in three sizes, as some programs know only the shorter ones.
void saveMask(SetupItemAdaptor& item, uint64_t mask) {
    item.changeValueT<uint16_t>(VID_BITMASK, static_cast<uint16_t>(mask));
    item.changeValueT<uint32_t>(VID_LONG_BITMASK, static_cast<uint32_t>(mask));
    item.changeValueT<uint64_t>(VID_BITMASK_64, mask);
}

void deleteMask(SetupItemAdaptor& item) {
    for (const uint16_t vid : {VID_BITMASK, VID_LONG_BITMASK, VID_BITMASK_64}) item.deleteValue(vid);
}

/// Returns the longest mask that the item has.
uint64_t loadTableMask(const SetupItemAdaptor& item) {
    // The order matters: a mask of 0x100000001 is cut to 1 in the two shorter values, so these
    // count only if the longest is missing.
    if (const auto mask = item.getValueTP<uint64_t>(VID_BITMASK_64)) return *mask;
    if (const auto mask = item.getValueTP<uint32_t>(VID_LONG_BITMASK)) return *mask;
    return item.getValueOr<uint16_t>(VID_BITMASK, 0);
}

} // namespace

void BitStringEntry::serialize(quor::Archive& archive) {
    archive.serializeAttribute("priority", priority);
    archive.serializeAttribute("mask", mask);
    archive.serializeAttribute("string", string);
}

const quor::String* BitStringTable::find(uint64_t value) const {
    if (mask != 0) value &= mask;
    const BitStringEntry* best = nullptr;
    for (const BitStringEntry& entry : items) {
        const bool fits = matchOnValue ? value == entry.mask : (value & entry.mask) == entry.mask;
        // On equal priorities, the earlier entry stays. If the masks 2 and 4 have the priorities 1
        // and 0, the number 6 fits both by its bits and gets the text of 4. By value, it fits
        // neither.
        if (fits && (!best || entry.priority < best->priority)) best = &entry;
    }
    return best ? &best->string : nullptr;
}

bool BitStringTable::masksDescending() const {
    // Sorts a copy, as `items` must stay in the user's order.
    std::vector<BitStringEntry> sorted = items;
    std::ranges::stable_sort(sorted, {}, &BitStringEntry::priority);
    return std::ranges::is_sorted(sorted, std::greater(), &BitStringEntry::mask);
}

bool BitStringTable::load(const SetupItemAdaptor& item) {
    matchOnValue = item.getBool(VID_KEY_ID, false);
    mask = loadTableMask(item);
    if (item.itemCount(TID_GROUP) == 0) return false;
    items.clear();
    for (const SetupItemAdaptor entry : item.childRange(TID_GROUP))
        items.push_back({entry.getValueOr<uint16_t>(VID_PRIORITY, 0), getSensorBitmask(entry),
                         entry.getString(VID_VARSTR)});
    // Without a stored choice, the order of the loaded entries decides: the masks 4, 2, 1 by
    // rising priority mean comparing by value.
    if (!item.hasValue(VID_KEY_ID)) matchOnValue = masksDescending();
    return true;
}

void BitStringTable::save(SetupItemAdaptor item) const {
    item.setItemCount(TID_GROUP, items.size());
    item.changeValueT<bool>(VID_KEY_ID, matchOnValue);
    // A mask of 0 is stored as no value at all, which `loadTableMask` reads as 0 again.
    if (mask != 0)
        saveMask(item, mask);
    else
        deleteMask(item);
    for (uint32_t index = 0; index < items.size(); ++index) {
        SetupItemAdaptor entry = item.getGroupItem(index);
        entry.changeValueT<uint16_t>(VID_PRIORITY, items[index].priority);
        saveMask(entry, items[index].mask);
        entry.changeString(VID_VARSTR, items[index].string);
    }
}

void BitStringTable::serialize(quor::Archive& archive) {
    archive.serializeAttribute("match_on_value", matchOnValue);
    archive.serializeAttribute("mask", mask);
    archive.serializeElement("items", items);
}
