/*
 * Checks the positions that the box and table sizers give to plain panels, including the gaps
 * between them. Each test builds a layout, mostly with SizerChain, and install() hands it to the
 * root panel and lets the frame lay it out. The expected numbers follow from the panels' sizes,
 * the gaps and a client area of 800 by 600.
 */
#include <wx/panel.h>

#include "support/window_test.h"
#include "widgets/layout/sizer_chain.h"

namespace {

class Sizers : public WindowTest {
  protected:
    wxPanel* const root = new wxPanel(frame);

    wxWindow* box(int width = 30, int height = 20) {
        return new wxPanel(root, wxID_ANY, wxDefaultPosition, {width, height});
    }
    void install(wxSizer* sizer) {
        root->SetSizer(sizer);
        settle();
    }
};

TEST_F(Sizers, KeepsGapsBetweenWhatIsShown) {
    wxWindow* const windows[] = {box(), box(), box()};
    auto* inner = qwx::SizerChain::vertical(7).add(box()).build();
    auto* row = new qwx::BoxSizer(wxHORIZONTAL, 10);
    for (auto* window : windows) row->Add(window);
    row->Insert(2, inner);
    install(row);
    // Four boxes of 30 and three gaps of 10. The last one starts after three of each, at 120.
    EXPECT_EQ(row->GetMinSize(), wxSize(4 * 30 + 3 * 10, 20));
    EXPECT_EQ(windows[2]->GetPosition().x, 120);

    inner->ShowItems(false);
    root->Layout();
    EXPECT_EQ(windows[2]->GetPosition().x, 80) << "A sizer that shows nothing has no gap after it";

    windows[1]->Hide();
    root->Layout();
    EXPECT_EQ(windows[2]->GetPosition().x, 40);

    row->Detach(windows[0]);
    windows[1]->Show();
    root->Layout();
    EXPECT_EQ(windows[1]->GetPosition().x, 0);
    EXPECT_EQ(windows[2]->GetPosition().x, 40);
    // Gaps are items too: the three remaining entries have two between them.
    EXPECT_EQ(row->GetItemCount(), 5U);
}

TEST_F(Sizers, BuildsNestedLayoutsInTheOrderOfTheirExpression) {
    using qwx::SizerChain;
    auto* list = box(50, 50);
    auto* ok = box();
    auto* cancel = box();
    // A null window is left out together with its gap, so the list gets 600 - 20 - 5 = 575 pixels
    // of height.
    wxWindow* const missing = nullptr;
    install(
        SizerChain::vertical(5)
            .add(list, 1, wxEXPAND | wxALIGN_CENTER_VERTICAL)
            .add(missing)
            .add(SizerChain::horizontal(5).addSpacer(0, 1).add(ok, 0, wxALIGN_CENTER_VERTICAL).add(cancel), 0,
                 wxEXPAND)
            .build());
    EXPECT_EQ(list->GetRect(), wxRect(0, 0, 800, 575));
    // The spacer takes the spare width and pushes both boxes to the right: 800 - 30 - 5 - 30 =
    // 735.
    EXPECT_EQ(ok->GetRect(), wxRect(735, 580, 30, 20));
    EXPECT_EQ(cancel->GetPosition(), wxPoint(770, 580));
    // The vertical alignment is dropped here, as it has no effect along a vertical sizer, but is
    // kept for the button in the horizontal row.
    EXPECT_EQ(root->GetSizer()->GetItem(list)->GetFlag(), wxEXPAND);
    EXPECT_EQ(root->GetSizer()->GetItem(ok, true)->GetFlag(), wxALIGN_CENTER_VERTICAL);
}

TEST_F(Sizers, BuildsTables) {
    auto* field = box();
    auto* last = box();
    install(qwx::SizerChain::flex(0, 2, 4, 6)
                .add(box(40))
                .add(field, 0, wxEXPAND)
                .add(box(60))
                .add(last)
                .growColumn(1)
                .build());
    // The first column is as wide as its widest box, 60, and the gap adds 6. The growing column
    // gets the other 734 pixels, and the second row starts at 20 + 4.
    EXPECT_EQ(field->GetRect(), wxRect(66, 0, 734, 20));
    EXPECT_EQ(last->GetPosition(), wxPoint(66, 24));
}

} // namespace
