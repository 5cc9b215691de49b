#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

// TID_OUTPUT, VID_NAME, RID_INPUT, EQUIP_JW24, GAUGE_VALUE, DISPLAY_JW32, PAGE_FONTS and all their kin, made
// from identifiers.tsv in this folder. Files hold these numbers: one that was ever written keeps its meaning.
// A value's number also decides its type: a new text takes one of 2000 to 3999, a byte one of 6000 to 7999.
// store/value_types.h has all ranges.
#include "setup/store/id_constants.h"

/// What a number tells: a display's type, an item's equipment, a gauge's type, a screen page, a reference, an
/// item's type or a value.
enum class IdFamily : uint8_t { DISPLAY, EQUIP, GAUGE, PAGE, RID, TID, VID };

/// The name of a number without its family's prefix, such as "OUTPUT" for TID_OUTPUT; empty for a number
/// without a name. Where a number has two names, this is the first one in the table.
std::string_view idName(IdFamily family, uint16_t number);
/// The number of any name that `idName` could give, or that the number also has. Case matters.
std::optional<uint16_t> findId(IdFamily family, std::string_view name);
