#pragma once

#include "store/velmora5.h"

/// Makes channels and gauges share the stages that compute the same from the same sources, since each costs
/// the display a slot. The first one met stays; the others go as far as nothing refers to them any more.
/// The item of a bare store holds the setup's channels and pages.
void mergeAutomaticOutputs(Velmora5::ItemHandle contents);
