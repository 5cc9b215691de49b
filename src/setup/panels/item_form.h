#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "setup/model/setup_item.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/properties/properties.h"
#include "widgets/properties/property_form.h"

class MultiProperties;
class SetupUndoTarget;

/// A form with the properties of an item, or with those that several items have in common. It shows
/// "{Multiple}" where they differ, and writes to all of them in one undo step. The form updates itself after
/// undo and other changes, and drops removed items. It is read-only for a locked setup.
class ItemForm : public qwx::PropertyForm {
  public:
    using Item = quor::RCPtr<SetupItem>;
    /// Adds the properties of one item to a set. Their accessors must hold the item by value.
    using Definition = std::function<void(Properties& set, const Item& item)>;

    ItemForm(wxWindow* parent, Definition define);
    ~ItemForm() override;

    /// Sets the items to show. All must belong to one setup. Setting the same items again has no effect.
    void setItems(const std::vector<Item>& newItems);
    /// Shows nothing if the item is null.
    void setItem(const Item& item);
    const std::vector<Item>& items() const { return wanted; }
    /// Creates the properties again. Call it when the items have other properties than before.
    void redefine();

    /// Returns the properties that are shown.
    Properties& properties() const;

  private:
    struct ItemProperties {
        Item item;
        std::unique_ptr<Properties> set;
    };

    void defineAll();
    void refreshIfStale();

    const Definition define;
    std::vector<Item> wanted;
    std::shared_ptr<Setup> setup;
    std::unique_ptr<SetupUndoTarget> undoTarget;
    std::vector<ItemProperties> sets;
    const std::unique_ptr<MultiProperties> shown;
    SetupWatcher watcher;
    bool isStale = false;
    bool isDefinitionWanted = false; // may be set again while `redefine` runs
    bool isDefining = false;
};
