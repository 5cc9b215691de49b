/*
 * Checks that a notice appears over a grid while its model has no rows, goes when a row arrives
 * and returns when the model is cleared. It must also stay within the viewport when the window is
 * too narrow for its text on one line.
 */
#include "widgets/grid/empty_notice.h"

#include "framework/models/standard_item_model.h"
#include "support/window_test.h"
#include "widgets/grid/model_grid.h"

namespace {

using EmptyNotices = WindowTest;

TEST_F(EmptyNotices, StandOverTheCellsWhileThereAreNone) {
    quor::StandardItemModel model;
    auto* const grid = new qwx::ModelGridAuto(frame);
    grid->setModel(&model);
    auto* const notice = new qwx::EmptyNotice(
        *grid, "No tracks yet. Read them from a display, or put track files into the folder.");
    settle();
    EXPECT_TRUE(runUntil([&] { return notice->IsShown(); }));
    for (const int width : {800, 160}) {
        frame->SetClientSize(width, 300);
        EXPECT_TRUE(runUntil([&] { return grid->GetClientSize().x == width; }));
        EXPECT_TRUE(grid->viewport().GetRect().Contains(notice->GetRect())) << width;
    }
    model.append(quor::RCPtr(new quor::StandardModelItem("Le Mans")));
    EXPECT_TRUE(runUntil([&] { return !notice->IsShown(); }));
    model.clear();
    EXPECT_TRUE(runUntil([&] { return notice->IsShown(); }));
    // The model dies with this function, but the grid belongs to the frame and lives on, so it has
    // to let go first.
    grid->setModel(nullptr);
}

} // namespace
