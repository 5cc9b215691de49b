/*
 * Places labels in a real window and checks their size, the area that takes clicks and their place
 * in keyboard travel. Each test puts its controls on the fixture's panel with a vertical sizer
 * chain. It then calls settle() before it reads sizes or sends input, since layout and events take
 * effect later.
 */
#include "widgets/buttons/label.h"

#include <wx/image.h>

#include "support/window_test.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"

namespace {

class Labels : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
};

TEST_F(Labels, WrapTheirTextToTheirWidth) {
    auto* label = new qwx::Label(panel, "Every word of this text can be read in a narrow window too");
    auto* next = new qwx::Label(panel, "Next");
    panel->SetSizer(qwx::SizerChain::vertical().add(label, 0, wxEXPAND).add(next).build());
    label->setWrapToWidth(true);
    settle();
    const int lineHeight = next->GetSize().y;
    EXPECT_EQ(label->GetSize().y, lineHeight);

    // The lower bounds are in lines of the unwrapped label below: at least 2 lines at 200 pixels
    // and 4 at 120. They are not exact, because the breaks depend on the font.
    for (const int width : {200, 120}) {
        frame->SetClientSize(width, 400);
        ASSERT_TRUE(runUntil([&] { return label->GetSize().x == width; }));
        settle();
        EXPECT_GE(label->GetSize().y, (width == 200 ? 2 : 4) * lineHeight);
        // The 5 pixels are the chain's gap. The next label must move down by the whole wrapped
        // height, not by one line.
        EXPECT_EQ(next->GetPosition().y, label->GetSize().y + 5);
    }
    frame->SetClientSize(800, 400);
    ASSERT_TRUE(runUntil([&] { return label->GetSize().x == 800; }));
    settle();
    EXPECT_EQ(label->GetSize().y, lineHeight);
}

TEST_F(Labels, WithIconsAreClickedAnywhere) {
    wxImage image(16, 16);
    image.SetRGB(wxRect(0, 0, 16, 16), 200, 0, 0);
    auto* label = new qwx::IconLabel(panel, wxBitmap(image), "Locked");
    panel->SetSizer(qwx::SizerChain::vertical().add(label).build());
    settle();
    int clicks = 0;
    label->clicked.connect(label, [&] { ++clicks; });

    const auto size = label->GetSize();
    // The 16-pixel icon covers x = 8, while 18 lies just beyond it and the last point is near the
    // right end.
    for (const int x : {8, 18, size.x - 5}) click(*label, {x, size.y / 2});
    EXPECT_EQ(clicks, 3);
    EXPECT_EQ(picture(*label).GetRed(8, size.y / 2), 200);

    label->setIcon({});
    // An empty bitmap removes the icon, and the gap beside it goes too, hence less than the old
    // width minus 16.
    EXPECT_LT(label->GetBestSize().x, size.x - 16);
}

TEST_F(Labels, AreNoStopsOfTheTabKey) {
    auto* const first = new qwx::TextEdit(panel);
    auto* const heading = new qwx::LabelDivider(panel, "Inputs");
    auto* const hint = new qwx::IconLabel(panel, {}, "Locked");
    auto* const last = new qwx::TextEdit(panel);
    auto column = qwx::SizerChain::vertical();
    for (wxWindow* const each : std::initializer_list<wxWindow*>{first, heading, hint, last})
        column.add(each, 0, wxEXPAND);
    panel->SetSizer(column.build());
    settle();
    first->SetFocus();
    settle();
    press(WXK_TAB);
    EXPECT_TRUE(last->HasFocus());
}

} // namespace
