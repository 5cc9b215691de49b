#pragma once

#include "framework/base/string_list.h"
#include "setup/model/setup_item.h"
#include "setup/model/tid_model.h"

/// The tags that are defined in a setup. Items may also have tags that aren't defined there.
class SetupTagDefinitionsModel final : public TidModel {
  public:
    explicit SetupTagDefinitionsModel(Setup& setup);

    /// Returns -1 if the setup doesn't define the tag.
    int indexOf(const quor::String& name) const;
    /// Returns an empty name if there is no such row.
    quor::String nameAt(int row) const;

    /// Adds a definition, even if the tag is already defined. Does nothing if the name is invalid.
    void defineTag(const quor::String& name);
    /// Removes the definition, and removes the tag from all items, in one undo step.
    void deleteTag(const quor::String& name);
    /// Returns the names of the items that have the tag.
    quor::StringList findUsers(const quor::String& name) const;

    quor::Variant getValue(const quor::ModelIndex& index, quor::ValueRole role) const override;
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;

  private:
    Setup& setup;
};
