#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

// The numbers with the prefixes TID_, VID_, RID_, EQUIP_, GAUGE_, DISPLAY_ and PAGE_, generated from
// identifiers.tsv in this folder. Files contain these numbers, so their meaning must never change. The number
// of a value also decides its type: store/value_types.h has the ranges.
#include "setup/store/id_constants.h"

/// The families of numbers: types of displays, kinds of equipment, types of gauges, screen pages, references,
/// types of items, and values.
enum class IdFamily : uint8_t { DISPLAY, EQUIP, GAUGE, PAGE, RID, TID, VID };

/// Returns the name of a number without its family's prefix, such as "OUTPUT" for TID_OUTPUT. Empty if the
/// number has no name.
std::string_view idName(IdFamily family, uint16_t number);
/// Returns the number for a name without the prefix.
std::optional<uint16_t> findId(IdFamily family, std::string_view name);
