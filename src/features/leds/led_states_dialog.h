#pragma once

#include "features/leds/led_item_dialog.h"
#include "features/leds/led_states_model.h"
#include "widgets/properties/multi_properties.h"

namespace qwx {
class AbstractModelGrid;
class PropertyForm;
} // namespace qwx

/// The "LED Pattern Editor": the states of a condition's LEDs in a table, and beside it a form for the
/// selected ones.
class LEDStatesDialog final : public LEDItemDialog {
  public:
    LEDStatesDialog(wxWindow* parent, const Item& condition);
    ~LEDStatesDialog() override;

    qwx::AbstractModelGrid* const grid;
    qwx::AbstractModelGrid& rowHeader() const { return *names; }
    /// The properties in the form.
    Properties& properties() { return shown; }

  private:
    void createTable();
    void onGridSelection();
    void onHeaderSelection();
    void update() override { model.notifyChanged(); } // the names of channels may have changed

    qwx::PropertyForm* const form;
    qwx::AbstractModelGrid* names = nullptr;
    LEDStatesModel model;
    MultiProperties shown;
    std::vector<int> shownRows;
    bool isSyncing = false;
};
