/*
 * Checks how undo scopes group changes into history steps. A scope opens a step, nested scopes
 * join the outermost one, and the step is complete when that scope is destroyed, so the tests use
 * inner blocks and look at the history after them. Other modes amend the latest step or wait until
 * told to, and NoUndoScope keeps changes out of the history.
 */
#include "setup/model/setup_undo_scope.h"

#include <gtest/gtest.h>

#include "setup/model/open_setup.h"

namespace {

class SetupUndoScopeTest : public testing::Test, protected OpenSetup {
  protected:
    void rename(const char* name) { info->setUtf8(VID_NAME, name); }
    std::string name() const { return info->getUtf8String(VID_NAME); }
    // Row 1 is the first step, so a row matches the history position reached after that step.
    std::string step(int row) const { return history.getText(quor::ModelIndex(row, 0)).toUtf8(); }
};

} // namespace

TEST_F(SetupUndoScopeTest, InnerScopesBelongToTheOuterStep) {
    {
        SetupUndoScope outer(*setup, "Outer");
        rename("a");
        {
            const SetupUndoScope inner(*info, "Inner");
            info->appendItem(TID_GROUP);
        }
        outer.setName("Renamed");
    }
    EXPECT_EQ(history.position(), 1u);
    EXPECT_EQ(step(1), "Renamed");
    history.undo();
    EXPECT_FALSE(setup->isModified());
}

TEST_F(SetupUndoScopeTest, CancellingUndoesTheScopeAlone) {
    {
        const SetupUndoScope outer(*setup, "Outer");
        rename("a");
        SetupUndoScope inner(*setup, "Inner");
        rename("b");
        info->appendItem(TID_GROUP);
        // Cancelling takes back "b" and the group but keeps "a", which the outer scope changed
        // before the inner one opened. The cancelled part must not be offered for redo either.
        inner.cancel();
        EXPECT_EQ(name(), "a");
        EXPECT_EQ(info->itemCount(TID_GROUP), 0u);
    }
    EXPECT_EQ(history.position(), 1u);
    EXPECT_FALSE(history.canRedo());
    EXPECT_EQ(name(), "a");
    EXPECT_FALSE(setup->isInserting());
}

TEST_F(SetupUndoScopeTest, AutomaticChangesJoinTheLastStep) {
    {
        const SetupUndoScope scope(*setup, "User's");
        rename("a");
    }
    {
        SetupUndoScope dormant(*setup, SetupUndoScope::Mode::Dormant);
        EXPECT_FALSE(history.isMacroOpen());
        // A dormant scope opens no macro until amend() is called. From then on its changes go into
        // the step before it, so a single undo removes the group too.
        dormant.amend();
        info->appendItem(TID_GROUP);
    }
    EXPECT_EQ(history.position(), 1u);
    history.undo();
    EXPECT_EQ(info->itemCount(TID_GROUP), 0u);
}

TEST_F(SetupUndoScopeTest, AutomaticChangesBeforeTheFirstStepCannotBeUndone) {
    {
        const SetupUndoScope scope(*setup, SetupUndoScope::Mode::Amend);
        rename("a");
    }
    // There is no earlier step to join, so the change stays in the setup without a step that could
    // undo it.
    EXPECT_EQ(history.position(), 0u);
    EXPECT_EQ(name(), "a");
    EXPECT_TRUE(setup->isModified());
}

TEST_F(SetupUndoScopeTest, ChangesMayLeaveNoStep) {
    {
        const NoUndoScope outer(*setup);
        const NoUndoScope inner(*setup);
        const SetupUndoScope scope(*setup, "Not recorded");
        rename("a");
    }
    EXPECT_EQ(history.position(), 0u);
    EXPECT_TRUE(setup->isModified());
    // Both suppressing scopes have ended, so recording must work again. Had the nested pair been
    // miscounted, no macro would open here.
    const SetupUndoScope scope(*setup, "Recorded");
    EXPECT_TRUE(history.isMacroOpen());
}

TEST_F(SetupUndoScopeTest, ASetupIsATargetOfEditsThatDoNotKnowIt) {
    SetupUndoTarget target(*setup);
    {
        // The step is closed when this pointer is destroyed at the end of the block, so its name
        // may still be set after the edit.
        const std::unique_ptr<quor::UndoStep> edit = target.openUndoStep();
        rename("a");
        edit->setName("Edit");
    }
    EXPECT_EQ(step(1), "Edit");
}

TEST_F(SetupUndoScopeTest, AnAmendmentThatShiftsItemsEndsRedo) {
    {
        const SetupUndoScope scope(*setup, "Add");
        for (const char* name : {"A", "B", "C"}) info->appendItem(TID_GROUP)->setUtf8(VID_NAME, name);
    }
    // Leaves A, C as a second step, and the undo brings back A, B, C with a redo that removes
    // index 1. If an amendment then removes A, index 1 is C and no longer B, so that redo would
    // hit the wrong item and has to be dropped.
    info->removeItemAt(TID_GROUP, 1);
    history.undo();
    {
        const SetupUndoScope scope(*setup, SetupUndoScope::Mode::Amend);
        rename("values shift nothing");
    }
    EXPECT_TRUE(history.canRedo());
    {
        SetupUndoScope scope(*setup, SetupUndoScope::Mode::Amend);
        info->removeItemAt(TID_GROUP, 0);
        // The cancelled removal puts A back at index 0, so the positions fit the redo step again
        // and it may stay.
        scope.cancel();
    }
    EXPECT_TRUE(history.canRedo());
    {
        const SetupUndoScope scope(*setup, SetupUndoScope::Mode::Amend);
        info->removeItemAt(TID_GROUP, 0);
    }
    EXPECT_FALSE(history.canRedo());
    history.undo();
    EXPECT_EQ(info->itemCount(TID_GROUP), 0u);
}
