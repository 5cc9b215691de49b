/*
 * Tests how the fields of a CAN message share its bits and how a view shows them. The first test
 * works on the layout alone; the others give a view a message, let it settle so that the cells
 * have their size, and then click, scroll or read pixels at the rectangle of a bit.
 */
#include "can/layout/can_message_view.h"

#include <random>

#include <wx/tooltip.h>

#include "can/can_setup.h"
#include "support/window_test.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/inputs/zoom_scroll_bar.h"
#include "widgets/windows/app.h"

using quor::CanEndian;
using Field = CanMessageLayout::Field;

namespace {

// Engine Speed is big-endian from bit 8 and goes on in byte 0, so it covers bits 0 to 15. Throttle
// has 20 to 29, and Gear overlaps it at 28 and 29. The last field runs out of the frame at its
// front.
CanMessageLayout engineMessage() {
    return {.fields = {{"Engine Speed", {8, 16, CanEndian::Big}, "At the crank"},
                       {"Throttle", {20, 10}},
                       {"Launch", {32, 1}},
                       {"Gear", {28, 4}},
                       {"Before the frame", {4, 64, CanEndian::Big}}},
            .usedBytes = 6};
}

class CanMessageViews : public WindowTest {
  protected:
    // AreShownInBothThemes changes the theme of the whole application, so it is set back for the
    // tests that follow.
    ~CanMessageViews() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    wxPoint middleOf(int bit) const {
        return view->bitRect(bit).GetPosition() + view->bitRect(bit).GetSize() / 2;
    }
    wxColour colourOf(int bit) {
        const wxImage shown = picture(*view);
        const wxPoint at = view->bitRect(bit).GetBottomLeft() + wxPoint(3, -3);
        return {shown.GetRed(at.x, at.y), shown.GetGreen(at.x, at.y), shown.GetBlue(at.x, at.y)};
    }

    CanMessageView* view = new CanMessageView(frame);
};

} // namespace

TEST(CanMessageLayouts, LetOnlyOtherMultiplexValuesShareBits) {
    const auto overlap = [](const Field& one, const Field& other) {
        return !CanMessageLayout{{one, other}}.overlapsOf(0).empty();
    };
    EXPECT_TRUE(overlap({"", {0, 8}}, {"", {4, 8}}));
    EXPECT_FALSE(overlap({"", {0, 8}}, {"", {8, 8}}));
    EXPECT_FALSE(overlap({"", {0, 8}}, {"", {64, 8}}));
    // Big-endian bits go on in the byte before: nine bits from 504 fill 504 to 511 and then take
    // 496, the bit of the other field.
    EXPECT_TRUE(overlap({"", {504, 9, CanEndian::Big}}, {"", {496, 1}}));
    // Fields with different multiplex values may share bits. A field without a value, as in the
    // last of these checks, may not share them with one that has a value.
    EXPECT_FALSE(overlap({"", {0, 8}, "", 1}, {"", {0, 8}, "", 2}));
    EXPECT_TRUE(overlap({"", {0, 8}, "", 2}, {"", {0, 8}, "", 2}));
    EXPECT_TRUE(overlap({"", {0, 8}}, {"", {0, 8}, "", 2}));

    // The fixed seed gives the same 200 layouts in each run. Lengths start at 0, so empty fields
    // occur too, and both ways to find overlaps must agree.
    std::mt19937 random(3);
    for (int round = 0; round < 200; ++round) {
        CanMessageLayout layout;
        for (int count = 0; count < 8; ++count) {
            layout.fields.push_back({"", {int(random() % 128), int(random() % 17), CanEndian(random() % 2)}});
            if (random() % 3) layout.fields.back().multiplexValue = random() % 3;
        }
        const std::vector<bool> overlapping = layout.findOverlapping();
        for (int field = 0; field < 8; ++field)
            ASSERT_EQ(overlapping[field], !layout.overlapsOf(field).empty());
    }
}

TEST_F(CanMessageViews, KeepSecretLayoutsToThemselves) {
    CanSetup can;
    can.addSignal("Open").multiplexing().set(CanMultiplexor::multiplexed(2));
    const CanSetupSignal secret = can.addSignal("Secret");
    can.edit([&] { secret.sourceItem()->insertValueT<uint8_t>(VID_PROTECTED_CAN_DBC_LENGTH, 8); });
    view->setMessage(can.port().messages().at(0).layout());
    settle();
    EXPECT_EQ(view->message().fields.at(0).multiplexValue, 2u);
    EXPECT_EQ(view->signalAt(middleOf(8)), 0);
}

TEST_F(CanMessageViews, TellWhichSignalIsUnderTheMouse) {
    view->setMessage(engineMessage());
    settle();
    std::vector<int> clicked;
    view->signalClicked.connect([&](int field) { clicked.push_back(field); });
    // Five clicks give four entries: bit 0 is in field 0, bit 19 in none, and at bit 29 Gear comes
    // before Throttle. Once Throttle is selected, it wins there.
    for (const int bit : {0, 19, 20, 29, 32}) click(*view, middleOf(bit));
    view->setSelectedSignal(1);
    click(*view, middleOf(29));
    click(*view, wxPoint(5, middleOf(8).y));
    EXPECT_EQ(clicked, (std::vector{0, 1, 3, 2, 1}));

    moveMouse(*view, middleOf(9));
    EXPECT_EQ(view->GetToolTipText(), L"Engine Speed\n\nAt the crank");
    view->clear();
    EXPECT_FALSE(view->GetToolTip() || view->selectedSignal());
}

TEST_F(CanMessageViews, ShadeUnusedBytesAndMarkOthers) {
    view->setMessage(engineMessage());
    settle();
    // Bit 40 is in byte 5, which is used but has no field; bit 48 begins byte 6, the first one
    // past the used bytes.
    const wxColour free = colourOf(40);
    EXPECT_EQ(colourOf(16), free);
    EXPECT_NE(colourOf(20), free);
    const wxColour unused = colourOf(48);
    EXPECT_NE(unused, free);
    // Byte 6 must keep its shade for unused bytes, and -1 and 99 lie outside the frame.
    view->setHighlightBytes({5, 6, -1, 99});
    settle();
    EXPECT_NE(colourOf(40), free);
    EXPECT_EQ(colourOf(48), unused);
}

TEST_F(CanMessageViews, PutNoNameOnANumber) {
    view->setMessage({.fields = {{"I", {0, 8}}}, .usedBytes = 8});
    for (const int linesInRow : {3, 2}) {
        // Divided among eight rows, this height gives a row one pixel less than linesInRow lines
        // of text.
        frame->SetClientSize(400, 8 * linesInRow * view->GetCharHeight() - 8);
        settle();
        const wxRect cell = view->bitRect(7);
        const wxRect rightHalf(cell.x + cell.width / 2, cell.y + 2, cell.width / 2 - 2, cell.height - 4);
        const bool showsNumber = picture(*view).GetSubImage(rightHalf).CountColours() > 1;
        EXPECT_EQ(showsNumber, linesInRow == 3);
    }
}

TEST_F(CanMessageViews, ScrollToTheEndOfALongFrame) {
    view->setMessage({.fields = {{"Last", {504, 8}}, {"First", {0, 8}}}, .isCanFd = true, .usedBytes = 64});
    settle();
    EXPECT_GE(view->bitRect(0).height, view->GetCharHeight() * 3 / 2);
    turnWheel(*view, -20);
    EXPECT_TRUE(view->GetClientRect().Contains(view->bitRect(511)));
    EXPECT_EQ(view->signalAt(middleOf(511)), 0);

    view->setSelectedSignal(1);
    EXPECT_EQ(view->bitRect(0).y, 0);
    view->setSelectedSignal(0);
    EXPECT_TRUE(view->GetClientRect().Contains(view->bitRect(511)));
    // Field 0 is selected already, so choosing it again must not scroll back to it.
    turnWheel(*view, 20);
    view->setSelectedSignal(0);
    EXPECT_EQ(view->bitRect(0).y, 0) << "the user has scrolled away";

    view->setMessage(engineMessage());
    EXPECT_EQ(view->bitRect(0).y, 0);
    for (const wxSize size : {wxSize(300, 1), wxSize(1, 300), wxSize(0, 0)}) {
        view->SetSize(size);
        view->Update();
        EXPECT_FALSE(view->signalAt({0, 0}));
    }
}

TEST_F(CanMessageViews, AreShownInBothThemes) {
    frame->SetClientSize(620, 300);
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        // The old view goes before the theme changes, and the new colours are registered before
        // the next view is made.
        view->Destroy();
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        view = new CanMessageView(frame);
        const std::string theme = mode == qwx::ThemeMode::Dark ? "dark" : "light";
        CanMessageLayout message = engineMessage();
        message.fields.pop_back();
        view->setMessage(message);
        view->setSelectedSignal(1);
        settle();
        keepPicture(*view, "can_message_" + theme);

        message.isCanFd = true;
        message.usedBytes = 64;
        message.fields.push_back({"Latitude", {100, 32, CanEndian::Big}});
        view->setMessage(message);
        view->setHighlightBytes({5}, {6});
        findIn<qwx::ZoomScrollBar2>(*view)->setZoom(1, 0);
        settle();
        keepPicture(*view, "can_fd_message_" + theme);
    }
}
