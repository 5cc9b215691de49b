#pragma once

#include <agg_path_storage.h>
#include <wx/gdicmn.h>

#include "gauges/shape_type.h"

/// A figure in a box. A marker is an arrow that points up, as long as the longer side of the box.
struct ShapeOutline {
    ShapeType type = ShapeType::Rectangle;
    wxSize size;
    int cornerRadius = 0;     ///< of rounded rectangles and markers, as far as it fits
    double widthPercent = 30; ///< of a marker's length
    double aspectRatio = 1;   ///< the length of a marker's head, in halves of its width
    double degrees = 0;       ///< by which it is turned clockwise about the middle of the box

    /// Closed, and seen from the top left of the box. Empty for what is no type. Its points are within reach
    /// of a rasterizer, whatever the numbers are.
    agg::path_storage path() const;
};
