#pragma once

#include "store/velmora5.h"

/// True if an item of a setup has the same content as an item of a library. Ignores the identifiers and the
/// notes of the two items.
bool libraryItemEquals(Velmora5::ItemHandle libraryItem, Velmora5::ItemHandle setupItem);
