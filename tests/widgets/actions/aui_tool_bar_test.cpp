/*
 * Compares pixels of a drawn tool bar to check how tools look when plain, checked, disabled or
 * under the mouse. Each theme is applied to the same bar, and the mouse is first moved away from
 * the tools and then onto the plain one.
 */
#include "widgets/actions/aui_tool_bar.h"

#include "support/window_test.h"
#include "widgets/actions/action.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/app.h"
#include "widgets/windows/panel.h"

namespace {

using AuiToolBars = WindowTest;

TEST_F(AuiToolBars, HighlightToolsInBothThemes) {
    auto* bar = new qwx::AuiToolBar(new qwx::Panel(frame));
    qwx::Action plain, checked, disabled, choice;
    checked.setCheckable(true);
    checked.setChecked(true);
    disabled.setEnabled(false);
    plain.configure(frame, "Plain", {}, FindThemedPng("lock"));
    checked.configure(frame, "Checked", {}, FindThemedPng("info"));
    disabled.configure(frame, "Disabled", {}, FindThemedPng("error"));
    choice.configure(frame, "Choice", {}, FindThemedPng("warning"));
    for (auto* action : {&plain, &checked, &disabled, &choice}) action->addTo(*bar);
    bar->SetToolDropDown(choice.id(), true);
    bar->SetWindowStyleFlag(bar->GetWindowStyleFlag() | wxAUI_TB_TEXT);
    bar->Realize();
    bar->SetSize(0, 0, 400, 40);

    const auto colourOf = [&](const qwx::Action& action) {
        const auto shown = picture(*bar);
        // One unit inside the corner is background rather than icon, so this gives the highlight.
        const auto corner = bar->GetToolRect(action.id()).GetTopLeft() + wxPoint(1, 1);
        return wxColour(shown.GetRed(corner.x, corner.y), shown.GetGreen(corner.x, corner.y),
                        shown.GetBlue(corner.x, corner.y));
    };
    // Returns the contrast between the icon and the bar.
    const auto contrastOf = [&](const qwx::Action& action) {
        const wxRect area = bar->GetToolRect(action.id());
        const wxImage icon = picture(*bar).GetSubImage({area.x + 2, area.y + 4, 18, area.height - 8});
        // The contrast is the largest difference in green from the crop's first pixel, which
        // stands for the background.
        int most = 0;
        for (int y = 0; y < icon.GetHeight(); ++y)
            for (int x = 0; x < icon.GetWidth(); ++x)
                most = std::max(most, std::abs(icon.GetGreen(x, y) - icon.GetGreen(0, 0)));
        return most;
    };
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        moveMouse(*bar, {390, 10});
        EXPECT_EQ(colourOf(plain), colourOf(disabled));
        // A disabled icon must have less than three quarters of the plain one's contrast: if that
        // is 200, less than 150.
        EXPECT_LT(contrastOf(disabled) * 4, contrastOf(plain) * 3);
        EXPECT_NE(colourOf(plain), colourOf(checked));
        moveMouse(*bar, bar->GetToolRect(plain.id()).GetTopLeft() + wxPoint(5, 5));
        moveMouse(*bar, bar->GetToolRect(plain.id()).GetTopLeft() + wxPoint(6, 6));
        // Under the mouse, the plain tool has the same background as the checked one.
        EXPECT_EQ(colourOf(plain), colourOf(checked));
        keepPicture(*bar, mode == qwx::ThemeMode::Dark ? "tool_bar_dark" : "tool_bar_light");
    }
    // The theme belongs to the whole program, so later tests would inherit it.
    qwx::App::useTheme(qwx::ThemeMode::Native);
}

} // namespace
