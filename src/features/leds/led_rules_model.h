/*
 * Declares the tree model behind the LED rules panel, which also serves as the sort policy of the
 * proxy between it and the grid. Callers turn a selection into items with itemsOf, and go back
 * with selectionOf after an edit.
 */
#pragma once

#include <memory>

#include "framework/models/model_proxy_sort.h"
#include "setup/model/tid_tree_model.h"
#include "widgets/graphics/icon.h"

/// The display's LED groups with their rules below them. The first group can't be moved.
class LEDRulesModel final : public TidTreeModel, public quor::ModelSortPolicy {
  public:
    using Item = quor::RCPtr<SetupItem>;
    using Items = std::vector<Item>;
    // The values are the column numbers, so columnCount has to match the number of entries.
    enum Column { NameColumn, PriorityColumn };

    /// Throws a quor::Exception if the setup has no group.
    explicit LEDRulesModel(Setup& setup);

    Items itemsOf(const quor::ModelSelection& selection) const;
    quor::ModelSelection selectionOf(const Items& items) const;

    // The items are taken as they are, while dropSelection first leaves out rules whose group is
    // selected too.
    bool canDrop(quor::ModelDrop where, const quor::ModelIndex& target, const Items& items) const;
    std::optional<quor::ModelSelection> dropSelection(quor::ModelDrop where, const quor::ModelIndex& target,
                                                      const quor::ModelSelection& selection) override;
    /// Removes the selected items, except for predefined ones.
    bool eraseSelection(const quor::ModelSelection& selection) override;

    // Reorders the numbers in rows and leaves the setup untouched.
    void sort(const Model& source, std::vector<int>& rows, int column,
              quor::ModelSortMode mode) const override;

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    quor::Variant getValue(const quor::ModelIndex& index, quor::ValueRole role) const override;
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;
    int columnCount(const quor::ModelIndex& = {}) const override { return 2; }
    int columnSpan(const quor::ModelIndex& index) const override;
    void onNodeEvent(const SetupNodeEvent& event) override;

  private:
    // Loaded once and handed out by getValue for the name column.
    const qwx::Icon groupIcon;
    const qwx::Icon ruleIcon;
};
