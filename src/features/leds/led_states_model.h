#pragma once

#include <map>

#include "features/leds/led_colour_model.h"
#include "features/leds/led_condition_table.h"
#include "setup/channels/logic_terms.h"
#include "setup/displaytypes/led_layout.h"
#include "widgets/properties/properties.h"

/// What LEDs show while a condition holds: a row for each LED that rules may drive. An LED gets its state in
/// the setup with the first value that it is given.
class LEDStatesModel final : public LEDConditionTable {
  public:
    enum Column { ColourColumn, ChannelColumn, FlashColourColumn, FlashRateColumn };

    explicit LEDStatesModel(Item condition);

    /// Null for a row that doesn't exist.
    const DisplayLED* ledRecord(int row) const;
    /// Row 0 for a rule that drives no LED yet.
    int firstDrivenRow() const;
    /// Makes the LED's state when it has none.
    Item defineState(uint16_t led);
    /// An LED with one colour has only "OFF" and "ON".
    std::shared_ptr<LEDColourModel> coloursForRow(int row) const;
    /// Gives such LEDs their own colour in place of any other, as a part of the user's last step.
    void normaliseSingleColours();

    /// Those of the row's cells. They follow the setup.
    Properties& rowProperties(int row);
    /// Moves an element "led" for each state.
    void serialize(quor::Archive& archive);

    /// Nothing for a column without colours.
    std::optional<quor::ColourRgba> cellColour(const quor::ModelIndex& index) const;
    /// Draws that colour before the text. It may outlive the model.
    quor::RCPtr<qwx::IGridCellRenderer> renderer() const;

    quor::RCPtr<quor::Property> createProperty(int row, int column) override;
    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;
    quor::String getRowText(int row, const quor::ModelIndex& parent = {}) const override;
    quor::Variant getRowHeaderValue(const quor::ModelIndex& index, quor::ValueRole role) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override;
    int columnCount(const quor::ModelIndex& parent = {}) const override;
    /// Empties those rows whose cells are all selected. The rows are the display's.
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
    std::map<int, Properties> sets; // by row
};

/// Null for an LED of which the condition says nothing.
quor::RCPtr<SetupItem> findLedState(const SetupItem& condition, uint16_t led);
