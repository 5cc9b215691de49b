#pragma once

#include "gauges/types/background_graphic.h"
#include "gauges/types/item_follower.h"
#include "gauges/types/placeholder_icon.h"

class GraphicSource;

/// Shows one graphic of the setup, or the one that a selector picks, and is as large as that. The setup holds
/// the size of the graphic for the value 0, whatever is previewed.
class BitmapGauge final : public Gauge {
  public:
    using Gauge::Gauge;

    /// Never an empty pointer.
    quor::GuardedPtr<GraphicSource> graphicSource() const;
    /// Throws std::logic_error for an empty pointer: `nullGraphicSource` stands for none.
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

    /// The one for the value 0. Null without a picture.
    quor::GuardedPtr<Graphic> graphicAtRest() const;
    void showPreview();

    BackgroundGraphic picture{*this};
    PlaceholderIcon placeholder{*this};
    ItemFollower selectorChannel{*this};
    ItemFollower selectorEntries{*this};
    quor::SignalConnection awaitedSelector; ///< while the one that it shows is missing
    double preview = 0;
    wxSize sizeAtRest; ///< as the setup has it
};
