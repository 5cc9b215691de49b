/*
 * Draws a small picture of a track for its icon, with north at the top. A TrackOutline supplies
 * the shape in metres, and TrackPainter scales it to pixels and draws the course first, then the
 * lines over it. If the outline has no bounds, a text takes the place of the picture. Results are
 * cached by scale and theme colours.
 */
#include "features/tracks/track_outline_icon_source.h"

#include <algorithm>

#include <wx/dcmemory.h>

#include "framework/base/translate.h"
#include "widgets/graphics/agg_surface.h"

namespace {

quor::ColourRgba themed(wxSystemColour colour) {
    return qwx::toColourRgba(qwx::systemColour(colour));
}

/// Returns the colour of a line, which is visible on light and on dark backgrounds.
quor::ColourRgba colourOf(TrackLine::Kind kind) {
    switch (kind) {
        case TrackLine::Kind::StartFinish:
            return {255, 127, 0};
        case TrackLine::Kind::Start:
            return {0, 176, 0};
        case TrackLine::Kind::Finish:
            return {255, 0, 0};
        case TrackLine::Kind::Split:
            break;
    }
    return {48, 128, 255};
}

class TrackPainter {
  public:
    TrackPainter(qwx::AggSurface& surface, const TrackOutline::Bounds& bounds)
        : surface(surface),
          bounds(bounds),
          unit(std::max(surface.width() / 32.0, 1.0)),
          margin(2.5 * unit), // lines reach beyond the course
          scale((surface.width() - 2 * margin) / bounds.extent()) {}

    void drawCourse(const std::vector<PlanePoint>& course) {
        agg::path_storage path;
        for (const PlanePoint& point : course) {
            const agg::point_d place = toPixels(point);
            path.total_vertices() ? path.line_to(place.x, place.y) : path.move_to(place.x, place.y);
        }
        stroke(path, unit, themed(wxSYS_COLOUR_BTNTEXT));
    }

    /// Draws a line with a fixed length, as its real length would be far too short to be visible.
    void drawLine(const TrackOutline::Line& line) {
        const agg::point_d middle = toPixels(line.middle);
        // Turns a place relative to the crossing cars into pixels. For cars heading north,
        // place(3, 2) is 3 units above and 2 units to the left of the middle.
        const auto place = [&](double ahead, double left) {
            const auto [east, north] = line.direction;
            return agg::point_d(middle.x + unit * (east * ahead - north * left),
                                middle.y - unit * (north * ahead + east * left));
        };
        const auto add = [](agg::path_storage& path, std::initializer_list<agg::point_d> points) {
            path.move_to(points.begin()->x, points.begin()->y);
            for (const agg::point_d& point : points) path.line_to(point.x, point.y);
        };
        const quor::ColourRgba colour = colourOf(line.kind);
        // A bar across the course turns at its left end into an arrow that shows the direction of
        // travel. The bars are stroked and the head is filled, so they need separate paths.
        agg::path_storage bars, head;
        add(bars, {place(0, -2), place(0, 2), place(3, 2)});
        stroke(bars, unit / 2, colour);
        add(head, {place(3, 2.5), place(4.5, 2), place(3, 1.5)});
        surface.fillShape(head, colour);
    }

  private:
    agg::point_d toPixels(const PlanePoint& point) const {
        // Pixel rows count downwards, so y is measured from the northern edge.
        return {margin + scale * (point.east - bounds.southWest.east),
                margin + scale * (bounds.northEast.north - point.north)};
    }
    void stroke(agg::path_storage& path, double width, quor::ColourRgba colour) {
        agg::conv_stroke<agg::path_storage> line(path);
        line.width(width);
        line.line_join(agg::round_join);
        surface.fillShape(line, colour);
    }

    qwx::AggSurface& surface;
    const TrackOutline::Bounds bounds;
    // Members are initialised in this order, and each of these needs the one before.
    const double unit, margin, scale;
};

void drawTrack(wxBitmap& bitmap, const TrackOutline& outline) {
    wxAlphaPixelData pixels(bitmap);
    qwx::AggSurface surface;
    if (!surface.attach(pixels)) return;
    const auto bounds = outline.bounds();
    // A course gets a transparent background. Without one, the window colour is the ground for the
    // text of drawMissing.
    surface.clear(bounds ? quor::ColourRgba(0, 0, 0, 0) : themed(wxSYS_COLOUR_WINDOW));
    if (!bounds) return;
    TrackPainter painter(surface, *bounds);
    painter.drawCourse(outline.course());
    for (const TrackOutline::Line& line : outline.lines()) painter.drawLine(line);
}

/// Writes "No Preview", unless that would be too small to read.
void drawMissing(wxBitmap& bitmap) {
    const quor::String text = quor::translate("No\nPreview");
    const wxRect room = wxRect(bitmap.GetSize()).Deflate(bitmap.GetWidth() / 32);
    wxMemoryDC dc(bitmap);
    dc.SetTextForeground(qwx::systemColour(wxSYS_COLOUR_BTNTEXT));
    // Tries sizes from large to small and draws with the first whose width fits. A picture 64
    // pixels wide has room for 60, and font heights from 18 down to 6 pixels. If none fits, it
    // stays blank.
    for (int points = 14; points >= 5; --points) {
        const int height = points * bitmap.GetWidth() / 48; // a point has 4/3 pixels at 100 percent
        dc.SetFont(wxFontInfo(wxSize(0, height)).Family(wxFONTFAMILY_SWISS).Bold());
        if (dc.GetMultiLineTextExtent(text).x >= room.width) continue;
        dc.DrawLabel(text, room, wxALIGN_CENTRE);
        return;
    }
}

} // namespace

wxBitmap TrackOutlineIconSource::bitmap(int percent) const {
    // The colours are part of the key because the picture is drawn with them, so a change of theme
    // needs a new one.
    return last.get({percent, themed(wxSYS_COLOUR_BTNTEXT), themed(wxSYS_COLOUR_WINDOW)}, [&] {
        const int pixels = side * percent / 100;
        wxBitmap picture = scaledInside({pixels, pixels});
        // Keeps the logical size the same at every scale: at 150 percent the factor is 1.5. The
        // check is needed because scaledInside returns an invalid bitmap if there is no room.
        if (picture.IsOk()) picture.SetScaleFactor(percent / 100.0);
        return picture;
    });
}

wxBitmap TrackOutlineIconSource::scaledInside(wxSize pixels) const {
    const int shorter = std::min(pixels.x, pixels.y);
    if (shorter <= 0) return {};
    // Square, with the shorter side: 100 x 60 gives 60 x 60. The depth of 32 bits provides the
    // alpha channel for wxAlphaPixelData.
    wxBitmap picture(shorter, shorter, 32);
    const TrackOutline outline(*track);
    drawTrack(picture, outline);
    // The direct pixel access has ended with drawTrack, as it must before a wxMemoryDC selects the
    // bitmap.
    if (!outline.bounds()) drawMissing(picture);
    return picture;
}

bool TrackOutlineIconSource::hasSameContent(const qwx::IconSource& other) const {
    // The cast isn't checked, so `other` must be a TrackOutlineIconSource. Comparing pointers is
    // enough, as tracks don't change after they are made.
    return track == static_cast<const TrackOutlineIconSource&>(other).track;
}
