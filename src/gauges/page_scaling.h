#pragma once

#include <vector>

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
    PageScaling(const DisplayTypeInfo& from, const DisplayTypeInfo& to);

    explicit operator bool() const { return x != 1 || y != 1; }
    /// For a gauge's or a graphic's lengths that follow both sides of the page: as much as its narrower side.
    /// What came from a third display is scaled as though straight from there, and so gets its size back
    /// where it came from.
    double whole(const SetupItemAdaptor& item) const;
    /// Notes in the item where it came from. Call it when all of it is scaled.
    void noteOrigin(SetupItemAdaptor item) const;

  private:
    const DisplayTypeInfo* from = nullptr;
    const DisplayTypeInfo* to = nullptr;
};

/// Moves the gauges of a page, and gives them and their entries other sizes and fonts. What could be seen
/// keeps a pixel. Round gauges and pictures keep their shape and their middle, and what lies on them stays
/// where it is there: the gear in the tacho. Scale their graphics first.
void scaleGauges(const std::vector<SetupItemAdaptor>& gauges, const PageScaling& scaling);
/// Invalid for a graphic that holds only the name of a file, or is damaged.
wxImage storedImageOf(const SetupItemAdaptor& graphic);
/// Gives a graphic's item another picture, and takes away how the former one was made. What can't be read
/// stays as it is.
void scaleGraphicItem(SetupItemAdaptor graphic, const PageScaling& scaling);
