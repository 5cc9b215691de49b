/*
 * Checks edits of a setup by comparing hashes of its item tree and positions in its undo history
 * before and after a callback. An edit is run, undone and redone, and its result then goes through
 * a round trip: clone, save to a temporary folder, open again. Each check stops at the first
 * failure and returns its reason, so a failed check can leave the setup edited or undone.
 */
#include "support/edit_checks.h"

#include <algorithm>

#include "setup/model/setup.h"
#include "setup/model/setup_file.h"
#include "setup/store/item_xml.h"
#include "support/temporary_folder.h"

using testing::AssertionFailure;
using testing::AssertionResult;
using testing::AssertionSuccess;

uint64_t treeHash(const Setup& setup) {
    return VM5_getTreeHash(setup.getRoot()->storeItem());
}

AssertionResult isOneUndoStep(Setup& setup, const std::function<void()>& edit) {
    quor::UndoHandler* const history = setup.getUndoHistory();
    if (!history) return AssertionFailure() << "The setup has no undo history";
    const int start = setup.getUndoPosition();
    // These two values are what undo has to bring back, so they must be taken before the edit
    // runs.
    const uint64_t before = treeHash(setup);

    edit();
    // Comes before the steps are counted, since a macro that is still open isn't a finished step.
    if (history->isMacroOpen()) return AssertionFailure() << "The edit leaves its step open";
    const uint64_t after = treeHash(setup);
    if (after == before) return AssertionFailure() << "The edit changes nothing";
    // An edit that starts at position 3 must end at 4. Two separate steps would end at 5, and the
    // user would have to undo twice.
    const int steps = setup.getUndoPosition() - start;
    if (steps != 1) return AssertionFailure() << "The edit makes " << steps << " undo steps";

    history->undo();
    if (treeHash(setup) != before) return AssertionFailure() << "Undo doesn't bring back what was before";
    // Equal contents aren't enough: if undo recorded its own changes as a new step, the position
    // would not return to the start.
    if (setup.getUndoPosition() != start) return AssertionFailure() << "Undo makes a step of its own";
    history->redo();
    if (treeHash(setup) != after) return AssertionFailure() << "Redo doesn't bring back what the edit made";
    if (setup.getUndoPosition() != start + 1) return AssertionFailure() << "Redo makes a step of its own";
    return reopensUnmodified(setup);
}

AssertionResult changesNothing(Setup& setup, const std::function<void()>& look) {
    const quor::UndoHandler* const history = setup.getUndoHistory();
    if (!history) return AssertionFailure() << "The setup has no undo history";
    const int position = setup.getUndoPosition();
    // An equal position doesn't prove equal steps: undoing one step and making another ends at the
    // same number. So the stamp is compared too.
    const uint64_t stamp = history->currentStamp();
    const uint64_t hash = treeHash(setup);
    const bool wasModified = setup.isModified();

    look();
    if (treeHash(setup) != hash) return AssertionFailure() << "The setup's contents change";
    if (history->isMacroOpen() || setup.getUndoPosition() != position || history->currentStamp() != stamp)
        return AssertionFailure() << "The undo history changes";
    // Only the change from unmodified to modified fails. A setup that was modified before may stay
    // so.
    if (setup.isModified() && !wasModified) return AssertionFailure() << "The setup counts as modified";
    return AssertionSuccess();
}

namespace {

/// Returns the part of their XML in which two setups begin to differ.
std::string difference(const Setup& before, const Setup& after) {
    const std::string from = Velmora5::storeItemToXml(before.getRoot()->storeItem());
    const std::string to = Velmora5::storeItemToXml(after.getRoot()->storeItem());
    // If one text is the beginning of the other, this is the length of the shorter one, so `start`
    // is never beyond the end of either text.
    const auto common = size_t(std::ranges::mismatch(from, to).in1 - from.begin());
    // Shows up to 300 characters before the difference and 300 from there on. A difference at 1000
    // shows 700 to 1299, and one at 120 shows 0 to 599.
    const size_t start = common < 300 ? 0 : common - 300;
    return ":\n" + from.substr(start, 600) + "\nbecomes\n" + to.substr(start, 600);
}

} // namespace

AssertionResult reopensUnmodified(const Setup& setup) {
    // Cloning corrects the copy as loading a file would. The saved file contains these corrections already,
    // so the copy is checked first.
    const std::shared_ptr<Setup> copy = setup.clone();
    if (copy->isModified())
        return AssertionFailure() << "Opening the setup has to mend it" << difference(setup, *copy);
    const TemporaryFolder folder;
    const quor::String path = withFileExtension(setup, (folder.path / "saved").string());
    copy->saveAs(path);
    const std::shared_ptr<Setup> opened = Setup::openShared(path);
    if (opened->isModified()) return AssertionFailure() << "Opening the saved setup has to mend it";
    // Compares with the copy, since that is what was saved.
    if (treeHash(*opened) != treeHash(*copy))
        return AssertionFailure() << "The setup opens with other contents than were saved";
    return AssertionSuccess();
}
