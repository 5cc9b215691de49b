#pragma once

#include "gauges/types/background_graphic.h"
#include "gauges/types/item_follower.h"
#include "gauges/types/placeholder_icon.h"

class GraphicSource;

/// Shows a graphic of the setup in its own size. A selector may choose the graphic.
class BitmapGauge final : public Gauge {
  public:
    using Gauge::Gauge;

    /// Never null.
    quor::GuardedPtr<GraphicSource> graphicSource() const;
    /// To remove the graphic, pass `nullGraphicSource`, not null.
    void setGraphicSource(const quor::GuardedPtr<GraphicSource>& source);
    void setPreviewValue(double value);

    bool isResizable() const override { return !graphicAtRest(); }
    void draw(GaugeRenderer& renderer) override;
    void validate(SetupCheckModel& checks) override;

  private:
    void add(const wxRect& rect) override;
    void load() override;
    void recalculate() override;
    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override { return {80, 70}; }
    quor::String inputText() const override;

    /// Returns the graphic for the value 0; null if there is no picture.
    quor::GuardedPtr<Graphic> graphicAtRest() const;
    void showPreview();

    BackgroundGraphic picture{*this};
    PlaceholderIcon placeholder{*this};
    ItemFollower selectorChannel{*this};
    ItemFollower selectorEntries{*this};
    quor::SignalConnection awaitedSelector; ///< connected while the selector is missing
    double preview = 0;
    wxSize sizeAtRest; ///< the size in the setup
};
