#pragma once

#include <algorithm>

#include <wx/gdicmn.h>

class SetupItemAdaptor;
class wxImage;
struct DisplayTypeInfo;

/// In pixels.
wxSize pageSizeOf(const DisplayTypeInfo& display);

/// How lengths change on a page that moves to a display of another size.
struct PageScaling {
    double x = 1;
    double y = 1;

    PageScaling() = default;
    PageScaling(wxSize from, wxSize to);

    explicit operator bool() const { return x != 1 || y != 1; }
    /// For what keeps its shape.
    double whole() const { return std::min(x, y); }
};

/// For what is imported: it keeps its size if the display has room for whole pages of the other one.
PageScaling importScaling(wxSize from, wxSize to);

/// Moves a gauge's item, and gives it and its entries other sizes and fonts. What could be seen keeps a
/// pixel.
void scaleGaugeItem(const SetupItemAdaptor& gauge, const PageScaling& scaling);
/// Invalid for a graphic that holds only the name of a file, or is damaged.
wxImage storedImageOf(const SetupItemAdaptor& graphic);
/// Gives a graphic's item another picture, and takes away how the former one was made. What can't be read
/// stays as it is.
void scaleGraphicItem(SetupItemAdaptor graphic, const PageScaling& scaling);
