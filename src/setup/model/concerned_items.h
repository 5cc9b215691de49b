#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "framework/base/guarded_object.h"
#include "setup/model/setup_item.h"

/// Some items of a setup, or all.
struct SetupItemSet {
    bool areAll = false; ///< whatever is listed
    std::unordered_set<quor::RCPtr<SetupItem>> items;

    void add(const SetupItemSet& more);
};

/// Knows what an edit may have made unsound, so that checks needn't look at the whole setup: the channels,
/// sensors and gauges that were changed, all that refer to these, directly or over others, and what these
/// refer or referred to. A change of anything else concerns all items.
class ConcernedItems : public quor::GuardedObject {
  public:
    explicit ConcernedItems(Setup& setup);

    /// Hears of each change when it is made.
    void noteChange(const SetupNodeEvent& event);
    /// Whatever else has changed, the next call of `take` answers all items.
    void noteAll() { changed.areAll = true; }
    /// What the changes since the last call concern. It is answered once more when the events of these
    /// changes have been told, since channels and gauges follow only then.
    SetupItemSet take();

    /// Learns who refers to whom, unless it is known. Until then, every change concerns all items.
    void learnLinks();
    /// For changes that it hasn't heard of.
    void forgetLinks();

  private:
    struct Links {
        std::vector<SetupItem*> targets;
        std::vector<SetupItem*> users;
    };

    void note(const SetupItemSet& news);
    /// Takes in what an item refers to now. If that is something else, answers it with what it was before.
    std::vector<SetupItem*> relink(SetupItem& item);
    const Links& linksOf(const SetupItem& item) const;
    /// The items themselves, and who refers or referred to them.
    std::unordered_set<SetupItem*> withUsers(const SetupItemSet& taken) const;

    Setup& setup;
    SetupItemSet changed{.areAll = true, .items = {}};
    SetupItemSet untold;
    bool areLinksKnown = false;
    std::unordered_map<const SetupItem*, Links> links; // of items that may be gone, until that is taken
};
