/*
 * Checks which icon the bitmap buttons show and which signals they send as the mouse moves,
 * presses and releases. Each icon is a single colour, so one pixel from the screen tells which is
 * drawn. The fixture puts a button on its panel and lets it settle before the mouse is used.
 */
#include "widgets/buttons/bitmap_button.h"

#include "support/window_test.h"
#include "widgets/buttons/bitmap_toggle_button.h"
#include "widgets/windows/panel.h"

namespace {

qwx::Icon plainIcon(const wxColour& colour) {
    wxImage image(20, 20);
    image.SetRGB(wxRect(0, 0, 20, 20), colour.Red(), colour.Green(), colour.Blue());
    return qwx::Icon::fromFixedBitmap(wxBitmap(image));
}

const wxColour red(200, 0, 0), green(0, 200, 0), blue(0, 0, 200);

class BitmapButtons : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);

    template <class Button>
    Button* place(Button* button) {
        // The panel has no sizer, so the button gets its size by hand. With these icons it is 20 x
        // 20, as the last test confirms.
        button->SetSize(wxRect({50, 50}, button->GetBestSize()));
        settle();
        return button;
    }
    wxColour colourOf(const wxWindow& button) {
        const auto shown = picture(button);
        const int x = shown.GetWidth() / 2, y = shown.GetHeight() / 2;
        return {shown.GetRed(x, y), shown.GetGreen(x, y), shown.GetBlue(x, y)};
    }
};

TEST_F(BitmapButtons, ShowWhatTheMouseDoes) {
    auto* button = place(new qwx::BitmapButton(panel, plainIcon(red)));
    moveMouse(*panel, {200, 200});
    EXPECT_EQ(colourOf(*button), red);
    moveMouse(*button, {10, 10});
    EXPECT_EQ(colourOf(*button), red); // it has no other icons yet
    button->setHoverIcon(plainIcon(green));
    button->setPressedIcon(plainIcon(blue));
    // The mouse hasn't moved since it entered, so a new icon has to show at once on a button that
    // is already hovered.
    EXPECT_EQ(colourOf(*button), green);
    holdMouse(*button, {10, 10}, {12, 12});
    EXPECT_EQ(colourOf(*button), blue);
    releaseMouse();
    EXPECT_EQ(colourOf(*button), green);
}

TEST_F(BitmapButtons, TellTheirParentOfClicksOnlyWhenNobodyElseListens) {
    auto* button = place(new qwx::BitmapButton(panel, plainIcon(red)));
    int events = 0, clicks = 0;
    panel->Bind(wxEVT_BUTTON, [&](wxCommandEvent&) { ++events; });
    click(*button);
    EXPECT_EQ(events, 1);
    // From the first listener on, the click goes to the signal instead of the parent: `events`
    // stays at 1.
    button->clicked.connect([&] { ++clicks; });
    click(*button);
    EXPECT_EQ(events, 1);
    EXPECT_EQ(clicks, 1);
}

TEST_F(BitmapButtons, TellHowLongTheyAreHeld) {
    auto* button = place(new qwx::MomentaryBitmapButton(panel, plainIcon(red)));
    std::string told;
    button->pressedChanged.connect([&](bool pressed) { told += pressed ? '1' : '0'; });
    button->clicked.connect([&] { told += 'c'; });
    click(*button);
    // The log reads pressed, released, clicked: the button is up again before its click is told.
    EXPECT_EQ(std::exchange(told, {}), "10c");

    // Hiding the button ends the press, too, but isn't a click.
    holdMouse(*button, {10, 10}, {12, 12});
    EXPECT_TRUE(button->isPressed());
    button->Hide();
    EXPECT_TRUE(runUntil([&] { return !button->isPressed(); }));
    releaseMouse();
    // The release is told once, when the button is hidden. Letting go of the mouse afterwards adds
    // neither a second "0" nor a "c".
    EXPECT_EQ(told, "10");
}

TEST_F(BitmapButtons, StepThroughTheirItems) {
    auto* button = new qwx::BitmapToggleButton(panel);
    EXPECT_EQ(button->currentKey(), -1);
    // Without items there is nothing to step to, and the call must simply return.
    button->next();
    button->addItem(10, plainIcon(red));
    button->addItem(20, plainIcon(green), plainIcon(green));
    button->addItem(30, plainIcon(blue), plainIcon(blue));
    place(button);
    std::vector<int> told;
    button->keyChanged.connect([&](int key) { told.push_back(key); });
    button->selectByKey(30);
    // No item has the key 40, so the button stays at 30.
    button->selectByKey(40);
    EXPECT_EQ(button->currentKey(), 30);
    EXPECT_EQ(colourOf(*button), blue);
    click(*button);
    // The click steps from the last item round to the first. Choosing 30 in code isn't told, so 10
    // is the only entry.
    EXPECT_EQ(told, std::vector{10});

    const auto hovered = picture(*button);
    // The mouse is still over the button after the click. Item 10 was added with one icon, which
    // therefore shows here, too.
    EXPECT_EQ(hovered.GetRed(10, 10), red.Red());
    EXPECT_EQ(hovered.GetSize(), wxSize(20, 20));
}

} // namespace
