/*
 * Measures and draws texts line by line with an engine that other metrics use too. The engine
 * works with one selected face at a time, so each use of it here begins by selecting this font's
 * face again. Measuring and drawing both split texts with linesOf and advance by lineHeight, so
 * that their results agree. Only the extent of the last text is remembered, which can't become
 * outdated because the font and face never change.
 */
#include "graphics/fonts/font_metrics.h"

#include <algorithm>
#include <cmath>

#include "widgets/graphics/agg_surface.h"

FontMetrics::FontMetrics(GaugeFont font, std::shared_ptr<GaugeFontEngine> sharedEngine,
                         const FaceSelection& face)
    : measured(std::move(font)), engine(std::move(sharedEngine)), face(face) {
    engine->selectFace(face);
    // Copied at once, since other metrics may select another face afterwards.
    heights = engine->measures();
}

std::vector<std::wstring> FontMetrics::linesOf(const quor::String& text) const {
    // Starts with one line, so an empty text is still one line high, and a line feed at the end
    // adds an empty line.
    std::vector<std::wstring> lines(1);
    for (const wchar_t character : text.view()) {
        if (character == L'\0') break;
        // The display's font tables have no characters before the blank.
        const bool isSkipped = isVector() ? character == L'\r' : character < L' ';
        // The line feed has to be tested first: it comes before the blank, so bitmap fonts would
        // skip it. They do drop tabs, which vector fonts keep.
        if (character == L'\n')
            lines.emplace_back();
        else if (!isSkipped)
            lines.back() += character;
    }
    return lines;
}

int FontMetrics::widthOf(std::wstring_view line) const {
    engine->selectFace(face);
    return static_cast<int>(engine->textWidth(line));
}

wxSize FontMetrics::textExtent(const quor::String& text) const {
    if (lastExtent && lastExtent->first == text) return lastExtent->second;
    wxSize extent(0, 0);
    for (const std::wstring& line : linesOf(text)) {
        extent.x = std::max(extent.x, widthOf(line));
        extent.y += lineHeight();
    }
    lastExtent.emplace(text, extent);
    return extent;
}

int FontMetrics::charWidth(char32_t character) const {
    // Going through linesOf gives skipped characters no width. For a line feed, the first of the
    // two empty lines is measured.
    return widthOf(linesOf(std::wstring(1, static_cast<wchar_t>(character))).front());
}

int FontMetrics::lineHeight() const {
    // A crop of 0 or less counts as none.
    return measured.isValid() && measured.cropY > 0 ? measured.cropY : heights.lineHeight;
}

const Glyph* FontMetrics::glyph(char32_t character) const {
    engine->selectFace(face);
    return engine->glyph(character);
}

wxRect FontMetrics::drawText(qwx::AggSurface& target, const quor::String& text, wxPoint position,
                             quor::ColourRgba colour, const VectorTextOptions& options) const {
    if (!engine->selectFace(face)) return {};
    const agg::trans_affine transform = options.transform ? *options.transform : agg::trans_affine();
    // The flag is always true for bitmap fonts, so the options for anti-aliasing only matter for
    // vector fonts.
    const bool isAntialiased = !isVector() || measured.isAntialiased(options.isAntialiasedByDefault);
    wxRect covered;
    int lineTop = 0;
    for (const std::wstring& line : linesOf(text)) {
        // The way down to the line is transformed too, so that the lines of a turned text stay
        // side by side. A quarter turn can take (0, 20) to (-20, 0).
        wxRealPoint shift(0, lineTop);
        transform.transform(&shift.x, &shift.y);
        const wxPoint start = position + wxPoint(int(std::lround(shift.x)), int(std::lround(shift.y)));
        engine->setTransform(transform); // measuring an underline resets the transform
        covered.Union(engine->drawText(target, line, start, colour, isAntialiased));
        if (!isVector() && measured.has(GaugeFont::Underline))
            covered.Union(drawUnderline(target, widthOf(line), start, colour, transform));
        lineTop += lineHeight();
    }
    return covered;
}

wxRect FontMetrics::drawUnderline(qwx::AggSurface& target, int width, wxPoint position,
                                  quor::ColourRgba colour, const agg::trans_affine& transform) const {
    // An empty line gets no bar, and the empty box leaves the covered area as it is.
    if (width == 0) return {};
    colour.alpha = 255;
    const auto corner = [&](double x, double y) {
        // The transform works around the baseline, but y counts from the top of the line. So the
        // baseline is subtracted before and added afterwards: with a baseline of 16 and a scale of
        // 2, 18 becomes 2, then 4, and ends at 20.
        y -= heights.baseline;
        transform.transform(&x, &y);
        return position + wxPoint(int(std::lround(x)), int(std::lround(y)) + heights.baseline);
    };
    const wxPoint from = corner(0, heights.underlineTop);
    const wxPoint to = corner(width, heights.underlineTop + heights.underlineHeight);
    // Turning or mirroring can swap the corners, so the box is built from the smaller coordinates
    // and absolute lengths.
    const wxRect bar(std::min(from.x, to.x), std::min(from.y, to.y), std::abs(to.x - from.x),
                     std::abs(to.y - from.y));
    // copy_bar includes its last column and row, as do GetRight and GetBottom: a bar of width 10
    // at 5 ends at 14.
    target.renderer().copy_bar(bar.x, bar.y, bar.GetRight(), bar.GetBottom(), qwx::toAgg(colour));
    return bar;
}
