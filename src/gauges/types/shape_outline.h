#pragma once

#include <agg_path_storage.h>
#include <wx/gdicmn.h>

#include "gauges/shape_type.h"

/// The outline of a shape that fills a box. A marker is an arrow that points up.
struct ShapeOutline {
    ShapeType type = ShapeType::Rectangle;
    wxSize size;
    int cornerRadius = 0;     ///< for rounded rectangles and markers, limited to what fits
    double widthPercent = 30; ///< the width of a marker, relative to its length
    double aspectRatio = 1;   ///< the length of a marker's head, divided by half its width
    double degrees = 0;       ///< the clockwise rotation about the middle of the box

    /// Returns a closed path, relative to the top left corner of the box.
    agg::path_storage path() const;
};
