#pragma once

#include <vector>

#include "framework/models/field_traits.h"
#include "framework/models/tree_model.h"
#include "setup/model/setup_item.h"

class Setup;

struct TransferNode {
    quor::RCPtr<SetupItem> item; ///< null for a folder
    quor::String text;
    quor::String status = {};
    bool isChecked = true;
    bool isAvailable = true; ///< false if it can't be checked
};

/// The columns "Component", with a check box, and "Status".
class TransferTraits : public quor::FieldTraitsColumns<TransferNode> {
  public:
    TransferTraits();
};

/// The components that the user has made in a setup, in a folder for each kind. At first, all that the target
/// can take are checked.
class TransferModel final : public quor::TTreeModel<TransferNode, TransferTraits> {
  public:
    /// With a target, the status tells what a component would change there.
    explicit TransferModel(Setup& source, const Setup* target = nullptr);

    std::vector<quor::RCPtr<SetupItem>> checkedComponents() const;

    bool setValue(const quor::ModelIndex& index, quor::ValueRole role, const quor::Variant& value) override;
};
