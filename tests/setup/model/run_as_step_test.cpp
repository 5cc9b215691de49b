/*
 * Checks that runAsStep turns a group of changes into one undo step and takes all of them back
 * when the function throws, before passing the exception on. This must hold inside another step
 * and for a setup without a history.
 */
#include "setup/model/run_as_step.h"

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/model/open_setup.h"

namespace {

class ChangesAsSteps : public testing::Test, protected OpenSetup {
  protected:
    void failHalfWay() {
        const auto change = [&] {
            // Makes two changes of different sorts before throwing, so that there is something to
            // take back.
            info->appendItem(TID_GAUGE);
            info->setString(VID_NAME, "Half");
            throw quor::Exception("Refused");
        };
        EXPECT_THROW(runAsStep(*setup, "Fail", change), quor::Exception);
        EXPECT_EQ(info->itemCount(TID_GAUGE), 0u);
    }
    std::string name() const { return info->getString(VID_NAME).toUtf8(); }
};

TEST_F(ChangesAsSteps, AFailureLeavesSetupAndHistoryAsTheyWere) {
    const std::string first = name();
    EXPECT_TRUE(runAsStep(*setup, "Rename", [&] { return info->setString(VID_NAME, "Race"); }));
    // Leaves a step to redo, which the failure that follows must not discard.
    history.undo();
    failHalfWay();
    EXPECT_EQ(name(), first);
    EXPECT_FALSE(setup->isModified());
    EXPECT_FALSE(history.canUndo());
    history.redo();
    EXPECT_EQ(name(), "Race");
}

TEST_F(ChangesAsSteps, AnInnerOneTakesBackOnlyItsOwn) {
    runAsStep(*setup, "Rename", [&] {
        info->setString(VID_NAME, "Race");
        failHalfWay();
    });
    EXPECT_EQ(name(), "Race");
    // The outer change counts as one step, and the failed inner one adds none.
    EXPECT_EQ(history.position(), 1u);
}

TEST_F(ChangesAsSteps, NeedNoHistory) {
    // The leading colons are needed because testing::Test has a member called Setup that hides the
    // class in here.
    const std::shared_ptr<::Setup> unwatched = ::Setup::createNew(DISPLAY_JW24);
    const auto fail = [&] {
        unwatched->getInfoItem()->setString(VID_NAME, "Half");
        throw quor::Exception("Refused");
    };
    runAsStep(*unwatched, "Rename", [&] { unwatched->getInfoItem()->setString(VID_NAME, "Race"); });
    EXPECT_THROW(runAsStep(*unwatched, "Fail", fail), quor::Exception);
    // The rename that succeeded stays and only the failed one is taken back, even with no history
    // to undo it.
    EXPECT_EQ(unwatched->getInfoItem()->getString(VID_NAME), "Race");
    EXPECT_EQ(unwatched->getUndoHistory(), nullptr);
}

} // namespace
