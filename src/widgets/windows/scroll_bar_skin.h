#pragma once

#include <string>

#include <wx/colour.h>
#include <wx/gdicmn.h>

class wxDC;
class wxWindow;

namespace qwx {

class Icon;

struct ScrollBarColours {
    wxColour track;
    wxColour thumb;
    wxColour hotThumb; ///< while the pointer is over it
    wxColour draggedThumb;
    wxColour arrow;
    wxColour hotArrow;
};

/// Returns the scroll bars' colours in the present theme.
ScrollBarColours scrollBarColours();
/// Returns a style sheet for `gtk::setStyleSheet` that gives the desktop's own scroll bars these colours.
std::string scrollBarStyleSheet();

/// Computes the places of a scroll bar's arrows, track and thumb, and draws them.
struct ScrollBarSkin {
    wxRect area;
    int orientation = wxVERTICAL;
    int position = 0;
    int minimum = 0;
    int maximum = 0;    ///< the last unit of the content
    int page = 100;     ///< the number of visible units
    int dragPixel = -1; ///< the thumb's place on the track while it is dragged, or -1

    /// True if there is nothing to scroll. Then nothing is painted.
    bool hasNoThumb() const { return maximum == minimum || maximum < page; }

    wxRect startArrowRect() const;
    wxRect endArrowRect() const;
    wxRect trackRect() const;
    wxRect thumbRect() const;
    /// The parts of the track before and after the thumb.
    wxRect pageBeforeRect() const;
    wxRect pageAfterRect() const;

    /// The position at which the end of the content is visible.
    int lastPosition() const { return maximum - page + 1; }
    /// Returns where the thumb begins on the track.
    int positionToPixel(int position) const;
    int pixelToPosition(int pixel) const;

    /// Paints the scroll bar. The context must have the window's coordinates.
    void paint(const wxWindow& window, wxDC& dc) const;

    bool isVertical() const { return orientation == wxVERTICAL; }
    int along(wxPoint point) const { return isVertical() ? point.y : point.x; }

  private:
    struct Span {
        int start;
        int length;
    };

    int thickness() const { return isVertical() ? area.width : area.height; }
    int length() const { return isVertical() ? area.height : area.width; }
    int unitCount() const { return maximum > minimum ? maximum - minimum + 1 : 1; }
    int pageLength() const;
    Span track() const;
    Span thumb() const;
    wxRect part(Span span) const;
    Span outsideTrack(Span glyph) const;
    void paintArrow(wxDC& dc, const Icon& icon, int start) const;
};

} // namespace qwx
