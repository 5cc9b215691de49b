#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "framework/base/guarded_object.h"
#include "setup/model/setup_item.h"

/// Some items of a setup, or all.
struct SetupItemSet {
    bool areAll = false; ///< if set, `items` is ignored
    std::unordered_set<quor::RCPtr<SetupItem>> items;

    void add(const SetupItemSet& more);
};

/// Finds the items that checks must look at after an edit: the changed channels, sensors and gauges, and the
/// items linked to them by references. Most other changes concern all items.
class ConcernedItems : public quor::GuardedObject {
  public:
    explicit ConcernedItems(Setup& setup);

    /// Notes a change, before its events are delivered.
    void noteChange(const SetupNodeEvent& event);
    /// Makes the next call of `take` return all items.
    void noteAll() { changed.areAll = true; }
    /// Returns the items concerned by the changes since the last call.
    SetupItemSet take();

    /// Finds all references of the setup. Until then, every change concerns all items.
    void learnLinks();
    /// Forgets all references, and makes the next call of `take` return all items.
    void forgetLinks();

  private:
    struct Links {
        std::vector<SetupItem*> targets;
        std::vector<SetupItem*> users;
    };

    void note(const SetupItemSet& news);
    /// Updates the links of an item. Returns the old and the new targets if they differ.
    std::vector<SetupItem*> relink(SetupItem& item);
    const Links& linksOf(const SetupItem& item) const;
    /// Returns the items themselves, and all items that refer or referred to them.
    std::unordered_set<SetupItem*> withUsers(const SetupItemSet& taken) const;

    Setup& setup;
    SetupItemSet changed{.areAll = true, .items = {}};
    SetupItemSet untold;
    bool areLinksKnown = false;
    std::unordered_map<const SetupItem*, Links> links; // removed items stay until the next `take`
};
