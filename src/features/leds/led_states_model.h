#pragma once

#include <map>

#include "features/leds/led_colour_model.h"
#include "features/leds/led_condition_table.h"
#include "setup/channels/logic_terms.h"
#include "setup/displaytypes/led_layout.h"
#include "widgets/properties/properties.h"

/// The states of LEDs while a condition is true, with a row for each LED that rules can control. An LED's
/// state is only added to the setup when its first value is set.
class LEDStatesModel final : public LEDConditionTable {
  public:
    enum Column { ColourColumn, ChannelColumn, FlashColourColumn, FlashRateColumn };

    explicit LEDStatesModel(Item condition);

    /// Returns null if the row doesn't exist.
    const DisplayLED* ledRecord(int row) const;
    /// Returns the row of the first LED that the rule controls, or 0 if there is none.
    int firstDrivenRow() const;
    /// Returns the LED's state, and makes it if it is missing.
    Item defineState(uint16_t led);
    /// Returns the colours that can be chosen in a row. An LED with one colour has only "OFF" and "ON".
    std::shared_ptr<LEDColourModel> coloursForRow(int row) const;
    /// Corrects the colours of single-coloured LEDs, as a part of the last undo step.
    void normaliseSingleColours();

    Properties& rowProperties(int row);
    /// Reads or writes an element "led" for each state.
    void serialize(quor::Archive& archive);

    /// Returns nothing for a column without colours.
    std::optional<quor::ColourRgba> cellColour(const quor::ModelIndex& index) const;
    /// Returns a renderer that draws the cell's colour before the text. It may outlive the model.
    quor::RCPtr<qwx::IGridCellRenderer> renderer() const;

    quor::RCPtr<quor::Property> createProperty(int row, int column) override;
    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;
    quor::String getRowText(int row, const quor::ModelIndex& parent = {}) const override;
    quor::Variant getRowHeaderValue(const quor::ModelIndex& index, quor::ValueRole role) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override;
    int columnCount(const quor::ModelIndex& parent = {}) const override;
    /// Clears whole rows, since the display's LEDs can't be removed.
    bool eraseSelection(const quor::ModelSelection& selection) override;

  private:
    Item stateOfRow(int row) const;
    uint16_t valueAt(int row, int column) const;
    Item channelOfRow(int row) const;
    std::optional<LostChannel> lostChannelOfRow(int row) const;
    void setValueAt(int row, int column, uint16_t value);

    const LedLayout layout;
    const std::shared_ptr<LEDColourModel> colours;
    mutable std::map<uint16_t, std::shared_ptr<LEDColourModel>> singleColours;
    std::map<int, Properties> sets; // by their rows
};

/// Returns null if the condition has no state for the LED.
quor::RCPtr<SetupItem> findLedState(const SetupItem& condition, uint16_t led);
