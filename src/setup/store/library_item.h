#pragma once

#include "store/velmora5.h"

/// Whether an item of a setup has the same content as one of a library. Identifiers and notes of the two
/// items themselves don't count, and neither does how a text is encoded. Values and groups stand in the same
/// order in both.
bool libraryItemEquals(Velmora5::ItemHandle libraryItem, Velmora5::ItemHandle setupItem);
