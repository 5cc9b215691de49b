#pragma once

#include <string>
#include <vector>

#include <wx/gdicmn.h>

class Gauge;
class SetupItemAdaptor;
class wxImage;
struct DisplayTypeInfo;

/// In pixels.
wxSize pageSizeOf(const DisplayTypeInfo& display);

/// How lengths change on a page that moves to a display of another size.
struct PageScaling {
    const DisplayTypeInfo* from = nullptr;
    const DisplayTypeInfo* to = nullptr;
    double x = 1;
    double y = 1;
    /// For lengths that follow both sides of the page, and for pictures: as much as its narrower side.
    double whole = 1;

    PageScaling() = default;
    PageScaling(const DisplayTypeInfo& from, const DisplayTypeInfo& to);

    explicit operator bool() const { return x != 1 || y != 1; }
};

/// Moves the gauges of a page, and gives them and their entries other sizes and fonts. What could be seen
/// keeps a pixel. Round gauges and pictures keep their shape and their middle, and what lies on them stays
/// where it is there: the gear in the tacho. Scale their graphics first.
///
/// On a display that it has been on, each gauge gets back what it had there, but for what was changed since:
/// that is scaled, and what was made larger never comes back smaller. On a further display, it is as large as
/// if it came straight from the first. Answers whether gauges that stood apart cover one another now, as they
/// got back a size for which there is no room.
bool scaleGauges(const std::vector<SetupItemAdaptor>& gauges, const PageScaling& scaling);
/// Call it for each scaled gauge once that stands in the open setup: what differs later was changed by the
/// user.
void noteScaledGauge(Gauge& gauge);
/// The bytes of a graphic's picture, as it is stored.
std::string storedPicture(const SetupItemAdaptor& graphic);
/// Invalid for a graphic that holds only the name of a file, or is damaged.
wxImage storedImageOf(const SetupItemAdaptor& graphic);
/// Gives a graphic's item another picture, and takes away how the former one was made. What can't be read
/// stays as it is.
void scaleGraphicItem(SetupItemAdaptor graphic, const PageScaling& scaling);
