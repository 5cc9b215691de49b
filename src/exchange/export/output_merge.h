#pragma once

#include "store/velmora5.h"

/// Makes channels and gauges share equal filters and conversions, to save slots of the display. `contents` is
/// the item with the setup's channels and pages.
void mergeAutomaticOutputs(Velmora5::ItemHandle contents);
