#pragma once

#include <cstdint>
#include <functional>

#include <gtest/gtest.h>

class Setup;

// What holds for every edit and every page. The setup needs an undo history.
//
//     EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(addButton); }));
//     EXPECT_TRUE(changesNothing(*setup, [&] { panel->setSetup(setup); settle(); }));

/// Equal for setups with equal contents.
uint64_t treeHash(const Setup& setup);

/// Whether the edit changes the setup in one step, undo brings back what was before, redo what was after, and
/// the result `reopensUnmodified`. The edit stays done, but the items that it made or removed have been
/// replaced by new ones: look them up again.
testing::AssertionResult isOneUndoStep(Setup& setup, const std::function<void()>& edit);

/// Whether contents and history stay as they are, as they must when a page is shown or an edit is refused.
testing::AssertionResult changesNothing(Setup& setup, const std::function<void()>& look);

/// Whether a saved copy opens with the same contents, and with nothing to mend. The setup isn't touched.
testing::AssertionResult reopensUnmodified(const Setup& setup);
