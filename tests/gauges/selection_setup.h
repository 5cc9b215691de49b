#pragma once

#include "gauges/box_gauge.h"
#include "gauges/gauge_selection.h"

/// The boxes A to D side by side, each 30 x 40 and 50 further right, with an empty history.
struct SelectionSetup : BoxSetup {
    SelectionSetup() {
        for (int left = 10; const char* const name : {"A", "B", "C", "D"})
            addBox(name, {std::exchange(left, left + 50), 20, 30, 40});
        history.clear();
    }

    /// Returns the gauges as text, such as "A(BC)".
    static std::string outlineOf(const GaugeList& gauges) {
        std::string text;
        for (const auto& gauge : gauges)
            text += gauge->asGroup() ? "(" + outline(*gauge->asGroup()) + ")" : gauge->displayName().toUtf8();
        return text;
    }
    std::string selected() const { return outlineOf(selection.gauges()); }
    std::string lastStep() const { return history.getText(history.currentIndex()).toUtf8(); }

    GaugeSelection& selection = model.gaugeSelection();
};
