#pragma once

#include <memory>
#include <optional>

#include "graphics/fonts/gauge_font.h"
#include "graphics/fonts/gauge_font_engine.h"

/// Options for drawing a text that aren't part of the font.
struct VectorTextOptions {
    /// Used for vector fonts whose anti-aliasing is set to the default.
    bool isAntialiasedByDefault = true;
    /// Turns, mirrors or scales the text around the start of its first baseline; may be null.
    const agg::trans_affine* transform = nullptr;
};

/// Measures and draws texts in one font. Get it from a `FontManager`. Only one thread at a time may use the
/// metrics of the same manager.
///
/// Lengths are in pixels. A line feed begins a new line. Texts in an invalid font have no width and aren't
/// drawn.
class FontMetrics {
  public:
    FontMetrics(GaugeFont font, std::shared_ptr<GaugeFontEngine> engine, const FaceSelection& face);

    const GaugeFont& font() const { return measured; }

    /// Returns the width of the widest line, and the height of all lines.
    wxSize textExtent(const quor::String& text) const;
    int charWidth(char32_t character) const;
    /// Returns the height of a line. This is the font's crop, if it has one.
    int lineHeight() const;

    /// Draws an opaque text, and returns the box around it. `position` is the top left of the first line: the
    /// caller has to add the font's offsets.
    wxRect drawText(qwx::AggSurface& target, const quor::String& text, wxPoint position,
                    quor::ColourRgba colour, const VectorTextOptions& options = {}) const;

    /// The heights of the face itself, without the font's crop.
    const FaceMeasures& measures() const { return heights; }
    /// Returns the glyph of a character, or null if it can't be made. The glyph is valid until any metrics of
    /// the same manager are used again.
    const Glyph* glyph(char32_t character) const;

  private:
    bool isVector() const { return face.rendering == GlyphRendering::Vector; }
    std::vector<std::wstring> linesOf(const quor::String& text) const;
    int widthOf(std::wstring_view line) const;
    wxRect drawUnderline(qwx::AggSurface& target, int width, wxPoint position, quor::ColourRgba colour,
                         const agg::trans_affine& transform) const;

    const GaugeFont measured;
    const std::shared_ptr<GaugeFontEngine> engine;
    const FaceSelection face;
    FaceMeasures heights;
    /// The last text that was measured: gauges measure the same text each time they are drawn.
    mutable std::optional<std::pair<quor::String, wxSize>> lastExtent;
};
