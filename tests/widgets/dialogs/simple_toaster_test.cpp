/*
 * Places fading pop-ups in an area, then takes a complete toaster through showing, following its
 * frame, clicking and closing. By default a toaster destroys itself once it is hidden, so one test
 * watches it through a guarded pointer, and another turns this off in order to show it again.
 */
#include "widgets/dialogs/simple_toaster.h"

#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/hyperlink.h"
#include "widgets/windows/app.h"

namespace {

class Toasters : public WindowTest {
  protected:
    qwx::SimpleToaster* createUpdateNotice() {
        auto* const toaster = new qwx::SimpleToaster(frame);
        toaster->setOpacity(239);
        toaster->setPlacement({1, 1});
        toaster->setText("Update Available", "Version 2.5 is available & ready.\nIt takes a minute.");
        toaster->setIcon(FindThemedPng("info"));
        toaster->setLink("Download & Install Update...");
        return toaster;
    }
    template <class Window>
    static Window* find(const wxWindow& parent) {
        // Searches depth first, so the controls are found even if they lie in nested panels.
        for (auto* const child : parent.GetChildren()) {
            if (auto* const found = dynamic_cast<Window*>(child)) return found;
            if (auto* const found = find<Window>(*child)) return found;
        }
        return nullptr;
    }
};

TEST_F(Toasters, StandWhereTheyAreTold) {
    // The area ends at pixel (899, 699) and the pop-up is 300 x 80. At the right edge, an offset
    // of 1 gives 899 - 300 - 1 = 598. On a centred axis the expected places fit half the offset in
    // whole numbers: 360 + 2 / 2 = 361, but 350 + 1 / 2 = 350.
    const struct {
        wxPoint offset;
        int alignment;
        wxPoint place;
    } cases[] = {
        {{1, 1}, wxALIGN_RIGHT | wxALIGN_BOTTOM, {598, 618}},
        {{7, 9}, wxALIGN_LEFT | wxALIGN_TOP, {107, 109}},
        {{1, 0}, wxALIGN_CENTRE_HORIZONTAL | wxALIGN_BOTTOM, {350, 619}},
        {{0, 2}, wxALIGN_RIGHT | wxALIGN_CENTRE_VERTICAL, {599, 361}},
    };
    auto* const popup = new qwx::FadingPopup(frame, "notice");
    popup->SetSize(300, 80);
    for (const auto& [offset, alignment, place] : cases) {
        SCOPED_TRACE(alignment);
        popup->placeIn({100, 100, 800, 600}, offset, alignment);
        EXPECT_EQ(popup->GetPosition(), place);
    }
}

TEST_F(Toasters, StayInTheCornerUntilTheyAreDismissed) {
    auto* const toaster = createUpdateNotice();
    // Becomes null when the toaster is deleted. The raw pointer must not be used after the click
    // on its button.
    const quor::GuardedPtr<qwx::SimpleToaster> self(toaster);
    int links = 0;
    toaster->linkClicked.connect([&] { ++links; });
    toaster->fadeIn();
    const auto isInPlace = [&] {
        return toaster->GetScreenRect().GetBottomRight() ==
               frame->GetScreenRect().GetBottomRight() - wxPoint(2, 2);
    };
    EXPECT_TRUE(runUntil(isInPlace));
    frame->Move(90, 70);
    frame->SetClientSize(700, 500);
    EXPECT_TRUE(runUntil(isInPlace));
    keepPicture(*toaster, "simple_toaster");
    click(*find<qwx::Hyperlink>(*toaster));
    EXPECT_EQ(links, 1);
    click(*find<qwx::Button>(*toaster));
    EXPECT_TRUE(runUntil([&] { return !self; }));
}

TEST_F(Toasters, MayComeAgain) {
    auto* const toaster = createUpdateNotice();
    // Without this, hiding would delete the toaster and the calls below would use a dangling
    // pointer.
    toaster->setDestroyOnHide(false);
    // With a duration of 0 the change is complete when the call returns, so it can be checked
    // without waiting.
    toaster->fadeIn(0);
    EXPECT_TRUE(toaster->IsShown());
    toaster->fadeOut(0);
    EXPECT_FALSE(toaster->IsShown());
    // Lets anything that hiding has posted run before the toaster is shown again.
    runPosted();
    toaster->fadeIn(1, qwx::FadeEffect::Delay);
    toaster->setAutoHide(1);
    EXPECT_TRUE(runUntil([&] { return !toaster->IsShown(); }));
}

} // namespace
