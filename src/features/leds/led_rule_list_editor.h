#pragma once

#include "features/leds/led_item_dialog.h"
#include "setup/panels/item_table.h"

/// The names and priorities of the rules of on-screen LEDs.
class LEDRuleListModel final : public ItemListModel {
  public:
    LEDRuleListModel();
};

/// Lists, adds, removes and opens the rules in the group of an on-screen LED gauge. One rule is open at most.
class LEDRuleListPropertyEditor final : public ItemTable {
  public:
    LEDRuleListPropertyEditor(wxWindow* parent, const quor::RCPtr<SetupItem>& group);

  private:
    SetupItems askAndAdd();
    void editSelected();
    void edit(const quor::RCPtr<SetupItem>& rule);

    const quor::RCPtr<SetupItem> group;
    LEDItemDialogs dialogs;
};

/// Makes it the editor of the gauges' property.
void plugInLedRuleList();
