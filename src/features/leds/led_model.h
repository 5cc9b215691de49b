#pragma once

#include <memory>
#include <optional>

#include "features/leds/led_colour_model.h"
#include "features/leds/led_setup.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/setup_undo_scope.h"

class Properties;

/// The table of the LEDs that are set one by one, and the settings that these LEDs share. Each edit is one
/// undo step. Edits that the display doesn't allow are ignored. The owner of the table calls `notifyChanged`
/// after changes of the setup.
class LEDModel final : public quor::VectorModel<DisplayLED, quor::FieldTraitsColumns<DisplayLED>> {
  public:
    using Item = quor::RCPtr<SetupItem>;
    enum ColumnId { LedColumn, ChannelColumn, ColourColumn, LimitColumn, FlashChannelColumn };

    explicit LEDModel(std::shared_ptr<Setup> setup);

    const LedLayout& layout() const { return leds.layout(); }
    /// Returns a renderer that draws the colours in their column. It may outlive the model.
    quor::RCPtr<qwx::IGridCellRenderer> renderer() const;

    // Single LEDs

    /// Returns the item that stores an LED's colour; null if there is none.
    Item ledItem(const DisplayLED& led) const;
    /// Adds a property for each column.
    void defineProperties(Properties& set, const Item& ledItem);

    Item channel(const DisplayLED& led) const;
    void setChannel(const DisplayLED& led, const Item& channel);
    void setFlashChannel(const DisplayLED& led, const Item& channel);
    uint16_t colour(const DisplayLED& led) const;
    void setColour(const DisplayLED& led, uint16_t code);

    // All LEDs

    uint8_t minBrightness() const { return brightness(VID_MIN, 1); }
    uint8_t maxBrightness() const { return brightness(VID_MAX, 7); }
    void setMinBrightness(uint8_t level) { setBrightness(VID_MIN, level, "Set Brightness Min"); }
    void setMaxBrightness(uint8_t level) { setBrightness(VID_MAX, level, "Set Brightness Max"); }
    bool canEditBrightnessChannel() const;
    void setBrightnessChannel(const Item& channel);

    bool hasFlashRate() const { return layout().flashRateVid != 0; }
    /// The flash rate in milliseconds.
    uint16_t flashRate() const;
    void setFlashRate(uint16_t rate);

    // Shift lights. Edits that fail throw a quor::Exception, and change nothing.

    bool canEditShiftLights() const { return !layout().shift_lights.empty() && !layout().hasCanChannels; }
    /// Returns the channel whose value switches the shift lights.
    Item shiftLightSource() const;
    std::optional<LostChannel> lostShiftLightSource() const;
    /// Sets the source of all LEDs with a limit. Null changes nothing.
    void setShiftLightSource(const Item& channel);
    void setShiftLightLimit(const DisplayLED& led, std::optional<double> limit);
    std::optional<double> firstShiftLightLimit() const { return limitOfShiftLight(0); }
    std::optional<double> shiftLightStep() const;
    /// Calculates the limits. Shift lights without a colour get a default colour.
    void calculateShiftLights(double first, double step);

    /// Clears whole rows, since the display's LEDs can't be removed.
    bool eraseSelection(const quor::ModelSelection& selection) override;

  private:
    using Column = quor::FieldTraitsColumn<DisplayLED>;

    Column& addColumn(ColumnId id, const char* title);
    void addChannelColumn(ColumnId id, const char* title);
    void addLimitColumn();
    void addColourColumn();
    quor::RCPtr<quor::Property> addProperty(Properties& set, const DisplayLED& led, ColumnId column);

    bool isEditable(const DisplayLED& led, ColumnId column) const;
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
