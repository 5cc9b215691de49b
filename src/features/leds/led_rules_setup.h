#pragma once

#include <memory>

#include "features/leds/led_item_dialog.h"
#include "features/leds/led_rules_model.h"
#include "framework/models/settings_properties.h"
#include "setup/panels/setup_panel.h"

namespace qwx {
class Button;
class ModelGridDragDrop;
class SpinBox;
class TreeGrid;
} // namespace qwx

/// Shows the display's LED groups and rules as a tree, in which the user adds, opens, moves, copies and
/// removes them.
class LEDRulesSetup final : public SetupPanel {
  public:
    using Item = LEDRulesModel::Item;

    explicit LEDRulesSetup(wxWindow* parent);
    ~LEDRulesSetup() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;

    /// Selects all groups.
    void selectAll() override;
    void selectNone() override;
    void copy() override;
    void paste() override;
    bool deleteSelection() override;
    bool canSelectAll() override { return isTreeFocused(); }
    bool canSelectNone() override { return isTreeFocused(); }
    bool canCopy() override;
    bool canPaste() override { return isTreeFocused(); }
    bool canDelete() override { return canCopy(); }

    LEDRulesModel::Items selectedItems() const;
    void select(const LEDRulesModel::Items& items);

    qwx::Button* const addGroupButton;
    qwx::Button* const addRuleButton;
    qwx::Button* const editButton;
    qwx::Button* const removeButton;
    qwx::SpinBox* const cycleTime;
    qwx::TreeGrid* const tree;

  private:
    void createTree();
    void layOut();
    void dropModel();
    quor::RCPtr<SetupNode> findNode(Setup& setup) override;
    void update() override;
    void updateButtons();
    bool isTreeFocused() const;

    /// Returns null if nothing is selected.
    Item firstSelected() const;
    /// Returns the group to which new rules are added.
    Item targetGroup() const;
    /// Runs a command if the rules are shown and may be changed.
    void run(const std::function<void()>& command);
    void addGroup();
    void addRule();
    void edit(const Item& item);
    void onTreeContextMenu();

    std::unique_ptr<LEDRulesModel> model;
    quor::ModelProxySort sorted;
    std::unique_ptr<qwx::ModelGridDragDrop> dragging;
    LEDItemDialogs dialogs;
    quor::SettingsProperties settings;
};
