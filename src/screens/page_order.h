#pragma once

#include <cstdint>
#include <map>
#include <span>

/// Maps the old numbers of pages to the new ones, including pages that keep their number.
using PageRenumbering = std::map<uint16_t, uint16_t>;

// In both functions, `numbers` are the page numbers to distribute anew, in ascending order.

/// Gives one page the number of another, and shifts the pages between them. `from` and `to` have to be among
/// the numbers.
PageRenumbering renumberForMove(std::span<const uint16_t> numbers, uint16_t from, uint16_t to);
/// Moves pages in front of the target, and keeps their order. If the target isn't among the numbers, moves
/// them to the end.
PageRenumbering renumberForInsertion(std::span<const uint16_t> numbers, uint16_t target,
                                     std::span<const uint16_t> moved);
