/*
 * Holds a parsed picture with its source text and draws it into bitmaps. SvgParser fills the paths
 * of a State; render later maps the view box onto the target area and hands the matrix to the
 * renderer. The picture is replaced only as a whole, through the pointer to its State.
 */
#include "widgets/graphics/svg_document.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "widgets/graphics/agg_surface.h"
#include "widgets/graphics/svg_parser.h"

namespace qwx {

struct SvgDocument::State {
    wxRect2DDouble viewBox{0, 0, 0, 0};
    agg::svg::path_renderer paths;
    std::string source;
};

SvgDocument::SvgDocument() : state(std::make_unique<State>()) {}
SvgDocument::SvgDocument(SvgDocument&& other) noexcept = default;
SvgDocument& SvgDocument::operator=(SvgDocument&& other) noexcept = default;
SvgDocument::~SvgDocument() = default;

void SvgDocument::clear() {
    state = std::make_unique<State>();
}

void SvgDocument::parse(const std::string& text) {
    // Reading into a separate State means that an exception leaves the old picture and its source
    // untouched.
    auto read = std::make_unique<State>();
    try {
        SvgParser parser(read->paths);
        parser.parse(text);
        read->viewBox = parser.viewBox();
    } catch (const agg::svg::exception& error) {
        throw quor::Exception(error.msg());
    }
    read->source = text;
    state = std::move(read);
}

wxRect2DDouble SvgDocument::viewBox() const {
    const wxRect2DDouble& told = state->viewBox;
    return told.m_width != 0 && told.m_height != 0 ? told : state->paths.bounding_rect();
}

const std::string& SvgDocument::source() const {
    return state->source;
}

void SvgDocument::render(wxBitmap& target, const wxRect2DDouble& area, double opacity) const {
    AggSurface surface;
    if (target.HasAlpha()) {
        wxAlphaPixelData pixels(target);
        if (surface.attach(pixels)) render(surface, area, opacity);
    } else {
        wxNativePixelData pixels(target);
        if (surface.attach(pixels)) render(surface, area, opacity);
    }
}

void SvgDocument::render(AggSurface& target, const wxRect2DDouble& area, double opacity) const {
    const wxRect2DDouble view = viewBox();
    // Written as a negation so that NaN is refused too, not just empty or negative sizes.
    if (!(view.m_width > 0 && view.m_height > 0)) return;
    // A view of 100 x 50 in an area of 200 x 200 gets min(2, 4) = 2 and covers 200 x 100.
    const double scale = std::min(area.m_width / view.m_width, area.m_height / view.m_height);
    const wxPoint2DDouble from = view.GetCentre();
    const wxPoint2DDouble to = area.GetCentre();
    // The view's centre moves to the origin first, so that scaling leaves it there, and then to
    // the area's centre.
    state->paths.render(target,
                        agg::trans_affine_translation(-from.m_x, -from.m_y) *
                            agg::trans_affine_scaling(scale) * agg::trans_affine_translation(to.m_x, to.m_y),
                        opacity);
}

} // namespace qwx
