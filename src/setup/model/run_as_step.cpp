#include "setup/model/run_as_step.h"

#include "framework/models/command_history.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"

namespace {

/// Only what a history has recorded can be taken back.
class BorrowedHistory {
  public:
    explicit BorrowedHistory(Setup& setup) : setup(setup) { setup.setUndoHandler(&history); }
    BorrowedHistory(const BorrowedHistory&) = delete;
    BorrowedHistory& operator=(const BorrowedHistory&) = delete;
    ~BorrowedHistory() { setup.setUndoHandler(nullptr); }

  private:
    Setup& setup;
    quor::CommandHistory history;
};

} // namespace

void runChangeAsStep(Setup& setup, const quor::String& name, const std::function<void()>& change) {
    std::optional<BorrowedHistory> borrowed;
    if (!setup.getUndoHistory() && !setup.isUndoExecuting()) borrowed.emplace(setup);
    SetupUndoScope scope(setup, name);
    try {
        change();
    } catch (...) {
        scope.cancel();
        throw;
    }
}
