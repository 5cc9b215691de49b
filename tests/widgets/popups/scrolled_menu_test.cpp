/*
 * Checks a popup menu with a limited number of visible rows, worked by keys and mouse. The items
 * made by fill() append their number to a shared list, which shows what was chosen and how often.
 * The keyboard focus is set to a text field outside the menu, so the key tests also show that the
 * menu gets its input without the focus. Call fill() before open(), which places the menu and
 * waits for it.
 */
#include "widgets/popups/scrolled_menu.h"

#include <wx/textctrl.h>

#include "support/window_test.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/app.h"
#include "widgets/windows/panel.h"

namespace {

class ScrolledMenus : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    wxTextCtrl* const field = new wxTextCtrl(panel, wxID_ANY);
    qwx::ScrolledMenu* const menu = new qwx::ScrolledMenu(panel);
    std::vector<int> chosen;

    void SetUp() override { field->SetFocus(); }
    void fill(int count) {
        for (int item = 1; item <= count; ++item) {
            menu->addItem(quor::String("Item %0").arg(item).text(), FindThemedPng("info").getBitmap(menu),
                          [this, item] { chosen.push_back(item); });
        }
    }
    void open(int rows = 16) {
        settle();
        menu->popup({panel->ClientToScreen(wxPoint(20, 40)), wxSize(100, 20)}, rows);
        settle();
    }
    /// Returns the middle of a visible row.
    static wxPoint row(int index) { return {100, 1 + 24 * index + 12}; }
};

TEST_F(ScrolledMenus, AreWorkedWithKeysWhileTheFocusIsElsewhere) {
    fill(40);
    // A menu opens without a current row, so Return alone chooses nothing and leaves it open. Two
    // pages of 16 rows lead from item 1 to 33, and Up then gives 32.
    const struct {
        std::vector<int> keys;
        std::vector<int> chosen;
    } cases[] = {
        {{WXK_RETURN}, {}},
        {{WXK_UP, WXK_RETURN}, {1}},
        {{WXK_END, WXK_RETURN}, {40}},
        {{WXK_HOME, WXK_DOWN, WXK_NUMPAD_ENTER}, {2}},
        {{WXK_HOME, WXK_PAGEDOWN, WXK_PAGEDOWN, WXK_UP, WXK_RETURN}, {32}},
        {{WXK_HOME, 'A', WXK_ESCAPE}, {}},
    };
    for (const auto& each : cases) {
        chosen.clear();
        open();
        EXPECT_EQ(menu->GetSize(), wxSize(268, 16 * 24 + 2));
        for (const int key : each.keys) press(key);
        EXPECT_EQ(chosen, each.chosen);
        EXPECT_EQ(menu->IsShown(), each.chosen.empty() && each.keys.back() != WXK_ESCAPE);
        menu->dismiss();
    }
    // The 'A' typed above must not reach the field, although that has the focus.
    EXPECT_EQ(field->GetValue().utf8_string(), "");
    open();
    press(WXK_TAB);
    EXPECT_FALSE(menu->IsShown());
}

TEST_F(ScrolledMenus, AreWorkedWithTheMouse) {
    fill(3);
    menu->addItem("Nothing", {}, {});
    open();
    EXPECT_EQ(menu->GetSize().y, 4 * 24 + 2);
    // A press on one row and a release on another choose nothing. The last row has no action, so a
    // click there leaves the menu open.
    drag(*menu, row(0), row(1));
    click(*menu, row(3));
    EXPECT_TRUE(menu->IsShown() && chosen.empty());
    click(*menu, row(2));
    EXPECT_EQ(chosen, std::vector{3});
    EXPECT_FALSE(menu->IsShown());
}

TEST_F(ScrolledMenus, MayDieOfAnAction) {
    const std::function<void(qwx::ScrolledMenu&)> inputs[] = {
        [this](qwx::ScrolledMenu&) {
            press(WXK_DOWN);
            press(WXK_RETURN);
        },
        [this](qwx::ScrolledMenu& opened) { click(opened, row(0)); },
    };
    for (const auto& input : inputs) {
        // Each input needs its own menu, since the action destroys it while the key or click is
        // still being handled. The guarded pointer turns null when that has happened.
        const quor::GuardedPtr<qwx::ScrolledMenu> dying = new qwx::ScrolledMenu(panel);
        dying->addItem("Close", {}, [&] { dying->Destroy(); });
        dying->popup({panel->ClientToScreen(wxPoint(20, 40)), wxSize(100, 20)}, 1);
        settle();
        input(*dying);
        EXPECT_FALSE(dying);
    }
}

TEST_F(ScrolledMenus, ShowWhereTheUserIs) {
    fill(20);
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        open(6);
        // Nine steps go beyond the six visible rows, so the picture shows a scrolled list.
        for (int step = 0; step < 9; ++step) press(WXK_DOWN);
        settle(); // waits until the menu is drawn
        keepPicture(*menu, mode == qwx::ThemeMode::Dark ? "scrolled_menu_dark" : "scrolled_menu_light");
        menu->dismiss();
    }
    // The theme is not part of the fixture and would otherwise stay dark for later tests.
    qwx::App::useTheme(qwx::ThemeMode::Native);
}

} // namespace
