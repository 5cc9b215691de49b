#pragma once

#include <optional>

#include "framework/units/units_model.h"

class wxWindow;

namespace qtr {

/// The colours of a page, in the notation of HTML.
struct UnitsPageColours {
    quor::String background;
    quor::String text;
    quor::String border;
    quor::String link;
};

/// Returns an HTML page with all quantities, their units and the names of the units in scripts. Without
/// colours, the page is meant for printing.
quor::String unitsPage(const quor::units::UnitsModel& units,
                       const std::optional<UnitsPageColours>& colours = {});

/// Opens a window with the page that `unitsPage` returns.
void showUnitsOverview(wxWindow* parent, const quor::units::UnitsModel& units);

} // namespace qtr
