#pragma once

#include "setup/panels/item_list_model.h"

/// The cases of a channel, in the order in which they are tried. Each has a condition, which is the input of
/// the same number, and the value that the channel has while that holds.
class CaseChannelModel final : public ItemListModel {
  public:
    CaseChannelModel();

    /// Null has no rows.
    void setChannel(const quor::RCPtr<SetupItem>& item);

    /// Null without one.
    static Row input(const SetupItem& entry);
    static double value(const SetupItem& entry);
    // Each change is one undo step. A condition that is itself computed from the channel is refused with a
    // quor::Exception.
    static void setInput(const SetupItem& entry, const Row& condition);
    static void setOutput(SetupItem& entry, double value);
    /// A case for each condition, as long as there is room. Answers the new rows.
    SetupItems addInputs(const SetupItems& conditions);

    bool moveSelection(const quor::ModelSelection& selection, int direction) override;

  private:
    void eraseItem(SetupItem& entry) override;
};
