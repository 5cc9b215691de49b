/*
 * Tests the HTML page that lists units: its markup, how wxHtmlWindow renders it, and how it opens
 * from the unit dialog. The first test builds a small model of its own, and the second works on
 * the units of a UnitSystem.
 */
#include "maths/units_overview.h"

#include <gtest/gtest.h>
#include <wx/html/htmlwin.h>

#include "framework/units/unit_system.h"
#include "maths/unit_selector_dialog.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/html_print_frame.h"

using quor::units::UnitsModel;

namespace {

using UnitsOverview = ModalDialogTest;

TEST_F(UnitsOverview, ListsUnitsWithTheirNamesInScripts) {
    UnitsModel units;
    auto& quantity = units.addQuantity("luck", "");
    quantity.addUnit(quor::units::Unit("Driver's < co-driver's", "L\u00B2", "l", 1).withAliases({"lk"}));
    const quor::String page = qtr::unitsPage(units);
    for (const char* const part : {"<b>luck Units</b>", "Driver&apos;s &lt; co-driver&apos;s</td>",
                                   "luck:l<br><br><i>Aliases:</i><br>lk"})
        EXPECT_TRUE(page.Contains(quor::String(part))) << part << "\n" << page;
    // This also rules out bgcolor, which contains the same letters.
    EXPECT_FALSE(page.Contains(L"color"));

    const quor::String coloured =
        qtr::unitsPage(units, qtr::UnitsPageColours{"#000000", "#ffffff", "#808080", "#0000ff"});
    EXPECT_TRUE(coloured.Contains(L"<body bgcolor=\"#000000\" text=\"#ffffff\" link=\"#0000ff\">"));

    auto* const view = new wxHtmlWindow(frame);
    view->SetPage(coloured);
    settle();
    // The rendered text has the plain characters again, so the name was escaped exactly once.
    EXPECT_TRUE(view->ToText().Contains(L"Driver's < co-driver's")) << quor::String(view->ToText());
}

TEST_F(UnitsOverview, CanBeReadWhileTheDialogIsOpen) {
    qtr::UnitSelectorDialog dialog(frame, "Select Units", quor::units::UnitSystem().effective());
    dialog.setSelection({"km/h", "speed"});
    inNextDialog([&](wxDialog&) {
        // wxWidgets gives negative ids to windows created without one, while standard ids such as
        // wxID_OK are positive. That singles out the button for the page.
        for (wxWindow* const child : dialog.GetChildren())
            if (auto* const button = dynamic_cast<qwx::Button*>(child); button && button->GetId() < 0)
                button->press();
        // New top-level windows are appended to this list, so the page just opened is the last.
        auto* const page = dynamic_cast<qwx::HtmlPrintFrame*>(wxTopLevelWindows.GetLast()->GetData());
        ASSERT_TRUE(page);
        // The weak reference becomes null when the window is destroyed, which may happen some
        // events after the click.
        const wxWeakRef<wxWindow> shown(page);
        keepPicture(*page, "units_overview");
        click(*page->GetChildren().GetLast()->GetData()); // closes it
        EXPECT_TRUE(runUntil([&] { return !shown; }));
        dialog.accept();
    });
    EXPECT_EQ(wxID_OK, dialog.ShowModal());
}

} // namespace
