#pragma once

#include "store/velmora5.h"

/// Makes channels and gauges share input stages (filters and conversions) that compute the same, as each
/// takes one of the display's slots. The first such stage is kept. The others are deleted if nothing else
/// refers to them. `contents` is the item with the setup's channels and pages.
void mergeAutomaticOutputs(Velmora5::ItemHandle contents);
