/*
 * Checks the list of messages that setup checks report. Each check runs through the model, which
 * notes the running check as the owner of what it adds and drops that check's old messages when a
 * new run no longer tells them. Mended and informational messages stay, as do those added ad hoc,
 * until the list is cleared or their rows are erased. The tests use small checks whose findings
 * are set just before each run.
 */
#include "setup/model/setup_check_model.h"

#include <functional>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"

using testing::ElementsAre;

namespace {

/// A check that calls a function of the test.
template <int number>
class Check final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;
    // Must be set before the check runs, since calling an empty std::function throws.
    std::function<void(SetupCheckModel&)> finding;
    void run() override { finding(model); }
};

class SetupCheckModelTest : public testing::Test, protected OpenSetup {
  protected:
    SetupCheckModel& model = setup->getSetupCheck();

    template <int number>
    void run(std::function<void(SetupCheckModel&)> finding) {
        // The model keeps one object for each check type, so the function set here is the one that
        // runCheck calls. Different numbers make different types and thus separate checks.
        model.algorithm<Check<number>>().finding = std::move(finding);
        model.runCheck<Check<number>>();
    }
    std::vector<std::string> messages() const {
        std::vector<std::string> texts;
        for (const auto& item : model.rows()) texts.push_back(item->message.toUtf8());
        return texts;
    }
};

// A run that reports nothing, used to let the old messages of a check go.
const auto nothing = [](SetupCheckModel&) {};

} // namespace

TEST_F(SetupCheckModelTest, OnlyWhatWasMendedOutlivesTheNextRun) {
    run<1>([](SetupCheckModel& list) {
        list.addError("open", {}, false);
        list.addError("open", {}, false);
        list.addWarning("open", {}, false);
        list.addWarning("mended", {}, true);
        list.addInfo("told", {});
    });
    run<2>([](SetupCheckModel& list) { list.addError("other", {}, false); });
    model.addAdhocError("import");
    // The repeated error is listed once, but the warning with the same text has a row of its own
    // because its severity differs.
    EXPECT_THAT(messages(), ElementsAre("open", "open", "mended", "told", "other", "import"));
    EXPECT_EQ(model.getText(quor::ModelIndex(1, 0)), "Warning");
    run<1>(nothing);
    EXPECT_THAT(messages(), ElementsAre("mended", "told", "other", "import"));
    model.clear();
    EXPECT_EQ(model.rowCount(), 0);
}

TEST_F(SetupCheckModelTest, WhatWasMendedStaysWhateverIsUndone) {
    model.setLive(true);
    for (const char* const text : {"first", "second", "first"}) {
        const SetupUndoScope scope(*setup, "Edit");
        const quor::RCPtr<SetupItem> channel = info->appendItem(TID_OUTPUT);
        // The message points at a channel that undoing removes again. The third round repeats the
        // first text and adds no row.
        run<1>([&](SetupCheckModel& list) { list.addWarning(text, channel, true); });
    }
    for (const int position : {0, 2}) {
        history.moveTo(position);
        EXPECT_THAT(messages(), ElementsAre("first", "second"));
    }
}

TEST_F(SetupCheckModelTest, AMessageBelongsToTheCheckThatToldItLast) {
    const auto find = [](SetupCheckModel& list) { list.addError("same", {}, false); };
    run<1>(find);
    run<2>(find);
    // The second check told the message last and now owns it, so an empty run of the first must
    // not remove it.
    run<1>(nothing);
    EXPECT_THAT(messages(), ElementsAre("same"));
    run<2>(nothing);
    EXPECT_THAT(messages(), ElementsAre());
}

TEST_F(SetupCheckModelTest, MessagesLeaveWhenTheOutermostScopeEnds) {
    run<1>([](SetupCheckModel& list) { list.addError("old", {}, false); });
    {
        // Inside this outer scope the empty run has finished, yet the old message stays until the
        // scope itself ends.
        const SetupCheckUpdateScope scope(model, model.algorithm<Check<2>>());
        run<1>(nothing);
        EXPECT_THAT(messages(), ElementsAre("old"));
    }
    EXPECT_THAT(messages(), ElementsAre());
}

TEST_F(SetupCheckModelTest, MessagesAreCountedAndCanBeToldAgainOnceTheirRowsAreGone) {
    for (int time = 0; time < 2; ++time) {
        model.addAdhocError("file");
        model.addAdhocError("font");
        model.addAdhocInfo("file");
        // Errors are counted at index 1 and informational messages at index 3.
        EXPECT_THAT(model.countBySeverity(), ElementsAre(0, 2, 0, 1, 0));
        EXPECT_FALSE(model.getValue(quor::ModelIndex(0, 0), quor::ValueRole::Icon).isEmpty());
        // Rows move up after each removal, so erasing row 0 three times empties the list. The
        // second round then shows that the same messages are accepted again.
        for (int row = 0; row < 3; ++row) model.eraseRow(0);
    }
}

TEST_F(SetupCheckModelTest, ReportsNeedACheck) {
    EXPECT_THROW(model.addInfo("lost", {}), quor::InternalException);
    EXPECT_THROW(model.endUpdate(model.algorithm<Check<1>>()), quor::InternalException);
    EXPECT_THROW(run<1>([](SetupCheckModel&) { throw std::runtime_error("check"); }), std::runtime_error);
    // The exception from the check must not leave it marked as running, so asking for the current
    // one fails again.
    EXPECT_THROW(model.currentAlgorithm(), quor::InternalException);
}
