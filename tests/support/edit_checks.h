#pragma once

#include <cstdint>
#include <functional>

#include <gtest/gtest.h>

class Setup;

// Checks that hold for every edit and every page. The setup needs an undo history.
//
//     EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(addButton); }));
//     EXPECT_TRUE(changesNothing(*setup, [&] { panel->setSetup(setup); settle(); }));

/// Returns equal numbers for setups with equal contents.
uint64_t treeHash(const Setup& setup);

/// True if the edit changes the setup in one step, undo restores the old contents, redo restores the new
/// ones, and the result passes `reopensUnmodified`. The edit stays done, but new objects have replaced the
/// items that it added: look them up again.
testing::AssertionResult isOneUndoStep(Setup& setup, const std::function<void()>& edit);

/// True if the contents and the history stay as they are. This is required when a page is shown, or an edit
/// is refused.
testing::AssertionResult changesNothing(Setup& setup, const std::function<void()>& look);

/// True if a saved copy opens with the same contents, and without corrections. The setup itself isn't
/// changed.
testing::AssertionResult reopensUnmodified(const Setup& setup);
