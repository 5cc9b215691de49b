#pragma once

#include <span>

#include <agg_basics.h>
#include <agg_path_storage.h>

namespace qwx {

/// Replaces the path by the closed outline of a polygon with round corners. Corners between short edges get a
/// smaller radius, so that no two arcs overlap.
void roundedPolygonPath(std::span<const agg::point_d> points, double radius, agg::path_storage& path);

/// Appends lines that follow an arc. The path must already end at the arc's start.
void appendArcPoints(agg::path_storage& path, double centreX, double centreY, double startAngle,
                     double endAngle, double radius);

} // namespace qwx
