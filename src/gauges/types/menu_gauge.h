#pragma once

#include <deque>

#include "gauges/gauge.h"
#include "gauges/types/text_placement.h"
#include "graphics/fonts/gauge_font.h"

class MenuGaugeItemModel;
struct MenuGaugeItem;

/// What the events of a page do in its menus. Numbers of `EventEffectCode`.
namespace MenuEffect {
inline constexpr uint8_t Up = 22;
inline constexpr uint8_t Down = 23;
inline constexpr uint8_t Select = 24;
} // namespace MenuEffect

/// A framed list of pages to choose from. One channel of the setup moves the cursor in all menus.
class MenuGauge : public Gauge {
  public:
    MenuGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);
    ~MenuGauge() override;

    /// Follows the setup. Each edit of it is one undo step there.
    MenuGaugeItemModel& items() const { return *entries; }

    void draw(GaugeRenderer& renderer) override;
    void validate(SetupCheckModel& checks) override;

  private:
    void add(const wxRect& rect) override;
    void load() override;
    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override { return {120, 45}; }
    quor::String inputText() const override { return {}; }
    void onPageSettingsChanged() override;

    void defineEventProperties(GaugeProperties& rows);
    /// Whether it had to be linked to the setup's channel, and could be.
    bool ensureControlOutput();
    /// Pitch is the height of one.
    int mostShownEntries(int pitch) const;
    void reloadItems();
    void storeItems();

    GaugeFont font;
    VidProperty<VID_BK_RGB, quor::ColourRgba> backgroundColour;
    VidProperty<VID_LINE_RGB, quor::ColourRgba> lineColour;
    VidProperty<VID_TEXT_RGB, quor::ColourRgba> textColour;
    VidProperty<VID_WARNING_RGB, quor::ColourRgba> selectedColour{{255, 0, 0}};
    VidProperty<VID_LINE_HEIGHT, uint8_t> lineSpacing{2};
    VidProperty<VID_JUSTIFY, GaugeJustify, uint8_t> justify;

    const std::unique_ptr<MenuGaugeItemModel> entries;
    std::deque<std::shared_ptr<MenuGaugeItem>> storedEntries; // the rows that the item's children stand for
    bool isRefilling = false;
};
