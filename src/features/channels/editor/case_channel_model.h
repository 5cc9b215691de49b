#pragma once

#include "setup/panels/item_list_model.h"

/// The cases of a channel in the order in which they are tried. Each has a condition, and the channel's value
/// while the condition is true.
class CaseChannelModel final : public ItemListModel {
  public:
    CaseChannelModel();

    /// Without an item, there are no rows.
    void setChannel(const quor::RCPtr<SetupItem>& item);

    /// Returns the condition of a case; null if it has none.
    static Row input(const SetupItem& entry);
    static double value(const SetupItem& entry);
    // Each change is one undo step. Throws a quor::Exception if the condition depends on the channel itself.
    static void setInput(const SetupItem& entry, const Row& condition);
    static void setOutput(SetupItem& entry, double value);
    /// Adds a case for each condition, up to the greatest number of cases. Returns the new rows.
    SetupItems addInputs(const SetupItems& conditions);

    bool moveSelection(const quor::ModelSelection& selection, int direction) override;

  private:
    void eraseItem(SetupItem& entry) override;
};
