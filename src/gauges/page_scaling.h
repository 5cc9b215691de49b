#pragma once

#include <vector>

class SetupItemAdaptor;
class wxImage;
struct DisplayTypeInfo;

/// How lengths change on a page that moves to a display of another size.
struct PageScaling {
    double x = 1;
    double y = 1;
    /// For lengths that follow both sides of the page, and for pictures: as much as its narrower side.
    double whole = 1;

    PageScaling() = default;
    PageScaling(const DisplayTypeInfo& from, const DisplayTypeInfo& to);

    explicit operator bool() const { return x != 1 || y != 1; }
};

/// Multiplies all that gauges and their entries measure in pixels, rounded. What could be seen keeps a pixel.
/// Round gauges and pictures keep their shape and their middle, texts the middle of their line, and what lies
/// on a dial or a picture keeps its place there.
void scaleGauges(const std::vector<SetupItemAdaptor>& gauges, const PageScaling& scaling);
/// Scales a graphic's picture in the same way, and notes by how much, so that its file can be read again.
/// What can't be read stays as it is.
void scaleGraphicItem(SetupItemAdaptor graphic, const PageScaling& scaling);
/// Invalid for a graphic that holds only the name of a file, or is damaged.
wxImage storedImageOf(const SetupItemAdaptor& graphic);

/// Deletes the sizes on other displays that gauges and graphics of some setups hold. Nothing reads them.
void dropSizesOfOtherDisplays(const SetupItemAdaptor& contents);
