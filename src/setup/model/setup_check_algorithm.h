#pragma once

#include <cstdint>
#include <vector>

#include "setup/model/concerned_items.h"

class SetupCheckModel;

/// Looks for one kind of faults in a setup, mends what it can, and reports to its model.
///
/// After an edit, it needs only look at what is due. Who asks for due items calls `inspect` for each, so that
/// those in which something is found stay due.
class SetupCheckAlgorithm {
  public:
    explicit SetupCheckAlgorithm(SetupCheckModel& model) : model(model) {}
    SetupCheckAlgorithm(const SetupCheckAlgorithm&) = delete;
    SetupCheckAlgorithm& operator=(const SetupCheckAlgorithm&) = delete;
    virtual ~SetupCheckAlgorithm() = default;

    /// Called by `SetupCheckModel::runCheck`.
    virtual void run() = 0;

  protected:
    using Item = quor::RCPtr<SetupItem>;

    /// Whether all items are due: at first, and when something has changed that may concern them all.
    bool areAllDue();
    /// The due items of a group, in its order. None for no group.
    std::vector<Item> dueItems(const quor::RCPtr<SetupGroup>& group);
    /// Calls `look()`, which checks an item.
    template <class Look>
    void inspect(const Item& item, Look look) {
        const uint64_t before = reportCount();
        look();
        if (reportCount() != before) keepDue(item);
    }
    /// For an item whose soundness rests on others than those that refer to it, or that it refers to.
    void keepDue(const Item& item) { nextDue.items.insert(item); }

    SetupCheckModel& model;

  private:
    friend class SetupCheckModel;

    uint64_t reportCount() const;

    uint64_t runCount = 0;
    SetupItemSet due{.areAll = true, .items = {}};
    SetupItemSet nextDue; // once the present run is over
};
