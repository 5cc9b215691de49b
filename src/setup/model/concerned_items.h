#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "framework/base/guarded_object.h"
#include "setup/model/setup_item.h"

/// Some items of a setup, or all.
struct SetupItemSet {
    bool areAll = false; ///< all items of the setup, whatever `items` holds
    std::unordered_set<quor::RCPtr<SetupItem>> items;

    void add(const SetupItemSet& more);
};

/// Finds the items that checks must look at after an edit, so that they needn't look at the whole setup.
/// These are the changed channels, sensors and gauges, all items that refer to them directly or through
/// others, and the items that they refer to or referred to before. Any other change concerns all items,
/// except for changes of tags and of a page's own values, which concern none.
class ConcernedItems : public quor::GuardedObject {
  public:
    explicit ConcernedItems(Setup& setup);

    /// Notes a change. Called when the change is made, before its events are delivered.
    void noteChange(const SetupNodeEvent& event);
    /// Makes the next call of `take` return all items.
    void noteAll() { changed.areAll = true; }
    /// Returns the items concerned by the changes since the last call. They are returned once more after the
    /// events of these changes have been delivered, as channels and gauges are updated only then.
    SetupItemSet take();

    /// Finds all references of the setup, unless they are known. Until then, every change concerns all items.
    void learnLinks();
    /// Forgets all references, and makes the next call of `take` return all items. Needed after changes that
    /// `noteChange` wasn't called for.
    void forgetLinks();

  private:
    struct Links {
        std::vector<SetupItem*> targets;
        std::vector<SetupItem*> users;
    };

    void note(const SetupItemSet& news);
    /// Updates the links of an item. If its targets have changed, returns the old and the new ones.
    std::vector<SetupItem*> relink(SetupItem& item);
    const Links& linksOf(const SetupItem& item) const;
    /// Returns the items themselves, and all items that refer or referred to them.
    std::unordered_set<SetupItem*> withUsers(const SetupItemSet& taken) const;

    Setup& setup;
    SetupItemSet changed{.areAll = true, .items = {}};
    SetupItemSet untold;
    bool areLinksKnown = false;
    std::unordered_map<const SetupItem*, Links> links; // removed items stay here until they have been taken
};
