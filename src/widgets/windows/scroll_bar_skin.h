#pragma once

#include <string>

#include <wx/colour.h>
#include <wx/gdicmn.h>

class wxDC;
class wxWindow;

namespace qwx {

class Icon;

/// The colours of all scroll bars in a theme.
struct ScrollBarColours {
    wxColour track;
    wxColour thumb;
    wxColour hotThumb; ///< the pointer is over it
    wxColour draggedThumb;
    wxColour arrow;
    wxColour hotArrow;
};

/// Those of the theme as it is now.
ScrollBarColours scrollBarColours();
/// The same for the desktop's own scroll bars, as a style sheet for `gtk::setStyleSheet`.
std::string scrollBarStyleSheet();

/// Where the parts of a drawn scroll bar lie, and how they look: an arrow at each end, and the track with the
/// thumb between them.
struct ScrollBarSkin {
    wxRect area;
    int orientation = wxVERTICAL;
    int position = 0;
    int minimum = 0;
    int maximum = 0;    ///< the last unit that can be seen
    int page = 100;     ///< how many units are seen at once
    int dragPixel = -1; ///< where the user holds the thumb on the track; -1 while nobody does

    /// There is nothing to scroll, and nothing is painted.
    bool hasNoThumb() const { return maximum == minimum || maximum < page; }

    wxRect startArrowRect() const;
    wxRect endArrowRect() const;
    wxRect trackRect() const;
    wxRect thumbRect() const;
    /// What is left of the track before and after the thumb.
    wxRect pageBeforeRect() const;
    wxRect pageAfterRect() const;

    /// The last position, which shows the end of what is scrolled.
    int lastPosition() const { return maximum - page + 1; }
    /// Where on the track the thumb begins.
    int positionToPixel(int position) const;
    int pixelToPosition(int pixel) const;

    /// The context's coordinates are those of the window.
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
