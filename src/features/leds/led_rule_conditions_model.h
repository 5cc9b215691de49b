#pragma once

#include "features/leds/led_states_picker.h"
#include "setup/panels/item_list_model.h"

/// The conditions of an LED rule: the logic of each, and the states of the LEDs while it is true.
class LEDRuleConditionsModel final : public ItemListModel {
  public:
    LEDRuleConditionsModel(SetupItem& rule, OpenStatesCallback openStates);

  private:
    wxWindow* createStatesPicker(wxWindow* parent, const Row& condition);

    const LEDStatesPainter painter;
    const OpenStatesCallback openStates;
};

/// Returns a condition's logic and pattern in one line, such as "Gear > 0, Interpolate RPM [1000...7000]".
quor::String conditionSummary(const quor::RCPtr<SetupItem>& condition);
