/*
 * Checks a window that shows one page at a time, chosen by pointer or by index, and keeps track of
 * pages that are destroyed elsewhere. The fixture's addPage() creates a page with a given minimum
 * size and hands it to the container.
 */
#include "widgets/layout/page_container.h"

#include "support/window_test.h"

namespace {

class PageContainers : public WindowTest {
  protected:
    qwx::PageContainer* const container = new qwx::PageContainer(frame);

    wxWindow* addPage(wxSize best) {
        auto* page = new wxPanel(frame);
        page->SetMinSize(best);
        container->addPage(page);
        return page;
    }
};

TEST_F(PageContainers, ShowsOnePageThatFillsIt) {
    // The size without pages. With pages it is the largest width and the largest height: 100 from
    // the first, 80 from the second.
    EXPECT_EQ(container->GetBestSize(), wxSize(16, 16));
    auto* first = addPage({100, 50});
    auto* second = addPage({40, 80});
    EXPECT_EQ(container->GetBestSize(), wxSize(100, 80));
    // The first page added becomes current by itself.
    EXPECT_EQ(container->currentPage(), first);

    container->showPage(second);
    settle();
    EXPECT_FALSE(first->IsShown());
    EXPECT_TRUE(second->IsShown());
    EXPECT_EQ(second->GetSize(), container->GetClientSize());

    // An unknown index or window changes nothing, whereas -1 shows no page.
    container->showPageAt(2); // there is no such page
    container->showPage(frame);
    EXPECT_EQ(container->currentPage(), second);
    container->showPageAt(-1);
    EXPECT_EQ(container->currentPage(), nullptr);
    EXPECT_FALSE(second->IsShown());
}

TEST_F(PageContainers, TellsAShownPageItsSizeAgain) {
    auto* first = addPage({10, 10});
    auto* second = addPage({10, 10});
    container->showPage(second);
    settle();
    container->showPage(first);
    settle();
    int sizes = 0;
    // Bound once the page has had its size, so the one event counted comes from showing it again.
    second->Bind(wxEVT_SIZE, [&](wxSizeEvent&) { ++sizes; });
    container->showPage(second);
    EXPECT_EQ(sizes, 1);
}

TEST_F(PageContainers, ForgetsPagesThatOthersDestroy) {
    auto* first = addPage({10, 10});
    auto* second = addPage({10, 10});
    first->Destroy();
    settle();
    // Destroying the current page doesn't choose another; the second page just moves up to index
    // 0.
    EXPECT_EQ(container->currentPage(), nullptr);
    EXPECT_EQ(container->indexOf(second), 0);
    container->showPage(second);
    EXPECT_TRUE(second->IsShown());
}

} // namespace
