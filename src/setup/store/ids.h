#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

// The numbers TID_OUTPUT, VID_NAME, RID_INPUT, EQUIP_JW24, GAUGE_VALUE, DISPLAY_JW32, PAGE_FONTS and all
// others with these prefixes. They are generated from identifiers.tsv in this folder. Files hold these
// numbers, so a number that was ever written keeps its meaning. The number of a value also decides its type:
// a new text gets a number from 2000 to 3999, a new byte from 6000 to 7999. store/value_types.h has all
// ranges.
#include "setup/store/id_constants.h"

/// The families of numbers: types of displays, kinds of equipment, types of gauges, screen pages, references,
/// types of items, and values.
enum class IdFamily : uint8_t { DISPLAY, EQUIP, GAUGE, PAGE, RID, TID, VID };

/// Returns the name of a number without its family's prefix, such as "OUTPUT" for TID_OUTPUT. Empty if the
/// number has no name. If it has two names, returns the first one in the table.
std::string_view idName(IdFamily family, uint16_t number);
/// Returns the number that has this name, which is given without the prefix. If a number has several names,
/// each of them leads to it. Case matters.
std::optional<uint16_t> findId(IdFamily family, std::string_view name);
