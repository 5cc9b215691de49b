/*
 * Checks a sizer that shows one of its pages at a time but asks for room for the largest. Pages
 * are windows, other sizers or further page sizers, and setCurrent() chooses among them. The
 * fixture installs the sizer in the frame, so a shown page should fill the client area.
 */
#include "widgets/layout/page_container_sizer.h"

#include <wx/panel.h>

#include "support/window_test.h"

namespace {

class PageContainerSizers : public WindowTest {
  protected:
    PageContainerSizers() { frame->SetSizer(pages); }

    wxWindow* createWindow(wxSize size) {
        auto* window = new wxPanel(frame);
        window->SetMinSize(size);
        return window;
    }

    qwx::PageContainerSizer* const pages = new qwx::PageContainerSizer;
};

TEST_F(PageContainerSizers, ShowOnePageInRoomForAll) {
    auto* first = createWindow({100, 50});
    auto* second = createWindow({40, 80});
    auto* inside = createWindow({20, 120});
    auto* third = new wxBoxSizer(wxVERTICAL);
    third->Add(inside);
    pages->addPage(first);
    pages->addPage(second);
    pages->addPage(third);
    // The width is from the first page, the height from the window nested in the third. It stays
    // the same whichever page is shown.
    EXPECT_EQ(pages->GetMinSize(), wxSize(100, 120));
    // Pages are hidden when added, until one is made current.
    EXPECT_FALSE(first->IsShown() || second->IsShown() || inside->IsShown());

    pages->setCurrent(third);
    EXPECT_TRUE(inside->IsShown());
    pages->setCurrent(second);
    EXPECT_FALSE(inside->IsShown());
    EXPECT_EQ(second->GetSize(), frame->GetClientSize());
    EXPECT_EQ(pages->GetMinSize(), wxSize(100, 120));

    pages->ShowItems(false);
    // While the sizer is hidden, the new choice is only remembered; ShowItems(true) then shows
    // that page alone.
    pages->setCurrent(first);
    EXPECT_FALSE(first->IsShown());
    pages->ShowItems(true);
    EXPECT_TRUE(first->IsShown());
    EXPECT_FALSE(second->IsShown());

    pages->Detach(second);
    EXPECT_TRUE(pages->AreAnyItemsShown());
    first->Destroy();
    EXPECT_FALSE(pages->AreAnyItemsShown());
}

TEST_F(PageContainerSizers, EnableAllPages) {
    auto* inner = new qwx::PageContainerSizer;
    auto* first = createWindow({10, 10});
    auto* second = createWindow({10, 10});
    pages->addPage(inner);
    inner->addPage(first);
    pages->enable(false);
    // Added to the inner sizer after disabling, so the state must reach later pages as well.
    inner->addPage(second);
    EXPECT_FALSE(first->IsEnabled() || second->IsEnabled());
    pages->enable(true);
    EXPECT_TRUE(first->IsEnabled() && second->IsEnabled());
}

} // namespace
