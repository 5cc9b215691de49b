#pragma once

#include <memory>
#include <optional>

#include "graphics/fonts/gauge_font.h"
#include "graphics/fonts/gauge_font_engine.h"

/// How a text is drawn, beyond what its font says.
struct VectorTextOptions {
    /// For vector fonts that leave it open.
    bool isAntialiasedByDefault = true;
    /// Turns, mirrors or scales the text around the start of its first baseline; may be null.
    const agg::trans_affine* transform = nullptr;
};

/// Measures and draws the texts of one font, of either kind, without a window. A `FontManager` hands it out.
/// It may outlive the manager, the setup and the font's file, but shares a thread with all metrics of that
/// manager.
///
/// Lengths are pixels. A line feed begins a new line. A font that isn't valid or has no face measures 0 x 0,
/// unless its crop gives a height, and draws nothing.
class FontMetrics {
  public:
    FontMetrics(GaugeFont font, std::shared_ptr<GaugeFontEngine> engine, const FaceSelection& face);

    const GaugeFont& font() const { return measured; }

    /// The widest line, and the height of all lines.
    wxSize textExtent(const quor::String& text) const;
    int charWidth(char32_t character) const;
    /// The font's crop, if it has one.
    int lineHeight() const;

    /// Draws within the target's clip box, always opaque. The position is the top left of the first line: the
    /// caller adds the font's offsets. Answers the box around all glyphs.
    wxRect drawText(qwx::AggSurface& target, const quor::String& text, wxPoint position,
                    quor::ColourRgba colour, const VectorTextOptions& options = {}) const;

    /// The face's own heights, whatever the crop.
    const FaceMeasures& measures() const { return heights; }
    /// Null for one that can't be made. Valid until any metrics of the manager are used again.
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
    /// Gauges measure the same text whenever they are drawn.
    mutable std::optional<std::pair<quor::String, wxSize>> lastExtent;
};
