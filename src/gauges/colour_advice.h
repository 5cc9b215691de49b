#pragma once

#include "framework/base/string.h"

class GaugeColourMap;
class SetupChannel;

/// For checks: what comes of a measured value that gives a gauge its colour without a colour map. Empty with
/// one, and for a channel without units, whose numbers may be colours.
quor::String adviceOnColour(const SetupChannel* channel, const GaugeColourMap& map);
