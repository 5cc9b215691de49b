#pragma once

#include <memory>
#include <set>
#include <vector>

#include "setup/model/setup_resource_access.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

class Setup;

/// A setup's font files while a dialog edits them: the setup changes by `apply` alone.
class EmbeddedFontsDraft final : public ISetupResourceAccess {
  public:
    /// Without a setup there are no fonts.
    explicit EmbeddedFontsDraft(std::shared_ptr<Setup> setup);

    /// The items of all faces, in the order of their files.
    std::vector<SetupItemAdaptor> faces() const;
    /// Answers the file's item. Throws as `embedFont` does.
    SetupItemAdaptor embed(const quor::String& path);
    void erase(const SetupItemAdaptor& font) { SetupItemAdaptor(font).remove(); }

    /// Embeds and erases the same files in the setup, each in an undo step.
    void apply();

    const DisplayTypeInfo& getDisplayType() const override;

  protected:
    Velmora5::ItemHandle contentsItem() const override { return store.root(); }

  private:
    std::set<quor::String> names() const;

    const std::shared_ptr<Setup> setup;
    const Velmora5::Session store;
    SetupItemAdaptor page;
    std::set<quor::String> appliedNames;
};
