#pragma once

#include <optional>

#include "framework/units/units_model.h"

class wxWindow;

namespace qtr {

/// The colours of a page, as HTML writes them.
struct UnitsPageColours {
    quor::String background;
    quor::String text;
    quor::String border;
    quor::String link;
};

/// A page in HTML with all quantities, their units and how scripts call them. Without colours, it is one to
/// print.
quor::String unitsPage(const quor::units::UnitsModel& units,
                       const std::optional<UnitsPageColours>& colours = {});

/// Opens a window with that page.
void showUnitsOverview(wxWindow* parent, const quor::units::UnitsModel& units);

} // namespace qtr
