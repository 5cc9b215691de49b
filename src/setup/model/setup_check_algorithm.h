#pragma once

#include <cstdint>
#include <vector>

#include "setup/model/concerned_items.h"

class SetupCheckModel;

/// Finds one kind of faults in a setup, repairs them if possible, and reports them to its model.
///
/// After an edit, a check needs to `inspect` only the due items: those that the edit concerns, and those with
/// earlier reports.
class SetupCheckAlgorithm {
  public:
    explicit SetupCheckAlgorithm(SetupCheckModel& model) : model(model) {}
    SetupCheckAlgorithm(const SetupCheckAlgorithm&) = delete;
    SetupCheckAlgorithm& operator=(const SetupCheckAlgorithm&) = delete;
    virtual ~SetupCheckAlgorithm() = default;

    /// Looks for the faults. Called within a SetupCheckUpdateScope.
    virtual void run() = 0;

  protected:
    using Item = quor::RCPtr<SetupItem>;

    /// True if all items are due, such as in the first run.
    bool areAllDue();
    /// Returns the due items of a group in its order, or none if the group is null.
    std::vector<Item> dueItems(const quor::RCPtr<SetupGroup>& group);
    /// Calls `look()` to check an item. The item stays due if `look` reports something.
    template <class Look>
    void inspect(const Item& item, Look look) {
        const uint64_t before = reportCount();
        look();
        if (reportCount() != before) keepDue(item);
    }
    /// Keeps an item due for the next run. Needed if the item depends on others without a reference.
    void keepDue(const Item& item) { nextDue.items.insert(item); }

    SetupCheckModel& model;

  private:
    friend class SetupCheckModel;

    uint64_t reportCount() const;

    uint64_t runCount = 0;
    SetupItemSet due{.areAll = true, .items = {}};
    SetupItemSet nextDue; // becomes `due` at the end of the present run
};
