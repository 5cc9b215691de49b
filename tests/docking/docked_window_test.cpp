/*
 * Drives one docked window with three tabs through themes, drags, drops and caption buttons, and
 * checks what it shows at each stage. The fixture docks it to the left of a document, and part()
 * and tab() then find its caption, strip and tabs, so that a test can aim the mouse at them.
 * Dragging takes effect while events run, so tests wait with runUntil(), settle() or runPosted()
 * before they check such results.
 */
#include "docking/docked_window.h"

#include <string>
#include <vector>

#include <gtk/gtk.h>
#include <wx/panel.h>

#include "docking/dock_caption.h"
#include "docking/dock_document.h"
#include "docking/dock_events.h"
#include "docking/dock_tab_strip.h"
#include "docking/main_dock_panel.h"
#include "support/window_test.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/windows/app.h"

namespace {

class DockedWindows : public WindowTest {
  protected:
    DockedWindows() {
        settle();
        panel->add(new DockDocument(new wxPanel(frame)), DockRight);
        for (const char* title : {"Channels", "Properties", "Undo History"}) {
            auto* window = new wxPanel(frame);
            window->SetMinSize({150, 100});
            docked->windows().add(new DockedWindowInfo(window, title, {}, 0, {300, 200}));
        }
        panel->add(docked, DockLeft);
        settle();
    }
    // The theme belongs to the application and not to the fixture, so a dark one would stay for
    // the tests that follow.
    ~DockedWindows() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    const DockedWindowInfoPtr& info(int index) const { return docked->windows().infos().at(index); }
    /// Returns the part of the docked window with this type.
    template <class Part>
    Part& part() const {
        for (auto* child : docked->panelWindow()->GetChildren()) {
            if (auto* found = dynamic_cast<Part*>(child)) return *found;
        }
        throw std::logic_error("no such part");
    }
    // Searches the strip from the left, 10 pixels below its top, for the first column of the tab.
    // The point returned lies 10 columns further in: a tab that starts at 60 gives x = 70. If
    // there is no such tab, the failure is recorded and the caller goes on with the point 0, 0.
    wxPoint tab(int index) {
        auto& strip = part<DockTabStrip>();
        for (int x = 0; x < strip.GetSize().x; ++x) {
            if (strip.tabAt({x, 10}) == info(index)) return {x + 10, 10};
        }
        ADD_FAILURE() << "no tab " << index;
        return {};
    }

    MainDockPanel* const panel = new MainDockPanel(frame);
    const quor::RefCountedGuardedPtr<DockedWindow> docked = new DockedWindow;
};

TEST_F(DockedWindows, AreSeenInBothThemes) {
    qwx::registerThemeColours();
    auto* const other = new wxPanel(frame);
    panel->add(new DockedWindow(other, "Setup Check"), DockBottom);
    docked->setFocus();
    keepPicture(*panel, "docked_window_light");
    qwx::App::useTheme(qwx::ThemeMode::Dark);
    keepPicture(*panel, "docked_window_dark");
}

TEST_F(DockedWindows, LeaveTheLayoutWhileTheyAreDragged) {
    const wxRect before = docked->rect();
    holdMouse(part<DockCaption>(), {50, 10}, {400, 200});
    ASSERT_TRUE(runUntil([&] { return docked->state() == DockStateMoving; }));
    EXPECT_FALSE(docked->panelWindow()->IsShown());
    // The panel is 800 wide, so the document takes the place that the window left.
    EXPECT_EQ(panel->documentComponent()->rect().width, 800);
    press(WXK_ESCAPE);
    releaseMouse();
    ASSERT_TRUE(runUntil([&] { return docked->state() == DockStateDocked; }));
    settle();
    EXPECT_TRUE(docked->panelWindow()->IsShownOnScreen());
    EXPECT_EQ(docked->rect(), before);
}

TEST_F(DockedWindows, ShowAnotherTabWhileOneIsDragged) {
    auto& strip = part<DockTabStrip>();
    // The point is taken before the drag. While tab 1 is away, tab 2 moves up to it, and after
    // Escape tab 1 is back there. info(2) must work during the drag, so the dragged window has to
    // keep its entry in the list.
    const wxPoint second = tab(1);
    holdMouse(strip, second, {500, -300});
    ASSERT_TRUE(runUntil([&] { return docked->windows().active() == info(0); }));
    EXPECT_EQ(strip.tabAt(second), info(2));
    press(WXK_ESCAPE);
    releaseMouse();
    ASSERT_TRUE(runUntil([&] { return docked->windows().active() == info(1); }));
    EXPECT_EQ(strip.tabAt(second), info(1));
    EXPECT_EQ(docked->windows().visibleCount(), 3);
}

TEST_F(DockedWindows, TakeBackATabThatIsDroppedOnThem) {
    auto& strip = part<DockTabStrip>();
    // No mouse is involved: the frame of the drag is destroyed at once, and the drop and then the
    // end of the drag are called by hand.
    strip.beginDrag()->Destroy();
    EXPECT_TRUE(docked->dock(strip, DockInside));
    strip.dragFinished(false);
    runPosted();
    EXPECT_EQ(docked->windows().visibleCount(), 3);
    EXPECT_EQ(docked->windows().active(), info(2));
    EXPECT_TRUE(info(2)->window()->IsShownOnScreen());
}

TEST_F(DockedWindows, TellTheirWindowsWhoShowsThem) {
    std::vector<std::string> heard;
    auto* window = new wxPanel(frame);
    window->Bind(EVT_NOTIFY_DOCKED_WINDOW, [&](NotifyDockedWindowEvent& event) {
        heard.push_back("shown as " + event.info()->title.toUtf8());
        // The title changes inside the handler, after the old one was recorded. The list below
        // holds a single "shown" entry, so this must not notify the window again.
        event.dockedWindow()->setWindowTitle(event.info(), "CAN Ports");
    });
    window->Bind(EVT_DOCKED_WINDOW_FLAGS, [&](DockedWindowFlagsEvent&) { heard.push_back("flags"); });
    window->Bind(wxEVT_CONTEXT_MENU, [&](wxContextMenuEvent&) { heard.push_back("menu"); });
    panel->add(new DockedWindow(window, "New"), DockInside, docked.get());
    EXPECT_EQ(docked->title(), "CAN Ports");
    docked->updateFlags();
    settle();
    click(part<DockCaption>(), {50, 10}, wxMOUSE_BTN_RIGHT);
    settle();
    EXPECT_EQ(heard, (std::vector<std::string>{"shown as New", "flags", "menu"}));
}

TEST_F(DockedWindows, TakeKeysAtOnce) {
    auto* const window = new wxPanel(frame);
    panel->add(new DockedWindow(window, "New"), DockRight);
    // No settle() comes first: the widget must be mapped as soon as add() returns, and likewise
    // after showWindow() on a window that hides automatically.
    EXPECT_TRUE(gtk_widget_get_mapped(window->GetHandle()));
    docked->setAutoHide(true);
    panel->showWindow(info(2)->window());
    EXPECT_TRUE(gtk_widget_get_mapped(info(2)->window()->GetHandle()));
}

TEST_F(DockedWindows, HaveButtonsOnTheirCaption) {
    std::vector<std::string> done;
    const quor::RCPtr<DockButton> toggle =
        new DockButton(wxBitmap(16, 16), wxBitmap(16, 16),
                       [&](bool toggled) { done.push_back(toggled ? "toggled" : "untoggled"); });
    info(2)->captionButtons = {toggle};
    auto& caption = part<DockCaption>();
    docked->windows().activate(info(0));
    // The button belongs to the window of tab 2, so while tab 0 is active nothing may stay
    // connected to its signal.
    EXPECT_EQ(toggle->changed.hasSlots(), false);
    docked->windows().activate(info(2));
    settle();
    const wxPoint button = toggle->area.GetPosition() + wxPoint(8, 8);
    click(caption, button);
    click(caption, button);
    drag(caption, button, {30, 10}); // releases the button elsewhere
    EXPECT_EQ(done, (std::vector<std::string>{"toggled", "untoggled"}));
    toggle->setVisible(false);
    settle();
    click(caption, button);
    EXPECT_EQ(done.size(), 2u);
}

TEST_F(DockedWindows, HaveAPictureOfTheirCaptionWhileTheyAreDragged) {
    const auto widthFor = [&](const quor::String& title) {
        auto* dragged = createCaptionDragFrame(panel, title, {});
        const wxSize size = dragged->GetSize();
        dragged->Destroy();
        EXPECT_EQ(size.y, 20);
        return size.x;
    };
    // An empty title still gets a width of 150. A long one widens the picture, while the height
    // stays 20.
    EXPECT_EQ(widthFor({}), 150);
    EXPECT_GT(widthFor("The history of everything that was ever changed"), 250);
}

} // namespace
