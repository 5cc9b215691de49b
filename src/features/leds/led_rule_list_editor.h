#pragma once

#include "features/leds/led_item_dialog.h"
#include "setup/panels/item_table.h"

/// The names and priorities of the rules of on-screen LEDs.
class LEDRuleListModel final : public ItemListModel {
  public:
    LEDRuleListModel();
};

/// Lists the rules of an on-screen LED gauge. The user can add and remove them, and edit one at a time.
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

/// Registers the list as the editor of a gauge's LED rules.
void plugInLedRuleList();
