/*
 * Works out where the parts of a scroll bar lie, and paints them in the colours of the theme. The
 * geometry has one dimension: `track` and `thumb` give spans along the bar, and `part` turns a
 * span into a rectangle for either direction. Painting uses the same spans as the functions that
 * return rectangles, so the two agree. Native scroll bars get their colours from the same table
 * through a style sheet.
 */
#include "widgets/windows/scroll_bar_skin.h"

#include <algorithm>
#include <cstdint>
#include <map>

#include <wx/dc.h>
#include <wx/utils.h>
#include <wx/window.h>

#include "framework/base/colour.h"
#include "framework/base/string.h"
#include "widgets/graphics/display_scale.h"
#include "widgets/graphics/icon.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/theme.h"

namespace qwx {

namespace {

// The small `m` makes the later pairs relative: this path runs from 3,11 over 8,6 to 13,11. As y
// grows downwards, the triangle points up.
constexpr char upArrow[] = "m 3,11 5,-5 5,5 z";
constexpr char downArrow[] = "m 3,5 5,5 5,-5 z";
constexpr char leftArrow[] = "m 11,3 -5,5 5,5 z";
constexpr char rightArrow[] = "m 5,3 5,5 -5,5 z";

const Icon& arrowIcon(const char* shape, const wxColour& colour) {
    // Never destroyed, so that it outlives the toolkit.
    static auto& icons = *new std::map<std::pair<std::string, uint32_t>, Icon>;
    // The key holds the text of the shape, not its address. A new pair of shape and colour gets an
    // empty icon here, which the next line fills once.
    auto& icon = icons[{shape, colour.GetRGBA()}];
    if (icon.isEmpty()) icon = svgIcon(shape, colour);
    return icon;
}

/// Multiplies and divides with 64 bits, so that long ranges don't overflow.
int scaled(int value, int factor, int divisor) {
    // Multiplies first, and cuts the quotient towards zero: 7 * 5 / 3 gives 11. The divisor must
    // not be 0.
    return static_cast<int>(int64_t(value) * factor / divisor);
}

} // namespace

ScrollBarColours scrollBarColours() {
    if (isDarkTheme()) {
        return {.track = {62, 62, 66},
                .thumb = {104, 104, 104},
                .hotThumb = {158, 158, 158},
                .draggedThumb = {239, 235, 239},
                .arrow = {158, 158, 158},
                .hotArrow = {28, 151, 234}};
    }
    return {.track = {232, 232, 232},
            .thumb = {210, 210, 210},
            .hotThumb = {134, 134, 134},
            .draggedThumb = {134, 134, 134},
            .arrow = {134, 134, 134},
            .hotArrow = {134, 134, 134}};
}

std::string scrollBarStyleSheet() {
    const auto colours = scrollBarColours();
    const auto text = [](const wxColour& colour) { return quor::colourToString(toColourRgba(colour)); };
    return quor::String(
               "scrollbar, scrollbar trough, scrolledwindow > junction {"
               " background-color: %0; border: none; }\n"
               "scrollbar slider { background-color: %1; }\n"
               "scrollbar slider:hover { background-color: %2; }\n"
               "scrollbar slider:active { background-color: %3; }\n"
               "overshoot { background: none; }\n") // the glow would stay on editors that can't scroll
        .arg(text(colours.track))
        .arg(text(colours.thumb))
        .arg(text(colours.hotThumb))
        .arg(text(colours.draggedThumb))
        .text()
        .toUtf8();
}

int ScrollBarSkin::pageLength() const {
    // A page of 20 among 100 units takes 40 pixels of a track of 200.
    return scaled(page, track().length, unitCount());
}

ScrollBarSkin::Span ScrollBarSkin::track() const {
    // With a length of 100 and a thickness of 16, the track starts at 16 and is 68 long. With a
    // length of 40, only 8 pixels would be left between the arrows, so the track becomes 17 long
    // and starts at 11.
    const int between = length() - 2 * thickness();
    if (between >= thickness()) return {thickness(), between};
    const int side = std::min(length(), thickness()) + 1; // the arrows lack room
    return {(length() - side) / 2, side};
}

ScrollBarSkin::Span ScrollBarSkin::thumb() const {
    const auto whole = track();
    // A small page in a long range would otherwise shrink the thumb to nothing.
    const int thumbLength = std::max(pageLength(), thickness() / 2);
    const int steps = unitCount() - page;
    int offset = 0;
    // During a drag, the thumb stays at the dragged pixel instead of jumping to that of the
    // nearest position.
    if (dragPixel >= 0) {
        offset = dragPixel;
    } else if (steps >= 1) {
        // Subtracts the thumb's real length, so that the last position brings its end to the
        // track's end. With 100 units from 0, a page of 20, a track of 200 and a thumb of 40,
        // position 80 gives offset 160.
        offset = scaled(position - minimum, whole.length - thumbLength, steps);
    }
    return {whole.start + offset, thumbLength};
}

wxRect ScrollBarSkin::part(Span span) const {
    if (isVertical()) return {area.x, area.y + span.start, area.width, span.length};
    return {area.x + span.start, area.y, span.length, area.height};
}

wxRect ScrollBarSkin::startArrowRect() const {
    return part({0, thickness()});
}
wxRect ScrollBarSkin::endArrowRect() const {
    return part({length() - thickness(), thickness()});
}
wxRect ScrollBarSkin::trackRect() const {
    return part(track());
}
wxRect ScrollBarSkin::thumbRect() const {
    return part(thumb());
}
wxRect ScrollBarSkin::pageBeforeRect() const {
    const int start = track().start;
    return part({start, thumb().start - start});
}
wxRect ScrollBarSkin::pageAfterRect() const {
    const auto whole = track();
    const int start = thumb().start + thumb().length;
    return part({start, whole.start + whole.length - start});
}

int ScrollBarSkin::positionToPixel(int asked) const {
    const int steps = unitCount() - page;
    // Counts from the track's start, not the bar's. With a page of 20 among 100 units from 0 and a
    // track of 200, position 40 gives 40 * 160 / 80 = 80.
    return steps < 1 ? 0 : scaled(asked - minimum, track().length - pageLength(), steps);
}

int ScrollBarSkin::pixelToPosition(int pixel) const {
    const int way = track().length - pageLength();
    // Reverses `positionToPixel`, but both cut fractions: if 80 steps share 10 pixels, position 7
    // gives pixel 0, which comes back as 0.
    return way <= 0 ? 0 : minimum + scaled(pixel, unitCount() - page, way);
}

/// Returns the part of an arrow's glyph outside of the track. In a short scroll bar, the two may overlap.
ScrollBarSkin::Span ScrollBarSkin::outsideTrack(Span glyph) const {
    const auto whole = track();
    const int trackEnd = whole.start + whole.length;
    const int end = glyph.start + glyph.length;
    // For a track from 11 to 28, a glyph from 4 to 12 keeps the 7 pixels before 11. A glyph wholly
    // inside the track ends up with length 0.
    if (glyph.start < whole.start) return {glyph.start, std::min(end, whole.start) - glyph.start};
    const int start = std::max(glyph.start, trackEnd);
    return {start, std::max(end - start, 0)};
}

void ScrollBarSkin::paintArrow(wxDC& dc, const Icon& icon, int start) const {
    const wxWindow* window = dc.GetWindow();
    // Scroll bars don't grow with the size of texts.
    const wxBitmap glyph = icon.bitmapAtPercent(dpiScalePercent(window));
    const auto size = wxSize(glyph.GetLogicalSize());
    const int glyphLength = isVertical() ? size.y : size.x;
    const wxRect visible = part(outsideTrack({start + (thickness() - glyphLength) / 2, glyphLength}));
    if (visible.IsEmpty()) return;
    // The bitmap keeps its full size, centred on the visible part, so the clipper has to cut off
    // what reaches beyond that.
    const wxDCClipper clipper(dc, visible);
    dc.DrawBitmap(glyph, wxRect(size).CentreIn(visible).GetPosition(), true);
}

void ScrollBarSkin::paint(const wxWindow& window, wxDC& dc) const {
    if (hasNoThumb()) return;
    const auto colours = scrollBarColours();
    // Read at each paint, as no hover state is kept: a moved pointer shows only after a repaint.
    const wxPoint pointer = window.ScreenToClient(wxGetMousePosition());
    const auto fill = [&dc](const wxRect& rect, const wxColour& colour) {
        dc.SetBrush(colour);
        dc.DrawRectangle(rect);
    };
    dc.SetPen(*wxTRANSPARENT_PEN);
    // Fills the whole area first, as the arrows and the thumb are drawn over it.
    fill(area, colours.track);
    const auto arrow = [&](const wxRect& square, const char* shape) {
        return arrowIcon(shape, square.Contains(pointer) ? colours.hotArrow : colours.arrow);
    };
    if (length() >= thickness()) {
        paintArrow(dc, arrow(startArrowRect(), isVertical() ? upArrow : leftArrow), 0);
        paintArrow(dc, arrow(endArrowRect(), isVertical() ? downArrow : rightArrow), length() - thickness());
    }
    wxRect bar = thumbRect();
    // Narrows the thumb only across the bar, so that its length still shows the page. A thickness
    // of 16 gives a margin of 3 on both sides, which leaves 10.
    const int margin = thickness() / 5;
    bar.Deflate(isVertical() ? margin : 0, isVertical() ? 0 : margin);
    const auto& hoverColour = bar.Contains(pointer) ? colours.hotThumb : colours.thumb;
    // A drag goes before hovering, as the pointer may leave the thumb meanwhile.
    fill(bar, dragPixel >= 0 ? colours.draggedThumb : hoverColour);
}

} // namespace qwx
