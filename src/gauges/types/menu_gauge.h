#pragma once

#include <deque>

#include "gauges/gauge.h"
#include "gauges/types/text_placement.h"
#include "graphics/fonts/gauge_font.h"

class MenuGaugeItemModel;
struct MenuGaugeItem;

/// The effects that events of a page can have on its menus. These are numbers of `EventEffectCode`.
namespace MenuEffect {
inline constexpr uint8_t Up = 22;
inline constexpr uint8_t Down = 23;
inline constexpr uint8_t Select = 24;
} // namespace MenuEffect

/// A list of pages in a frame, from which the driver chooses one. One channel of the setup moves the cursor
/// in all menus.
class MenuGauge : public Gauge {
  public:
    MenuGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);
    ~MenuGauge() override;

    /// Each change of the entries is stored in the setup as one undo step.
    MenuGaugeItemModel& items() const { return *entries; }

    void draw(GaugeRenderer& renderer) override;
    void validate(SetupCheckModel& checks) override;

  private:
    void add(const wxRect& rect) override;
    void load() override;
    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override { return {120, 45}; }
    quor::String inputText() const override { return {}; }
    void takePageDefaults() override;

    void defineEventProperties(GaugeProperties& rows);
    /// Links the item to the setup's menu channel, unless it has a link. Returns true if the link is new.
    bool ensureControlOutput();
    /// `pitch` is the height of one entry.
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
    // The rows for the item's children, in the same order.
    std::deque<std::shared_ptr<MenuGaugeItem>> storedEntries;
    bool isRefilling = false;
};
