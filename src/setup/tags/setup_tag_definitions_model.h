#pragma once

#include "framework/base/string_list.h"
#include "setup/model/setup_item.h"
#include "setup/model/tid_model.h"

/// The tags that a setup itself defines. Items may have others.
class SetupTagDefinitionsModel final : public TidModel {
  public:
    explicit SetupTagDefinitionsModel(Setup& setup);

    /// -1 when the setup doesn't define the tag.
    int indexOf(const quor::String& name) const;
    /// Empty for a row that doesn't exist.
    quor::String nameAt(int row) const;

    /// Adds a definition, also where there is one. Does nothing for an invalid name.
    void defineTag(const quor::String& name);
    /// Removes the definition, and the tag from all items that have it, in one undo step.
    void deleteTag(const quor::String& name);
    /// The names of the items that have the tag.
    quor::StringList findUsers(const quor::String& name) const;

    quor::Variant getValue(const quor::ModelIndex& index, quor::ValueRole role) const override;
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;

  private:
    Setup& setup;
};
