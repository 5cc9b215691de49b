#pragma once

#include <memory>
#include <optional>

#include "features/leds/led_colour_model.h"
#include "features/leds/led_setup.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/setup_undo_scope.h"

class Properties;

/// The table of the LEDs that are set one by one, with the columns that the display lets the user set, and
/// the settings that these LEDs share. Each edit is one step; what the display doesn't allow is refused in
/// silence. Whoever shows the table tells it of changes of the setup.
class LEDModel final : public quor::VectorModel<DisplayLED, quor::FieldTraitsColumns<DisplayLED>> {
  public:
    using Item = quor::RCPtr<SetupItem>;
    enum ColumnId { LedColumn, ChannelColumn, ColourColumn, LimitColumn, FlashChannelColumn };

    explicit LEDModel(std::shared_ptr<Setup> setup);

    const LedLayout& layout() const { return leds.layout(); }
    /// Draws swatches in the column of colours. It may outlive the model.
    quor::RCPtr<qwx::IGridCellRenderer> renderer() const;

    // Single LEDs

    /// The item that keeps an LED's colour, and stands for the LED in forms; null when there is none.
    Item ledItem(const DisplayLED& led) const;
    /// A property for each column. They expire with the model.
    void defineProperties(Properties& set, const Item& ledItem);

    Item channel(const DisplayLED& led) const;
    void setChannel(const DisplayLED& led, const Item& channel);
    void setFlashChannel(const DisplayLED& led, const Item& channel);
    uint16_t colour(const DisplayLED& led) const;
    void setColour(const DisplayLED& led, uint16_t code);

    // All LEDs

    /// Those of the gauge that is in use. Both gauges are given the same levels.
    uint8_t minBrightness() const { return brightness(VID_MIN, 1); }
    uint8_t maxBrightness() const { return brightness(VID_MAX, 7); }
    void setMinBrightness(uint8_t level) { setBrightness(VID_MIN, level, "Set Brightness Min"); }
    void setMaxBrightness(uint8_t level) { setBrightness(VID_MAX, level, "Set Brightness Max"); }
    bool canEditBrightnessChannel() const;
    void setBrightnessChannel(const Item& channel);

    bool hasFlashRate() const { return layout().flashRateVid != 0; }
    /// In milliseconds.
    uint16_t flashRate() const;
    void setFlashRate(uint16_t rate);

    // Shift lights. Edits throw as those of the LEDSetup, and when limits have no source to compare. They
    // change nothing then.

    bool canEditShiftLights() const { return !layout().shift_lights.empty() && !layout().hasCanChannels; }
    /// What the shift lights read. While none has a limit, it is the channel that was chosen last, or the
    /// engine's speed.
    Item shiftLightSource() const;
    std::optional<LostChannel> lostShiftLightSource() const;
    /// Of all LEDs with a limit. They always have one: null changes nothing.
    void setShiftLightSource(const Item& channel);
    void setShiftLightLimit(const DisplayLED& led, std::optional<double> limit);
    std::optional<double> firstShiftLightLimit() const { return limitOfShiftLight(0); }
    std::optional<double> shiftLightStep() const;
    /// Spreads the limits, and gives those shift lights a colour that have no fixed one yet.
    void calculateShiftLights(double first, double step);

    /// Empties whole rows, which are the display's. A single cell stays as it is.
    bool eraseSelection(const quor::ModelSelection& selection) override;

  private:
    using Column = quor::FieldTraitsColumn<DisplayLED>;

    Column& addColumn(ColumnId id, const char* title);
    void addChannelColumn(ColumnId id, const char* title);
    void addLimitColumn();
    void addColourColumn();
    quor::RCPtr<quor::Property> addProperty(Properties& set, const DisplayLED& led, ColumnId column);

    bool isEditable(const DisplayLED& led, ColumnId column) const;
    /// For both columns of channels.
    uint16_t referenceOf(const DisplayLED& led, ColumnId column) const;
    Item channelIn(const DisplayLED& led, ColumnId column) const;
    void setChannelIn(const DisplayLED& led, ColumnId column, const Item& channel);
    void emptyCell(const DisplayLED& led, ColumnId column);
    uint8_t brightness(uint16_t vid, uint8_t withoutGauge) const;
    void setBrightness(uint16_t vid, uint8_t level, const char* stepName);
    void requireShiftLightSource() const;
    std::optional<double> limitOfShiftLight(size_t place) const;

    const std::shared_ptr<Setup> setup;
    SetupUndoTarget undoTarget;
    LEDSetup& leds;
    const std::shared_ptr<LEDColourModel> colours;
    Item chosenSource;
};
