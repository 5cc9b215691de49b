/*
 * Swaps values of an item with copies held by an undo command, so that the same call serves undo
 * and redo. The exchange copies the present values, writes the kept ones, restores their positions
 * and ends up holding the copies. A second call with the same span puts everything back.
 */
#include "setup/store/kept_value.h"

#include <algorithm>
#include <vector>

#include "setup/store/session.h"
#include "setup/store/velmora_error.h"

namespace Velmora5 {

// Counts up to the value's position. An absent value must skip the loop, which ends only when it
// finds the ID.
KeptValue::KeptValue(ItemHandle item, uint16_t vid) : number(vid), bytes(findBytes(item, vid)) {
    while (bytes && VM5_getValueListItem(item, place) != vid) ++place;
}

void KeptValue::exchange(ItemHandle item, std::span<KeptValue> values) {
    // All values are read before the first one is written, as writing VID_DATA also changes VID_DATA_SIZE.
    boost::container::small_vector<KeptValue, 2> present;
    for (const KeptValue& value : values) present.emplace_back(item, value.number);
    boost::container::small_vector<const KeptValue*, 2> returning;
    for (size_t index = 0; index < values.size(); ++index) {
        values[index].writeTo(item);
        if (values[index].bytes && !present[index].bytes) returning.push_back(&values[index]);
    }
    // In ascending order, a later move doesn't shift a value already placed: with places 1 and 3,
    // moving to 3 leaves 1 alone.
    std::ranges::sort(returning, {}, &KeptValue::place);
    for (const KeptValue* value : returning) moveValueForward(item, value->number, value->place);
    std::ranges::move(present, values.begin());
}

void KeptValue::writeTo(ItemHandle item) const {
    if (!bytes)
        VM5_deleteValue(item, number);
    else if (!writeBytes(item, number, bytes->data(), static_cast<uint32_t>(bytes->size())))
        throw VelmoraError("VelmoraUndoCmdInsertValue: failed", Session(VM5_getItemSession(item)));
}

} // namespace Velmora5
