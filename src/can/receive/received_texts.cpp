/*
 * Fills the gaps in a table of texts with formatted numbers, for signals of at least two bits.
 */
#include "can/receive/received_texts.h"

#include <algorithm>
#include <unordered_set>

#include "framework/base/numbers.h"
#include "setup/channels/can_signal_layout.h"
#include "setup/sensors/bit_string_table.h"

void addNumbersToTexts(BitStringTable& table, const CanDbcData& signal, double factor, double offset) {
    if (signal.length < 2) return;
    constexpr int mostBits = 8; // more texts would need too much room in the display
    // A signed signal of 3 bits has 8 values, from -4 to 3. Longer signals are limited to 256
    // values, starting at 0 or, if signed, at -128.
    const int64_t count = int64_t(1) << std::min<int>(signal.length, mostBits);
    const int64_t first = signal.dataType == CanDataType::Signed ? -count / 2 : 0;
    std::unordered_set<uint64_t> known;
    for (const BitStringEntry& entry : table.items) known.insert(entry.mask);
    // Negative values are compared as uint64_t, the form in which the table holds them. With
    // factor 0.5 and offset 10, the value 3 gets the text for 11.5.
    for (int64_t value = first; value < first + count; ++value)
        if (!known.contains(uint64_t(value)))
            table.items.push_back({uint16_t(table.items.size()), uint64_t(value),
                                   quor::formatDouble(double(value) * factor + offset)});
}
