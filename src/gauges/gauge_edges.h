#pragma once

#include "framework/base/flags.h"

/// The edges that the user drags to resize a gauge: one edge, or two at a corner.
enum class GaugeEdge { Top = 0x1, Left = 0x10, Bottom = 0x100, Right = 0x1000 };
using GaugeEdges = quor::Flags<GaugeEdge>;

constexpr GaugeEdges operator|(GaugeEdge left, GaugeEdge right) {
    return GaugeEdges(left) | right;
}
