/*
 * Builds layouts from eight numbered sheets and checks that they fill the panel, react to the
 * mouse and survive being stored and loaded. dock() wraps a sheet in a docked window, store() and
 * load() pass the layout through XML, and the two expect functions check the areas and whether
 * each sheet can be reached. A sheet exists once per class, so a loaded layout finds the same
 * window again through the class registry. Loading builds the docked windows anew, so tests look
 * them up with docked() afterwards instead of keeping older pointers.
 */
#include "docking/main_dock_panel.h"

#include <algorithm>
#include <random>
#include <string>

#include <wx/panel.h>

#include "docking/class_registry.h"
#include "docking/dock_document.h"
#include "docking/dock_splitter.h"
#include "docking/docked_window.h"
#include "framework/serial/xml/archive_xml_doc.h"
#include "support/damaged_input.h"
#include "support/window_test.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/windows/window_nesting.h"

namespace {

using DockedPtr = quor::RefCountedGuardedPtr<DockedWindow>;

constexpr int sheetCount = 8;

/// A window that exists only once. Each number gives another class, as each of the program's panels has one.
template <int number>
class Sheet final : public wxPanel {
  public:
    explicit Sheet(wxWindow* parent) : wxPanel(parent) {
        // The remainder keeps each part within 0 to 255 and gives the eight sheets different
        // colours: sheet 5 gets 400, 750 and 300 modulo 256, which is 144, 238, 44. One test
        // recognises the sheets in a picture by them.
        SetBackgroundColour(wxColour(80 * number % 256, 150 * number % 256, 60 * number % 256));
        instance = this;
    }
    // Clearing the pointer lets get() create a new sheet after the old one was destroyed, alone or
    // together with its parent.
    ~Sheet() override { instance = nullptr; }

    // The parent counts only when the sheet is created. An existing sheet is returned with the
    // parent it has.
    static wxWindow* get(wxWindow* parent) { return instance ? instance : new Sheet(parent); }
    static inline wxWindow* instance = nullptr;
};

/// Returns the sheet with that number, which is created if need be.
wxWindow* sheet(int number, wxWindow* parent) {
    // The static is set up by the first call, which registers the classes Sheet0 to Sheet7 in one
    // go. A layout can therefore be loaded only after sheet() has run once, which the fixture's
    // constructor sees to. A number outside 0 to 7 makes at() throw.
    static const auto makers = []<int... n>(std::integer_sequence<int, n...>) {
        (panelClassRegistry().add<Sheet<n>>(quor::String("Sheet%0").arg(n), {Sheet<n>::get, {}}), ...);
        return std::vector<wxWindow* (*)(wxWindow*)>{Sheet<n>::get...};
    }(std::make_integer_sequence<int, sheetCount>());
    return makers.at(number)(parent);
}

// Collects the ends of the tree, depth first and in the order of the children. A component without
// children is its own leaf, so the result is not empty even for an empty panel.
std::vector<DockComponent*> leavesOf(DockComponent& component) {
    const auto children = component.children();
    if (children.empty()) return {&component};
    std::vector<DockComponent*> leaves;
    for (auto* child : children) {
        const auto more = leavesOf(*child);
        leaves.insert(leaves.end(), more.begin(), more.end());
    }
    return leaves;
}

class DockPanels : public WindowTest {
  protected:
    DockPanels() {
        settle();
        sheet(0, frame)->SetMinSize({100, 100});
        panel->add(new DockDocument(sheet(0, frame)), DockRight);
    }

    // Wraps the sheet in a new docked window with a preferred size of 200 by 150. The tests call
    // this only for a sheet that no docked window holds; one that is docked already is moved with
    // panel->add().
    DockedPtr dock(int number, DockPosition position, DockComponent* target = nullptr, int attributes = 0) {
        const DockedPtr docked = new DockedWindow(new DockedWindowInfo(
            sheet(number, frame), quor::String("Sheet %0").arg(number), {}, attributes, {200, 150}));
        EXPECT_TRUE(panel->add(docked, position, target));
        return docked;
    }
    // Gives null if no docked window holds the sheet. Hidden ones are found too.
    DockedWindow* docked(int number) { return findDockedWindow(sheet(number, frame)); }

    std::string store() {
        // Collapsing comes first, so that the text describes the tidied tree. The random test
        // relies on this when it compares two stored texts.
        panel->collapse();
        quor::ArchiveXmlDoc archive(quor::ArchiveMode::Store);
        const quor::ArchiveScope layout("layout", archive);
        panel->serialize(archive);
        return archive.toStdString();
    }
    void load(const std::string& text) {
        quor::ArchiveXmlDoc archive(quor::ArchiveMode::Load);
        // A failure that the archive signals fails the test, so what load() is given must be read
        // without one, even if it names unknown classes.
        archive.failed.connect([](const quor::String& message) { ADD_FAILURE() << message; });
        archive.parseBytes(text);
        const quor::ArchiveScope layout("layout", archive);
        // The text is parsed before the panel is cleared, so an exception from the parser leaves
        // the old layout in place. serialize() then reads, as the archive's mode decides the
        // direction.
        panel->clear();
        panel->serialize(archive);
        panel->applyLayout();
    }

    /// Expects that docked windows and sashes fill the panel without overlapping.
    void expectFilledPanel() {
        // Starts with the whole area, moved to the origin. Each rectangle must lie fully in what
        // is still free and is then cut out of it, so an overlap shows at once and a gap shows as
        // a rest at the end.
        wxRegion free(wxRect(panel->areaRect().GetSize()));
        const auto take = [&](const wxRect& rect) {
            // An empty rectangle covers nothing, but the region would not report it as contained.
            if (rect.IsEmpty()) return;
            EXPECT_EQ(free.Contains(rect), wxInRegion)
                << "areas overlap " << rect.x << " " << rect.y << " " << rect.width << " " << rect.height;
            free.Subtract(rect);
        };
        for (auto* leaf : leavesOf(*panel)) {
            // Floating, hidden and automatically hidden windows take no room in the layout.
            if (!leaf->isDocked()) continue;
            SCOPED_TRACE(dynamic_cast<DockDocument*>(leaf) ? "document" : "tool");
            take(leaf->rect());
            const auto* window = leaf->asDockedWindow();
            // The real window must sit exactly where the layout says. Leaves that are not docked
            // windows pass.
            EXPECT_TRUE(!window || window->panelWindow()->GetRect() == leaf->rect());
        }
        for (const auto* child : panel->clientWindow()->GetChildren()) {
            if (dynamic_cast<const DockSash*>(child) && child->IsShown()) take(child->GetRect());
        }
        EXPECT_TRUE(free.IsEmpty());
    }

    /// Expects that each window can be shown as the program's commands do it, and be reached with the mouse.
    void expectAllWindowsCanBeUsed() {
        for (int number = 0; number < sheetCount; ++number) {
            SCOPED_TRACE("window " + std::to_string(number));
            auto* const window = sheet(number, frame);
            // A window that slid out for the previous sheet could cover the next one.
            panel->autoHide().close();
            // Sheet 0 is the document and needs no command. A sheet that no docked window holds is
            // docked on the left, so this check can change the layout.
            if (number > 0 && !panel->showWindow(window)) dock(number, DockLeft);
            settle();
            // Adding wxPoint() turns the halved size into a point. The topmost window at the
            // sheet's centre must be the sheet itself, so one that is covered or off the screen
            // fails.
            const wxPoint centre = window->ClientToScreen(window->GetClientSize() / 2 + wxPoint());
            EXPECT_EQ(qwx::findWindowBelowDrag(centre), window);
        }
        panel->autoHide().close();
    }

    MainDockPanel* const panel = new MainDockPanel(frame);
};

TEST_F(DockPanels, GiveToolWindowsTheirSizeAndTheDocumentTheRest) {
    auto* const document = panel->documentComponent();
    ASSERT_TRUE(document);
    const auto left = dock(1, DockLeft);
    // Docked to the document and not to the panel, so it lies beside the left window, which keeps
    // the full height.
    const auto below = dock(2, DockBottom, document);
    settle();
    keepPicture(*panel, "docked_windows");
    const auto expectSizes = [&](int height) {
        EXPECT_EQ(sheet(1, frame)->GetSize().x, 200);
        EXPECT_EQ(left->rect().height, height);
        EXPECT_EQ(sheet(2, frame)->GetSize().y, 150);
        // GetBottom() is the last row inside the rectangle: 599 for a height of 600, and 699 after
        // the frame has grown.
        EXPECT_EQ(below->rect().GetBottom(), height - 1);
        expectFilledPanel();
    };
    expectSizes(600);
    EXPECT_EQ(left->dockSide(), DockLeft);
    EXPECT_EQ(below->dockSide(), DockBottom);
    frame->SetClientSize(1000, 700);
    settle();
    expectSizes(700);
}

TEST_F(DockPanels, AreDividedByTheMouse) {
    const auto left = dock(1, DockLeft);
    settle();
    const int before = left->rect().width;
    // The left window starts at x = 0, so before + 1 lies on the sash beside it. With a width of
    // 200 the mouse goes from 201 to 301 and the window becomes 300 wide. The change in y has no
    // effect.
    drag(*panel, {before + 1, 300}, {before + 101, 350});
    EXPECT_EQ(left->rect().width, before + 100);
    settle();
    // The target lies outside the panel, so the width must stop at the window's minimum.
    drag(*panel, {before + 101, 300}, {-100, 300});
    EXPECT_EQ(left->rect().width, left->layoutInfo().horizontal.min);
    expectFilledPanel();
}

TEST_F(DockPanels, ShowTabsOfWindowsThatDockInside) {
    const auto host = dock(1, DockLeft);
    dock(2, DockInside, host.get());
    dock(3, DockInside, host.get());
    settle();
    keepPicture(*panel, "docked_tabs");
    EXPECT_EQ(host->windows().visibleCount(), 3);
    EXPECT_TRUE(sheet(3, frame)->IsShownOnScreen());

    EXPECT_TRUE(panel->showWindow(sheet(2, frame)));
    EXPECT_TRUE(sheet(2, frame)->IsShownOnScreen());
    EXPECT_FALSE(sheet(3, frame)->IsShownOnScreen());
    // Closes sheet 2, the active tab. Sheet 3 is shown next, and sheet 1 stays behind it.
    host->closeActive();
    EXPECT_TRUE(sheet(3, frame)->IsShownOnScreen());
    EXPECT_EQ(docked(2), nullptr);
}

TEST_F(DockPanels, CloseWindowsAndKeepWhatTheyShow) {
    auto* const window = sheet(1, frame);
    dock(1, DockRight);
    settle();
    click(*panel, {788, 10}); // the button on the caption
    settle();
    EXPECT_EQ(docked(1), nullptr);
    EXPECT_EQ(window->GetParent(), frame);
    EXPECT_FALSE(window->IsShown());
    EXPECT_EQ(panel->documentComponent()->rect(), wxRect(0, 0, 800, 600));

    EXPECT_FALSE(panel->showWindow(window));
    // With this attribute closing only hides the docked window. It keeps its sheet, so
    // showWindow() can bring it back, which failed above after the plain close.
    const auto hidden = dock(1, DockRight, nullptr, DockedWindowNonDestructiveClose);
    hidden->closeActive();
    EXPECT_EQ(hidden->state(), DockStateHidden);
    EXPECT_FALSE(window->IsShownOnScreen());
    EXPECT_TRUE(panel->showWindow(window));
    EXPECT_TRUE(window->IsShownOnScreen());
    expectFilledPanel();
}

TEST_F(DockPanels, DropTabsWhoseWindowsDie) {
    const auto host = dock(1, DockLeft);
    dock(2, DockInside, host.get());
    sheet(2, frame)->Destroy();
    settle();
    EXPECT_EQ(host->windows().infos().size(), 1u);
    sheet(1, frame)->Destroy();
    // The docked window has lost its last tab, so it must leave the layout and give its room to
    // the document.
    settle();
    EXPECT_EQ(panel->documentComponent()->rect(), wxRect(0, 0, 800, 600));
}

TEST_F(DockPanels, ReadWhatOtherLayoutsHold) {
    const auto element = [](const std::string& content) {
        // The content begins inside the opening tag: it gives further attributes, if there are
        // some, then the closing bracket and the children.
        return "<layout><component class=\"dockedwindow\"" + content + "</component></layout>";
    };
    // The cases cover a state given as a number or a name, class names in other letter case, and
    // attributes with spaces and an unknown name, which is ignored. In the last one three tabs
    // claim to be active. The third has an unknown class and is dropped, so two tabs remain and
    // the later claim, B, wins.
    const struct {
        std::string text;
        DockState state;
        int tabs;
        const char* active;
        int attributes;
    } cases[] = {
        {element(" state=\"3\" unhidden=\"2\"><info title=\"A\"><window class=\"Sheet1\"/></info>"),
         DockStateHidden, 1, "A", 0},
        {element(" state=\"Floating\"><info title=\"A\"><window class=\"SHEET1\"/></info>"),
         DockStateFloating, 1, "A", 0},
        {element("><info title=\"A\" attributes=\" DockedWindowNonDestructiveClose | Other\">"
                 "<window class=\"Sheet1\"/></info>"),
         DockStateDocked, 1, "A", DockedWindowNonDestructiveClose},
        {element("><windows><info title=\"A\" active=\"1\"><window class=\"Sheet1\"/></info>"
                 "<info title=\"B\" active=\"1\"><window class=\"Sheet2\"/></info>"
                 "<info title=\"C\" active=\"1\"><window class=\"Unknown\"/></info></windows>"),
         DockStateDocked, 2, "B", 0},
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.text);
        load(entry.text);
        auto* const window = docked(1);
        ASSERT_TRUE(window);
        EXPECT_EQ(window->state(), entry.state);
        EXPECT_EQ(static_cast<int>(window->windows().infos().size()), entry.tabs);
        EXPECT_EQ(window->title(), entry.active);
        EXPECT_EQ(window->windows().active()->attributes, entry.attributes);
        EXPECT_EQ(window->panelWindow()->IsShown(), entry.state != DockStateHidden);
    }
    for (const char* unknown :
         {"<component class=\"DockPanel\"><component class=\"DockedWindow\"/></component>",
          "<component class=\"DockedWindow\"><info><window class=\"Unknown\"/></info></component>"}) {
        load("<layout>" + std::string(unknown) + "</layout>");
        EXPECT_TRUE(panel->isEmpty()) << unknown;
    }
}

TEST_F(DockPanels, ComeBackWhenTheProgramEndsDuringADrag) {
    const struct {
        bool hides;
        DockState state;
    } cases[] = {{false, DockStateDocked}, {true, DockStateAutoHidden}};
    // Each round ends by closing sheet 1 until no docked window holds it, so that dock() can use
    // it again.
    for (const auto& entry : cases) {
        const auto dragged = dock(1, DockLeft);
        if (entry.hides) dragged->setAutoHide(true);
        // Destroying the frame without dragFinished() leaves the window in the middle of its drag.
        // store() must then write the state from before the drag.
        dragged->beginDrag()->Destroy();
        load(store());
        EXPECT_EQ(docked(1)->state(), entry.state);
        expectAllWindowsCanBeUsed();
        while (auto* const window = docked(1)) window->closeActive();
    }
    load(
        "<layout><component class=\"DockSplitter\"><component class=\"DockDocument\">"
        "<window class=\"Sheet0\"/></component><component class=\"DockedWindow\" state=\"1\">"
        "<info title=\"A\"><window class=\"Sheet1\"/></info></component></component></layout>");
    EXPECT_EQ(docked(1)->state(), DockStateDocked) << "as earlier versions stored it";
}

TEST_F(DockPanels, OfDamagedLayoutsLoseNoWindow) {
    const auto left = dock(1, DockLeft);
    dock(2, DockInside, left.get());
    dock(3, DockRight)->setAutoHide(true);
    // Closing only hides this window, so the stored text holds tabs, an automatically hidden
    // window and a hidden one.
    dock(4, DockBottom, panel->documentComponent(), DockedWindowNonDestructiveClose)->closeActive();
    EXPECT_TRUE(survivesDamage(
        store(),
        [&](const std::string& text) {
            panel->clear();
            // Damaged text may be refused with a quor::Exception, and the half-read layout is then
            // thrown away. The archive's failed signal is not connected here, since errors are
            // expected.
            try {
                quor::ArchiveXmlDoc archive(quor::ArchiveMode::Load);
                archive.parseBytes(text);
                const quor::ArchiveScope layout("layout", archive);
                panel->serialize(archive);
            } catch (const quor::Exception&) {
                panel->clear();
            }
            // Without a document the rest of the layout is given up as well, and the panel starts
            // again as in the fixture.
            if (!panel->documentComponent()) {
                panel->clear();
                panel->add(new DockDocument(sheet(0, frame)), DockRight);
            }
            expectAllWindowsCanBeUsed();
        },
        60));
}

TEST_F(DockPanels, ComeBackAsTheyWereOnTheScreen) {
    qwx::registerThemeColours();
    settle();
    const auto left = dock(1, DockLeft);
    dock(2, DockInside, left.get());
    dock(3, DockBottom, left.get());
    dock(4, DockRight)->setAutoHide(true);
    dock(5, DockTop, panel->documentComponent());
    // Sheet 2 was docked last, so choosing sheet 1 shows whether the active tab is really stored.
    left->activateWindow(sheet(1, frame));
    moveMouse(*panel, {500, 400});
    const auto look = [&] {
        settle();
        // The focus and the resting mouse change how things are drawn, so both must be the same
        // for the two pictures.
        sheet(0, frame)->SetFocus();
        return picture(*panel);
    };
    const wxImage before = look();
    // Sheet 2 lies behind a tab and sheet 4 is hidden at the edge, so only the others can be seen.
    // Finding their colours proves that the pictures compared below are not blank.
    for (const int number : {0, 1, 3, 5}) {
        const auto* window = sheet(number, frame);
        const wxPoint centre =
            panel->ScreenToClient(window->ClientToScreen(window->GetClientSize() / 2 + wxPoint()));
        const wxColour seen(before.GetRed(centre.x, centre.y), before.GetGreen(centre.x, centre.y),
                            before.GetBlue(centre.x, centre.y));
        EXPECT_EQ(seen, window->GetBackgroundColour()) << number;
    }
    keepPicture(*panel, "docked_stored");
    load(store());
    const wxImage after = look();
    ASSERT_EQ(after.GetSize(), before.GetSize());
    // wxImage holds three bytes for each pixel, so 800 by 600 pixels make 1,440,000 bytes. The
    // sizes must be equal before std::equal() reads that many from both.
    const std::size_t bytes = 3u * before.GetWidth() * before.GetHeight();
    EXPECT_TRUE(std::equal(before.GetData(), before.GetData() + bytes, after.GetData()));
    keepPicture(*panel, "docked_loaded");
}

TEST_F(DockPanels, RefuseToStoreWindowsThatCanNotComeBack) {
    panel->add(new DockedWindow(new wxPanel(frame), "Unknown"), DockLeft);
    // A plain wxPanel is not registered under a class, so storing must fail instead of writing a
    // layout that would lose it.
    EXPECT_THROW(store(), quor::Exception);
}

/// Docks, moves, closes, hides, stores and loads at random. No window may be lost, and no area left over.
TEST_F(DockPanels, LoseNoWindowWhateverTheUserDoes) {
    // The fixed seed repeats the same choices, so the step number in a failure's trace leads back
    // to it.
    std::mt19937 random(20);
    const auto below = [&](int count) { return static_cast<int>(random() % count); };
    for (int step = 0; step < 2000 && !HasFailure(); ++step) {
        SCOPED_TRACE(step);
        // Gives 1 to 7. Sheet 0 is left out, as the document must stay.
        const int number = 1 + below(sheetCount - 1);
        auto* const window = docked(number);
        auto* const other = docked(1 + below(sheetCount - 1));
        // Four positions are possible without a target. The fifth needs one and is drawn only if
        // there is another window.
        const auto position = static_cast<DockPosition>(DockTop + below(other ? 5 : 4));
        const auto all = [&] {
            int count = 0;
            for (int each = 1; each < sheetCount; ++each) count += docked(each) != nullptr;
            return count;
        };
        const int before = all();
        // Only closing and docking a new window change the count. With three sheets docked,
        // closing one must leave two, and hiding, dragging or loading must leave three.
        int expected = before;
        // Values 8 to 12 go to the default case, so docking and moving come up in five of thirteen
        // steps.
        switch (below(13)) {
            case 0:
                if (window) window->closeWindow(window->windows().findWindow(sheet(number, frame)));
                expected -= window != nullptr;
                break;
            case 1:
                if (window) window->hideComponent();
                panel->applyLayout();
                break;
            case 2:
                EXPECT_EQ(panel->showWindow(sheet(number, frame)), window != nullptr);
                break;
            case 3:
                panel->SetSize(500 + below(300), 400 + below(200));
                break;
            case 4:
                if (window) window->setAutoHide(true);
                break;
            case 5:
                if (window && window->state() == DockStateAutoHidden) window->setAutoHide(false);
                break;
            case 7:
                if (!window) break;
                // The drag ends in one of two ways: the layout is stored and loaded in the middle
                // of it, or it finishes without a drop. After loading, the pointer to the window
                // is not used again.
                window->beginDrag()->Destroy();
                if (below(2))
                    load(store());
                else
                    window->dragFinished(true);
                break;
            case 6: {
                const std::string stored = store();
                load(stored);
                // A loaded layout must give the same text when it is stored again.
                EXPECT_EQ(store(), stored);
                break;
            }
            default:
                if (!window) {
                    dock(number, position, other);
                    ++expected;
                } else {
                    // The target can be the window itself, so the result is not checked here. The
                    // counts and areas below must still be right.
                    panel->add(window, position, other);
                }
        }
        runPosted();
        EXPECT_EQ(all(), expected);
        expectFilledPanel();
        EXPECT_TRUE(panel->documentComponent());
        // Runs after steps 99, 199 and so on. It may dock further sheets, which is harmless since
        // each step counts anew.
        if (step % 100 == 99) expectAllWindowsCanBeUsed();
    }
}

} // namespace
