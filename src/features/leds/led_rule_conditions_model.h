#pragma once

#include "features/leds/led_states_picker.h"
#include "setup/panels/item_list_model.h"

/// The conditions of an LED rule: what each asks for, and what the LEDs show then.
class LEDRuleConditionsModel final : public ItemListModel {
  public:
    LEDRuleConditionsModel(SetupItem& rule, OpenStatesCallback openStates);

  private:
    wxWindow* createStatesPicker(wxWindow* parent, const Row& condition);

    const LEDStatesPainter painter;
    const OpenStatesCallback openStates;
};

/// Its logic and its pattern in one line, such as "Gear > 0, Interpolate RPM [1000...7000]".
quor::String conditionSummary(const quor::RCPtr<SetupItem>& condition);
