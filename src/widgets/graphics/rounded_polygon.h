#pragma once

#include <span>

#include <agg_basics.h>
#include <agg_path_storage.h>

namespace qwx {

/// Replaces the path by the closed outline of a polygon whose corners are round. Where the edges are too
/// short for the radius a corner gets a smaller one, so that no two arcs meet.
void roundedPolygonPath(std::span<const agg::point_d> points, double radius, agg::path_storage& path);

/// Appends lines that follow an arc from just after its start angle to its end angle.
void appendArcPoints(agg::path_storage& path, double centreX, double centreY, double startAngle,
                     double endAngle, double radius);

} // namespace qwx
