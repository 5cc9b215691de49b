/*
 * Attaches a Canvas to a real window and checks which of its two drawing callbacks run after a
 * change. The callbacks count their calls and paint plain colours, so a test can compare both the
 * counters and the pixels that reach the window. After each change settle() has to run before
 * anything is read, because painting follows later through the event loop.
 */
#include "widgets/graphics/canvas.h"

#include <wx/dcmemory.h>

#include "support/window_test.h"

using qwx::Canvas;

namespace {

constexpr int red = 0xFF0000;
constexpr int blue = 0x0000FF;

void fillRect(wxBitmap& bitmap, const wxColour& colour, const wxRect& area) {
    wxMemoryDC dc(bitmap);
    dc.SetPen(*wxTRANSPARENT_PEN);
    dc.SetBrush(colour);
    dc.DrawRectangle(area);
}

class CanvasTest : public WindowTest {
  protected:
    // Packs the channels as 0xRRGGBB, the layout of the constants red and blue. Each call takes a
    // new picture of the window.
    int pixel(const wxWindow& window, int x, int y) {
        const wxImage image = picture(window);
        return image.GetRed(x, y) << 16 | image.GetGreen(x, y) << 8 | image.GetBlue(x, y);
    }

    wxWindow* const window = new wxWindow(frame, wxID_ANY);
    int basePaints = 0;
    int overlayPaints = 0;
};

} // namespace

TEST_F(CanvasTest, DrawsAgainOnlyWhatHasChanged) {
    wxRect mark(10, 10, 5, 5);
    Canvas canvas;
    canvas.attach(
        window,
        [&](wxBitmap& bitmap) {
            ++basePaints;
            fillRect(bitmap, *wxRED, wxRect(bitmap.GetSize()));
        },
        [&](wxBitmap& bitmap) {
            ++overlayPaints;
            fillRect(bitmap, *wxBLUE, mark);
        });
    settle();
    EXPECT_EQ(pixel(*window, 12, 12), blue);
    EXPECT_EQ(pixel(*window, 52, 52), red);
    // The number of first paints is not fixed, so later checks compare with this count instead of
    // a constant.
    const int basePaintsBefore = basePaints;

    mark.Offset(40, 40);
    // The area spans 10 to 54 on both axes and so covers the old place of the mark (10 to 14) and
    // the new one (50 to 54). The callback holds mark by reference and draws it at its new place.
    canvas.invalidateOverlay(wxRect(10, 10, 45, 45));
    settle();
    EXPECT_EQ(pixel(*window, 12, 12), red) << "the old overlay is gone";
    EXPECT_EQ(pixel(*window, 52, 52), blue);
    EXPECT_EQ(basePaints, basePaintsBefore);

    const int overlayPaintsBefore = overlayPaints;
    window->Refresh();
    settle();
    EXPECT_EQ(overlayPaints, overlayPaintsBefore) << "an uncovered window shows the pictures it has";

    canvas.invalidate();
    settle();
    EXPECT_EQ(basePaints, basePaintsBefore + 1);
    EXPECT_EQ(pixel(*window, 52, 52), blue);
}

TEST_F(CanvasTest, FollowsTheSizeOfItsWindow) {
    wxSize drawn;
    Canvas canvas;
    canvas.attach(window, [&](wxBitmap& bitmap) {
        drawn = bitmap.GetLogicalSize();
        fillRect(bitmap, *wxRED, wxRect(drawn));
    });
    frame->SetClientSize(300, 200);
    settle();
    EXPECT_EQ(drawn, window->GetClientSize());
    EXPECT_EQ(pixel(*window, drawn.x - 1, drawn.y - 1), red);
}

TEST_F(CanvasTest, EndsBeforeItsWindow) {
    {
        // The inner block destroys the canvas while the window lives on.
        Canvas canvas;
        canvas.attach(window, [&](wxBitmap&) { ++basePaints; });
        settle();
    }
    const int before = basePaints;
    // Without this check the last comparison would also pass for a canvas that never painted.
    EXPECT_GT(before, 0);
    window->Refresh();
    settle();
    EXPECT_EQ(basePaints, before);
}
