#pragma once

#include "features/leds/led_item_dialog.h"
#include "widgets/inputs/spin_box.h"

class ItemForm;
class ItemTable;

namespace qwx {
class IconLabel;
class ItemSelectorStrip;
} // namespace qwx

/// Edits a rule for the display's LEDs or for on-screen LEDs: its name and priority, the LEDs that it
/// controls, and its conditions.
class LEDRuleDialog final : public LEDItemDialog {
  public:
    LEDRuleDialog(wxWindow* parent, const quor::String& title, const Item& rule);

    qwx::TextEdit* const name;
    qwx::SpinBox* const priority;
    qwx::ItemSelectorStrip* const mask;
    qwx::IconLabel* const maskWarning;
    ItemTable* const conditions;
    ItemForm* const form;

  private:
    void createMask();
    void connectConditions();
    void layOut();
    void update() override;
    void write(const char* stepName, const std::function<void()>& change);
    uint64_t chosenMask() const;
    LEDItemDialog* statesDialogOf(const Item& condition);

    LEDItemDialogs statesDialogs;
    bool isUpdating = false;
};
