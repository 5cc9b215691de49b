/*
 * Checks how a tab control shows, hides, closes and forgets its pages, which may be windows or
 * sizers with windows in them. Pages are created as children of the frame and then handed over to
 * the control. The first one added becomes current, and from then on only the current page is
 * shown.
 */
#include "widgets/tabs/tab_control.h"

#include <vector>

#include <gtk/gtk.h>

#include "support/window_test.h"

namespace {

class TabControls : public WindowTest {
  protected:
    qwx::TabControl* const control =
        new qwx::TabControl(frame, qwx::TabControl::Plain | qwx::TabControl::Framed);

    wxWindow* addPage(const char* label) {
        auto* page = new wxPanel(frame);
        control->addPage(page, {.label = label});
        return page;
    }
};

TEST_F(TabControls, ShowThePageOfTheCurrentTab) {
    auto* first = addPage("First");
    auto* second = addPage("Second");
    auto* sizer = new wxBoxSizer(wxVERTICAL);
    auto* inner = new wxBoxSizer(wxHORIZONTAL);
    auto* window = new wxPanel(frame);
    // The window sits two sizers deep, so the control has to go through nested sizers to hide and
    // show it.
    inner->Add(window);
    sizer->Add(inner);
    control->addPage(sizer, {.label = "Third"});
    settle();
    EXPECT_EQ(control->currentPage(), first);
    EXPECT_TRUE(first->IsShown());
    EXPECT_FALSE(second->IsShown() || window->IsShown());
    // The control has taken over the windows of the sizer as its own descendants.
    EXPECT_TRUE(control->IsDescendant(window));

    EXPECT_TRUE(control->selectPage(sizer));
    EXPECT_TRUE(window->IsShownOnScreen());
    EXPECT_FALSE(first->IsShown());
    control->setCurrentIndex(1);
    EXPECT_TRUE(second->IsShown());
    EXPECT_FALSE(control->selectPage(frame));

    control->setPageHidden(first, true);
    EXPECT_TRUE(control->isPageHidden(first));
    // A hidden page keeps its index.
    EXPECT_EQ(control->pageAt(0), first);
}

TEST_F(TabControls, TakeKeysAsSoonAsTheyAreShown) {
    settle();
    addPage("First");
    auto* second = addPage("Second");
    // Asks GTK itself, and without running the event loop after the change: a page has to be
    // mapped when selectPage() returns, so that it can get the focus at once.
    const auto canTakeKeys = [](wxWindow* page) { return gtk_widget_get_mapped(page->GetHandle()); };
    EXPECT_TRUE(canTakeKeys(control->currentPage().window()));
    control->selectPage(second);
    EXPECT_TRUE(canTakeKeys(second));
}

TEST_F(TabControls, CloseAPage) {
    auto* first = addPage("First");
    auto* second = addPage("Second");
    std::vector<wxWindow*> closing;
    control->pageClosing.window.connect([&](wxWindow* page) { closing.push_back(page); });
    // Becomes null when the window is destroyed, which happens only later, in the event loop.
    const wxWeakRef<wxWindow> closed = first;
    control->closePage(first);
    control->closePage(frame); // isn't a page
    EXPECT_EQ(closing, std::vector{first});
    EXPECT_EQ(control->currentPage(), second);
    EXPECT_TRUE(runUntil([&] { return !closed; }));

    // A child window is deleted within Destroy(), so the control has to drop its tab at once,
    // without any event.
    second->Destroy(); // destroyed by others
    EXPECT_EQ(control->tabCount(), 0);
    EXPECT_TRUE(control->currentPage().isEmpty());
}

TEST_F(TabControls, MayDieWhileAPageCloses) {
    auto* first = addPage("First");
    addPage("Second");
    const quor::GuardedPtr<qwx::TabControl> self(control);
    // The control is deleted while it emits its own signal. closePage() must therefore not touch
    // any member afterwards, nor may the test use control again.
    control->pageClosing.page.connect([&] { delete control; });
    control->closePage(first);
    EXPECT_FALSE(self);
}

} // namespace
