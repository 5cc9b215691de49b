#pragma once

#include <cstdint>
#include <vector>

#include <wx/gdicmn.h>

class SetupItemAdaptor;
class wxImage;
struct DisplayTypeInfo;

/// In pixels.
wxSize pageSizeOf(const DisplayTypeInfo& display);

/// Each new page shows its number, and most users leave it there.
bool isPageNumber(const SetupItemAdaptor& gauge);

/// How lengths change on a page that moves to a display of another size.
struct PageScaling {
    double x = 1;
    double y = 1;
    /// For lengths that follow both sides of the page, and for pictures: as much as its narrower side.
    double whole = 1;

    PageScaling() = default;
    /// For all gauges that move together. If all of them came from one other display, and none was moved or
    /// resized since, they are scaled as though straight from there, and so get their sizes back on their way
    /// home.
    PageScaling(const DisplayTypeInfo& from, const DisplayTypeInfo& to,
                const std::vector<SetupItemAdaptor>& gauges);

    explicit operator bool() const { return x != 1 || y != 1; }
    /// Tells the gauge from which display it came and where it stands now, unless it is back there.
    void noteOrigin(SetupItemAdaptor gauge) const;

  private:
    uint16_t origin = 0; // none
};

/// Moves the gauges of a page, and gives them and their entries other sizes and fonts. What could be seen
/// keeps a pixel. Round gauges and pictures keep their shape and their middle, and what lies on them stays
/// where it is there: the gear in the tacho.
void scaleGauges(const std::vector<SetupItemAdaptor>& gauges, const PageScaling& scaling);
/// Invalid for a graphic that holds only the name of a file, or is damaged.
wxImage storedImageOf(const SetupItemAdaptor& graphic);
/// Gives a graphic's item another picture, and takes away how the former one was made. What can't be read
/// stays as it is.
void scaleGraphicItem(SetupItemAdaptor graphic, const PageScaling& scaling);
