#include "setup/model/run_as_step.h"

#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"

/// Gives a setup a history for the duration of a change, as only recorded changes can be undone.
class BorrowedHistory {
  public:
    explicit BorrowedHistory(Setup& setup) : setup(setup) { setup.keepHistory(); }
    BorrowedHistory(const BorrowedHistory&) = delete;
    BorrowedHistory& operator=(const BorrowedHistory&) = delete;
    ~BorrowedHistory() { setup.setHistory(nullptr); }

  private:
    Setup& setup;
};

void runChangeAsStep(Setup& setup, const quor::String& name, const std::function<void()>& change) {
    std::optional<BorrowedHistory> borrowed;
    if (!setup.getUndoHistory() && setup.allowsSteps()) borrowed.emplace(setup);
    SetupUndoScope scope(setup, name);
    try {
        change();
    } catch (...) {
        scope.cancel();
        throw;
    }
}
