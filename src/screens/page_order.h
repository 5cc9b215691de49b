#pragma once

#include <cstdint>
#include <map>
#include <span>

/// The new numbers of pages by their old ones. Pages that keep theirs stand in it too.
using PageRenumbering = std::map<uint16_t, uint16_t>;

// In both moves `numbers` are those that take part, in ascending order. They are handed out anew: no other
// number is given, and none twice.

/// One page gets the number of another, and those between close the gap. Both are among the numbers.
PageRenumbering renumberForMove(std::span<const uint16_t> numbers, uint16_t from, uint16_t to);
/// Pages go in front of the target in the order that they have; behind all others when the target isn't among
/// the numbers.
PageRenumbering renumberForInsertion(std::span<const uint16_t> numbers, uint16_t target,
                                     std::span<const uint16_t> moved);
