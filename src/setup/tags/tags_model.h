#pragma once

#include "framework/base/string_list.h"
#include "framework/models/random_access_model.h"
#include "setup/model/setup_node.h"

namespace quor {
class Archive;
}

/// The tags of an item, one in each row. The model is updated when the item changes. Each edit is one undo
/// step.
class TagsModel final : public quor::VectorModel<quor::String>, private SetupNodeListener {
  public:
    explicit TagsModel(quor::RCPtr<SetupItem> item);
    ~TagsModel() override;

    bool hasTag(const quor::String& name) const;

    // The callers must have checked that the names are valid.

    void addTag(const quor::String& name);
    /// Adds the tags that the item lacks.
    void addTags(const quor::StringList& names);
    void removeTag(const quor::String& name);

    /// Loads or saves the tags. To load them, the caller must have begun an undo step.
    void serialize(quor::Archive& archive);

  private:
    void onNodeEvent(const SetupNodeEvent& event) override;
    /// Reads the item's tags if their text has changed.
    void reload();
    bool appendTag(const quor::String& name);
    void store();

    const quor::RCPtr<SetupItem> item;
    quor::String storedText;
};
