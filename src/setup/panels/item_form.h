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

/// A form with the properties of an item, or with those that several items share: it shows "{Multiple}" where
/// they differ, and writes to all of them in one undo step. It shows by itself what undo and others change,
/// lets go of items that are removed, and can't be used in a locked setup.
class ItemForm : public qwx::PropertyForm {
  public:
    using Item = quor::RCPtr<SetupItem>;
    /// Adds the properties of one item to its set. Their accessors hold the item by value.
    using Definition = std::function<void(Properties& set, const Item& item)>;

    ItemForm(wxWindow* parent, Definition define);
    ~ItemForm() override;

    /// Items of one setup, which lives as long as they are shown. The same ones again change nothing, so that
    /// the user keeps the focus.
    void setItems(const std::vector<Item>& newItems);
    /// Null shows nothing.
    void setItem(const Item& item);
    const std::vector<Item>& items() const { return wanted; }
    /// Defines the properties anew, for items that have others now.
    void redefine();

    /// What is shown.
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
    bool isDefinitionWanted = false; // by what happens while editors go
    bool isDefining = false;
};
