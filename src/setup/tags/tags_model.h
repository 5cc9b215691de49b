#pragma once

#include "framework/base/string_list.h"
#include "framework/models/random_access_model.h"
#include "setup/model/setup_node.h"

namespace quor {
class Archive;
}

/// The tags of an item, a row each. It follows the item; an edit is one undo step.
class TagsModel final : public quor::VectorModel<quor::String>, private SetupNodeListener {
  public:
    explicit TagsModel(quor::RCPtr<SetupItem> item);
    ~TagsModel() override;

    bool hasTag(const quor::String& name) const;

    // Whoever calls these has checked the names.

    void addTag(const quor::String& name);
    /// Passes over the tags that the item has.
    void addTags(const quor::StringList& names);
    void removeTag(const quor::String& name);

    /// Moves the tags; loading replaces those of the item, in the undo step that the caller has opened.
    void serialize(quor::Archive& archive);

  private:
    void onNodeEvent(const SetupNodeEvent& event) override;
    /// Reads the item's tags, unless they are known.
    void reload();
    bool appendTag(const quor::String& name);
    void store();

    const quor::RCPtr<SetupItem> item;
    quor::String storedText;
};
