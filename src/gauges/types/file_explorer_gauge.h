#pragma once

#include <array>

#include "gauges/gauge.h"
#include "graphics/fonts/gauge_font.h"

/// A list of files, through which the driver moves with buttons. The editor shows a normal, a selected and an
/// unsupported entry.
class FileExplorerGauge final : public Gauge {
  public:
    using Gauge::Gauge;

    void draw(GaugeRenderer& renderer) override;

  private:
    /// The styles of entries. Each is stored in a child of the gauge's item, in this order.
    enum StyleIndex { Normal, Selected };
    struct TextStyle {
        GaugeFont font;
        VidProperty<VID_TEXT_RGB, quor::ColourRgba> colour;
    };

    void add(const wxRect& rect) override;
    void load() override;
    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override { return {320, 240}; }
    quor::String inputText() const override { return {}; }
    void takePageDefaults() override;

    /// Adds the children that the item lacks, with the present styles.
    void storeMissingStyles();
    void defineStyleProperties(GaugeProperties& rows, StyleIndex index, const char* fontKey,
                               const char* colourKey);

    VidProperty<VID_VARSTR, quor::String> caption;
    /// The time between the repeats of a held button; 0 for no repeats.
    VidProperty<VID_MILLISECS, uint16_t> repeatInterval{500};
    VidProperty<VID_SECONDS_TIME_BASE, uint16_t> seekInterval{30};
    VidProperty<VID_BK_RGB, quor::ColourRgba> backgroundColour{{0, 0, 0}};
    VidProperty<VID_FILL_RGB, quor::ColourRgba> selectedFill{{30, 144, 255}};
    VidProperty<VID_LINE_RGB, quor::ColourRgba> lineColour;
    VidProperty<VID_LINE_HEIGHT, uint8_t> lineSpacing{2};
    VidProperty<VID_WARNING_RGB, quor::ColourRgba> unsupportedColour{{105, 105, 105}};
    std::array<TextStyle, 2> styles;
};
