/*
 * Paints the bar from the places that the layout holds, without changing them. `paint` picks flat
 * or shaded drawing by `framed` and builds a short-lived drawing object, which reads size and
 * colours once for that pass. Both kinds share the icon and text code of the base class and differ
 * in backgrounds, shadows and text position. Whatever is drawn later covers what came before, so
 * the order of the steps in each `draw` decides what lies on top. The shadow bitmaps outlive a
 * pass, as the painter keeps them until the bar's height changes.
 */
#include "widgets/tabs/tab_bar_painter.h"

#include <algorithm>
#include <vector>

#include <agg_pixfmt_gray.h>
#include <agg_renderer_base.h> // agg_blur.h needs it
#include <wx/dc.h>
#include <wx/image.h>
#include <wx/window.h>

#include <agg_blur.h>

#include "widgets/graphics/colour_maths.h"
#include "widgets/graphics/theme.h"

namespace qwx {

namespace {

constexpr int paddingX = 4;
constexpr int paddingY = 2;
constexpr int tabIconGap = 4;
// Serves as the width of a shadow strip, the blur radius and the margin around the blurred bar, so
// these three change together.
constexpr int shadowWidth = 6;

wxColour darkened(const wxColour& colour) {
    return mixColours(colour, *wxBLACK, 0.2);
}

wxColour grey(unsigned char brightness) {
    return {brightness, brightness, brightness};
}

/// The colours of shaded tabs. Tabs are lighter at their upper edge and under the pointer.
struct ShadedColours {
    wxColour barTop;
    wxColour barBottom;
    wxColour tabBottom;
    wxColour tabTop;
    wxColour hoverBottom;
    wxColour hoverTop;
    wxColour current;

    static ShadedColours ofTheme() {
        // The values follow the order of the fields above, so reordering the fields would swap
        // colours without an error. In both themes, `hoverBottom` equals `tabTop`.
        if (isDarkTheme()) return {grey(40), grey(32), grey(58), grey(66), grey(66), grey(78), grey(96)};
        return {grey(187), grey(170), grey(204), grey(221), grey(221), grey(238), grey(255)};
    }
};

struct FlatColours {
    wxColour background;
    wxColour hover;
    wxColour current;
    wxColour currentText;

    explicit FlatColours(const wxWindow& bar)
        : background(bar.GetBackgroundColour()),
          current(systemColour(wxSYS_COLOUR_HIGHLIGHT)),
          currentText(systemColour(wxSYS_COLOUR_HIGHLIGHTTEXT)) {
        // Set here and not in the initializer list, as `current` is declared after `hover` and
        // would not be initialized yet.
        hover = mixColours(background, current, 0.5);
    }
};

/// The base for painting shaded or flat tabs.
class Drawing {
  public:
    Drawing(wxDC& dc, const wxWindow& bar, const TabBarLayout& layout, const TabItem* current)
        : dc(dc), bar(bar), layout(layout), current(current), size(bar.GetClientSize()) {
        dc.SetFont(bar.GetFont());
        // Without a pen, `fill` draws no outline around its rectangles.
        dc.SetPen(*wxTRANSPARENT_PEN);
    }

  protected:
    enum class TextPlace { Top, Bottom };

    void fill(const wxRect& area, const wxColour& colour) {
        dc.SetBrush(colour);
        dc.DrawRectangle(area);
    }

    // Draws icon and text within `bounds`, as an item may reach beyond the area that it belongs
    // to. With an item at x 100, 120 wide, and an icon 16 wide, the icon takes 20 with its gap: it
    // is drawn at 102, and the text gets 92 from 124 on. With the icon on the right, it is drawn
    // at 199 and the text starts at 104.
    void drawContent(const TabItem& item, const wxRect& bounds, const wxColour& colour, TextPlace place,
                     bool isIconOfOneColour = false) {
        const auto rect = layout.rectOf(item);
        auto content = wxRect(rect).Deflate(paddingX, paddingY);
        const wxDCClipper clip(dc, bounds);
        if (const auto icon =
                isIconOfOneColour ? item.info.icon.colourized(colour).getBitmap(&bar) : iconOf(item);
            icon.IsOk()) {
            const int room = static_cast<int>(icon.GetLogicalWidth()) + tabIconGap;
            const int x = item.info.iconOnRight ? rect.GetRight() - room : rect.x + 2;
            const int y = rect.y + (rect.height - static_cast<int>(icon.GetLogicalHeight())) / 2;
            // The room is taken even if the icon isn't shown, so the text doesn't move when
            // `showsIcon` changes.
            if (item.showsIcon) dc.DrawBitmap(icon, x, y);
            content.width -= room;
            if (!item.info.iconOnRight) content.x += room;
        }
        // A narrow item can leave a width below zero once the icon's room is taken off.
        if (content.width <= 0 || item.text.isEmpty()) return;
        const wxDCClipper textClip(dc, content);
        dc.SetTextForeground(item.info.enabled ? colour : systemColour(wxSYS_COLOUR_GRAYTEXT));
        const int bottom = content.GetBottom() - dc.GetTextExtent(item.text).y;
        dc.DrawText(item.text, content.x, place == TextPlace::Top ? content.y : bottom);
    }

    wxDC& dc;
    const wxWindow& bar;
    const TabBarLayout& layout;
    const TabItem* const current;
    const wxSize size;

  private:
    wxBitmap iconOf(const TabItem& item) const {
        const auto& icon = item.info.icon;
        return (item.info.enabled ? icon : icon.disabled()).getBitmap(&bar);
    }
};

class ShadedDrawing : private Drawing {
  public:
    ShadedDrawing(wxDC& dc, const wxWindow& bar, const TabBarLayout& layout, const TabItem* current,
                  const TabBarPainter::Shadow& shadow)
        : Drawing(dc, bar, layout, current), shadow(shadow) {}

    // Shadows of the group and left scroll buttons fall on the other tabs but are covered by the
    // current one. Those of the remaining buttons come after it, so they darken the current tab,
    // too. The buttons then cover tabs that reach under them.
    void draw() {
        dc.GradientFillLinear(size, colours.barTop, colours.barBottom, wxDOWN);
        drawOtherTabs();
        drawShadows({TabBarButton::Group, TabBarButton::ScrollLeft});
        drawCurrentTab();
        drawShadows(
            {TabBarButton::WindowList, TabBarButton::NewTab, TabBarButton::Close, TabBarButton::ScrollRight});
        for (const auto id : allTabBarButtons) {
            if (layout.isOn(id)) drawItem(layout.button(id), layout.button(id).pressed, size);
        }
        drawLowerEdge();
    }

  private:
    void drawOtherTabs() {
        const wxDCClipper clip(dc, layout.area());
        std::vector<const TabItem*> tabs;
        for (const auto& tab : layout.group().tabs) {
            if (tab.get() != current && layout.isInArea(*tab)) tabs.push_back(tab.get());
        }
        // All shadows come before the first tab, so that no tab casts its shadow onto a neighbour.
        for (const auto* tab : tabs) drawShadow(*tab);
        for (const auto* tab : tabs) drawItem(*tab, false, layout.area());
    }

    void drawCurrentTab() {
        if (!current || !layout.isInArea(*current)) return;
        const wxDCClipper clip(dc, layout.area());
        drawShadow(*current);
        drawItem(*current, true, layout.area());
    }

    void drawShadows(std::initializer_list<TabBarButton> ids) {
        for (const auto id : ids) {
            if (layout.isOn(id)) drawShadow(layout.button(id));
        }
    }

    void drawShadow(const TabItem& item) {
        const auto rect = layout.rectOf(item);
        // Each strip overlaps the tab by one column: for a tab at x 100, the left one covers 95 to
        // 100. The shadow thus also shows in the corners that `drawBody` leaves out.
        dc.DrawBitmap(shadow.left, rect.x - shadowWidth + 1, 0);
        dc.DrawBitmap(shadow.right, rect.GetRight(), 0);
    }

    void drawItem(const TabItem& item, bool isCurrent, const wxRect& bounds) {
        const double hover = item.hover.strength();
        // The current tab ignores the pointer and has the same colour at top and bottom, so its
        // gradient is plain.
        auto bottom = isCurrent ? colours.current : mixColours(colours.tabBottom, colours.hoverBottom, hover);
        auto top = isCurrent ? colours.current : mixColours(colours.tabTop, colours.hoverTop, hover);
        if (item.darker) {
            bottom = darkened(bottom);
            top = darkened(top);
        }
        drawBody(layout.rectOf(item), bottom, top, bounds);
        drawContent(item, bounds, readableColourOn(mixColours(bottom, top, 0.5)), TextPlace::Top);
    }

    /// Fills a tab, except for its two upper corners.
    void drawBody(const wxRect& rect, const wxColour& bottom, const wxColour& top, const wxRect& bounds) {
        const wxDCClipper clip(dc, bounds);
        const wxRect body(rect.x + 1, rect.y, rect.width - 2, rect.height);
        // The outer columns start one pixel lower than the body, which leaves the corners open.
        // `wxUP` puts the first colour at the bottom.
        const wxRect left(rect.x, rect.y + 1, 1, rect.height - 1);
        const wxRect right(rect.GetRight(), rect.y + 1, 1, rect.height - 1);
        for (const auto& part : {body, left, right}) dc.GradientFillLinear(part, bottom, top, wxUP);
    }

    /// Draws the line between tabs and page, with a gap at the current tab.
    void drawLowerEdge() {
        fill({0, size.y - 1, size.x, 1}, colours.current);
        const int start = layout.areaStart();
        // The gap is cut to the tab area. With an area from 30 to 300, a current tab at 10 with a
        // width of 80 gives a gap from 30 to 90. A tab scrolled out to 320 gives 320 for both
        // ends, and so no gap. Without a current tab, the first line spans the whole bar and the
        // second has no width.
        const int gapStart = current ? std::max(start, current->x.now()) : size.x;
        const int gapEnd = current ? std::min(std::max(current->x.now() + current->width.now(), gapStart),
                                              std::max(layout.areaEnd(), gapStart))
                                   : size.x;
        fill({0, size.y - 2, gapStart, 1}, colours.barBottom);
        fill({gapEnd, size.y - 2, size.x - gapEnd, 1}, colours.barBottom);
    }

    // Refers to the painter's own bitmaps, so the painter has to outlive the drawing.
    const TabBarPainter::Shadow& shadow;
    const ShadedColours colours = ShadedColours::ofTheme();
};

class FlatDrawing : private Drawing {
  public:
    FlatDrawing(wxDC& dc, const wxWindow& bar, const TabBarLayout& layout, const TabItem* current)
        : Drawing(dc, bar, layout, current), colours(bar) {}

    void draw() {
        fill(size, colours.background);
        for (const auto& tab : layout.group().tabs) {
            if (tab.get() != current && layout.isInArea(*tab)) drawItem(*tab, false, layout.area());
        }
        // Comes after the other tabs, so that the current tab stays on top while tabs overlap.
        if (current && layout.isInArea(*current)) drawItem(*current, true, layout.area());
        for (const auto id : allTabBarButtons) {
            if (layout.isOn(id)) drawItem(layout.button(id), layout.button(id).pressed, size);
        }
        fill({0, size.y - 1, size.x, 1}, colours.current);
    }

  private:
    void drawItem(const TabItem& item, bool isCurrent, const wxRect& bounds) {
        auto colour = isCurrent ? colours.current
                                : mixColours(colours.background, colours.hover, item.hover.strength());
        if (item.darker) colour = darkened(colour);
        // The system's text colour only suits the plain highlight. Once that is darkened, the text
        // colour is derived from the result.
        const auto text = isCurrent && !item.darker ? colours.currentText : readableColourOn(colour);
        if (!item.info.enabled) colour = mixColours(colours.background, colour, 0.5);
        {
            // The block ends this clipping before `drawContent` sets its own.
            const wxDCClipper clip(dc, bounds);
            fill(layout.rectOf(item), colour);
        }
        // On the highlight, the icon gets the text's colour, as its own could be hard to see.
        drawContent(item, bounds, text, TextPlace::Bottom, isCurrent && item.info.enabled);
    }

    const FlatColours colours;
};

/// Returns the opacity of a blurred black bar, with a byte for each pixel.
std::vector<agg::int8u> blurredBar(int width, int height, int barTop, int barBottom) {
    // Starts with zeros, which means fully transparent. Rows follow each other without padding, so
    // `shadowFor` can copy the bytes straight into an image's alpha channel.
    std::vector<agg::int8u> opacity(static_cast<std::size_t>(width) * height);
    agg::rendering_buffer buffer(opacity.data(), width, height, width);
    agg::pixfmt_gray8 pixels(buffer);
    for (int y = std::max(0, barTop); y < std::min(height, barBottom); ++y) {
        // Fills columns 6 to 11 of 18. The blur then reaches into the six empty columns on either
        // side, which become the two strips.
        pixels.copy_hline(shadowWidth, y, shadowWidth, agg::gray8(255));
    }
    agg::stack_blur_gray8(pixels, shadowWidth, shadowWidth);
    return opacity;
}

} // namespace

// Makes the strips anew only if the bar's height has changed. For a bar of 30 and tabs of 26, the
// image is 18 by 42 and its black rows start at 10. The strips are cut from row 6 on, so the
// shadow's bar starts 4 pixels below the upper edge.
const TabBarPainter::Shadow& TabBarPainter::shadowFor(int barHeight, int tabHeight) {
    if (shadowHeight == barHeight) return shadow;
    shadowHeight = barHeight;
    const int width = 3 * shadowWidth;
    const int height = barHeight + 2 * shadowWidth;
    const auto opacity =
        blurredBar(width, height, barHeight - tabHeight + shadowWidth, tabHeight + 2 * shadowWidth);
    // A new image is black, so only the alpha values shape the shadow.
    wxImage image(width, height);
    image.InitAlpha();
    std::ranges::copy(opacity, image.GetAlpha());
    const auto strip = [&](int x) {
        return wxBitmap(image.GetSubImage({x, shadowWidth, shadowWidth, barHeight}), 32);
    };
    shadow = {strip(0), strip(2 * shadowWidth)};
    return shadow;
}

void TabBarPainter::paint(wxDC& dc, const wxWindow& bar, const TabBarLayout& layout, const TabItem* current) {
    if (layout.framed) {
        FlatDrawing(dc, bar, layout, current).draw();
        return;
    }
    // The close button's height stands for that of the tabs. If it is 0, nothing is painted, not
    // even the background.
    const int tabHeight = layout.rectOf(layout.button(TabBarButton::Close)).height;
    const int barHeight = bar.GetClientSize().y;
    if (tabHeight > 0) ShadedDrawing(dc, bar, layout, current, shadowFor(barHeight, tabHeight)).draw();
}

} // namespace qwx
