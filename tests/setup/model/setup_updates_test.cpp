/*
 * Checks the order in which a setup tells its listeners about updates, delivers node events and
 * runs its checks. The fixture registers itself as both kinds of listener and logs what it hears
 * as lines of text, which tests compare with the expected sequence. A test can also set a reaction
 * that runs inside an event, or plug in a check of its own that inspects or repairs the setup.
 * Closing the outermost bracket sets events and checks going, so results are read after a scope
 * has ended.
 */
#include <functional>
#include <string>
#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/services/known_folders.h"
#include "framework/services/message_suppression.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_check_runs.h"
#include "setup/model/setup_undo_scope.h"
#include "support/temporary_folder.h"

using quor::RCPtr;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class SetupUpdatesTest : public testing::Test,
                         protected OpenSetup,
                         private SetupUpdateListener,
                         private SetupNodeListener {
  protected:
    SetupUpdatesTest() {
        setup->addUpdateListener(this);
        // If it counted twice, each begin and end would be logged twice, and the single removal in
        // the destructor might not match.
        setup->addUpdateListener(this); // must have no effect
        info->addListener(this);
    }
    ~SetupUpdatesTest() override {
        setup->removeUpdateListener(this);
        info->removeListener(this);
    }

    void rename(const char* name) { info->setUtf8(VID_NAME, name); }

    std::vector<std::string> lines;
    std::function<void()> reaction;

  private:
    void onBeginUpdate() override { lines.emplace_back("begin"); }
    void onEndUpdate(bool hadEvents) override { lines.emplace_back(hadEvents ? "end, changed" : "end"); }
    void onNodeEvent(const SetupNodeEvent&) override {
        lines.emplace_back("event");
        // The reaction is emptied before it is called, so it runs for one event only, even if it
        // changes the setup itself. It may assign reaction again from within, because the function
        // being run has been moved out of the member.
        if (reaction) std::exchange(reaction, {})();
    }
};

/// A check that calls a function of the test.
template <SetupCheckKind kind>
class Check final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;
    // Checks are registered by type, so a test cannot hand a function to the object. It goes
    // through this static member instead, and each kind has its own because the class is a
    // template over the kind.
    static inline std::function<void(SetupCheckModel&)> look;
    void run() override { look(model); }
};

template <SetupCheckKind kind>
class PluggedCheck {
  public:
    // The function is stored before the check is registered, since running an empty std::function
    // would throw.
    explicit PluggedCheck(std::function<void(SetupCheckModel&)> look) {
        Check<kind>::look = std::move(look);
        addSetupCheck<Check<kind>>(kind);
    }
    PluggedCheck(const PluggedCheck&) = delete;
    PluggedCheck& operator=(const PluggedCheck&) = delete;
    // Unregisters the check when the test leaves, because its function may refer to local
    // variables of that test.
    ~PluggedCheck() { setSetupCheck(kind, nullptr); }
};

} // namespace

TEST_F(SetupUpdatesTest, TheOutermostBracketTellsAll) {
    setup->beginInsert();
    setup->beginInsert();
    rename("a");
    // Closes only the inner bracket, so the change is still held back and nothing new is logged.
    setup->endInsert();
    EXPECT_THAT(lines, ElementsAre("begin"));
    setup->endInsert();
    // Delivering the events is an update of its own, and so are the checks.
    EXPECT_THAT(lines, ElementsAre("begin", "begin", "event", "end", "end, changed", "begin", "end"));
    lines.clear();
    {
        const SetupUndoScope scope(*setup, "Nothing");
    }
    // A scope without changes delivers no events and starts no checks, so a single pair remains.
    EXPECT_THAT(lines, ElementsAre("begin", "end"));
    lines.clear();
    // An end without a beginning is refused before any listener hears of it.
    EXPECT_THROW(setup->endInsert(), quor::InternalException);
    EXPECT_THAT(lines, IsEmpty());
}

TEST_F(SetupUpdatesTest, WhoHearsOfABeginningHearsOfTheEnd) {
    reaction = [] { throw std::runtime_error("listener"); };
    setup->beginInsert();
    rename("a");
    EXPECT_THROW(setup->endInsert(), std::runtime_error);
    EXPECT_FALSE(setup->isInserting());
    // The log holds one event besides the begins and ends. Taking away that event and the begins
    // leaves the ends, which must be as many as the begins although the listener threw.
    EXPECT_EQ(std::ranges::count(lines, "begin"),
              static_cast<int>(lines.size()) - 1 - std::ranges::count(lines, "begin"));
}

TEST_F(SetupUpdatesTest, RepairsJoinTheStepThatCalledForThem) {
    const PluggedCheck<SetupCheckKind::Units> check([](SetupCheckModel& model) {
        const RCPtr<SetupItem> item = model.getSetup().getInfoItem();
        // The check acts on "bad" alone, so running it again over its own repair changes nothing.
        // After the undo the name is empty, so no new repair gets in the way of redo.
        if (item->getUtf8String(VID_NAME) != "bad") return;
        item->setUtf8(VID_NAME, "mended");
        model.addInfo("Mended", item);
    });
    {
        const SetupUndoScope scope(*setup, "Edit");
        rename("bad");
    }
    EXPECT_EQ(info->getUtf8String(VID_NAME), "mended");
    EXPECT_EQ(history.position(), 1u);
    EXPECT_EQ(setup->getSetupCheck().rowCount(), 1);
    history.undo();
    EXPECT_EQ(info->getUtf8String(VID_NAME), "");
    EXPECT_TRUE(history.canRedo());
}

TEST_F(SetupUpdatesTest, ChecksThatDisagreeComeToAnEnd) {
    // The two checks overwrite each other's name, so there is no state that satisfies both. The
    // setup has to stop repeating them by itself, and the one registered under Logic has the last
    // word.
    const PluggedCheck<SetupCheckKind::Units> first(
        [](SetupCheckModel& model) { model.getSetup().getInfoItem()->setUtf8(VID_NAME, "a"); });
    const PluggedCheck<SetupCheckKind::Logic> second(
        [](SetupCheckModel& model) { model.getSetup().getInfoItem()->setUtf8(VID_NAME, "b"); });
    {
        const SetupUndoScope scope(*setup, "Edit");
        rename("c");
    }
    EXPECT_EQ(info->getUtf8String(VID_NAME), "b");
}

TEST_F(SetupUpdatesTest, ReferencesAreCheckedBeforeARemovalIsTold) {
    const RCPtr<SetupItem> channel = info->appendItem(TID_OUTPUT);
    // Appending the channel was already an update with lines of its own, which do not belong to
    // the sequence below.
    lines.clear();
    const PluggedCheck<SetupCheckKind::References> check(
        [&](SetupCheckModel&) { lines.emplace_back("check"); });
    {
        const SetupUndoScope scope(*setup, "Remove");
        channel->remove();
    }
    // The check runs once before the removal event is delivered and once more in the later round
    // of checks.
    EXPECT_THAT(lines, ElementsAre("begin", "check", "begin", "event", "end", "end, changed", "begin",
                                   "check", "end"));
}

TEST(SetupChecksTest, AFailingCheckIsListedAndTheOthersGoOn) {
    bool fails = true;
    const PluggedCheck<SetupCheckKind::Legacy> failing([&](SetupCheckModel&) {
        if (fails) throw quor::Exception("no such file");
    });
    const PluggedCheck<SetupCheckKind::Gauges> other(
        [](SetupCheckModel& model) { model.addWarning("gauge", {}, false); });
    // Created after both checks are plugged in, so the checks run on creation already fill the two
    // rows. The exception of the first becomes an error row and does not keep the second from
    // running.
    const std::shared_ptr<::Setup> setup = ::Setup::createNew(DISPLAY_JW24);
    SetupCheckModel& model = setup->getSetupCheck();
    ASSERT_EQ(model.rowCount(), 2);
    EXPECT_EQ(model.rows()[0]->message, "no such file");
    EXPECT_EQ(model.rows()[0]->severity, SetupCheckSeverity::Error);
    fails = false;
    runStartupChecks(model);
    EXPECT_EQ(model.rowCount(), 1);
    clearAndRecheck(model);
    EXPECT_EQ(model.rows()[0]->message, "gauge");
}

TEST_F(SetupUpdatesTest, ADraggedValueIsOneStep) {
    {
        const SetupDragStep drag(*setup);
        for (const char* name : {"a", "b", "c"}) {
            const SetupUndoScope scope(*setup, quor::String("Set limit to ") + name);
            rename(name);
        }
        // Amends the step while the drag is still open. Its own event is held until this scope
        // closes, so the count below is three, one for each rename, and not four.
        const SetupUndoScope upkeep(*setup, SetupUndoScope::Mode::Amend);
        info->setInteger(VID_IDNUM, 1);
        EXPECT_EQ(std::ranges::count(lines, "event"), 3);
    }
    EXPECT_EQ(history.position(), 1u);
    // Takes the name of the last scope in the drag, while undo goes back to the state before the
    // first.
    EXPECT_EQ(history.getText(quor::ModelIndex(1, 0)), "Set limit to c");
    {
        const SetupDragStep nothing(*setup);
    }
    EXPECT_EQ(history.position(), 1u);
    history.undo();
    EXPECT_EQ(info->getUtf8String(VID_NAME), "");
}

TEST_F(SetupUpdatesTest, EventsWithoutEndLeaveACopy) {
    const TemporaryFolder folder;
    const quor::MessageSuppression quiet;
    quor::overrideKnownFolder(quor::ProgramFolder::Documents, folder.path.string());
    const std::function<void()> answer = [&] {
        // The listener empties reaction before calling it, so it is set again here to keep events
        // coming without end. The name alternates between "a" and "b" so that each round is a real
        // change.
        reaction = answer;
        rename(setup->getInfoItem()->getUtf8String(VID_NAME) == "a" ? "b" : "a");
    };
    reaction = answer;
    // The statement runs in a child process that must abort. The setup in this process stays as it
    // was, and only the backup file in the temporary folder carries the result over.
    EXPECT_EXIT(
        {
            const SetupUndoScope scope(*setup, "Edit");
            rename("a");
        },
        testing::KilledBySignal(SIGABRT), "");
    const quor::String backup =
        quor::getAppDataFolder(quor::ProgramFolder::Documents, false) + "/backup.jw24.qvn";
    EXPECT_FALSE(::Setup::openShared(backup)->getInfoItem()->getUtf8String(VID_NAME).empty());
    quor::overrideKnownFolder(quor::ProgramFolder::Documents, {});
}

TEST_F(SetupUpdatesTest, ChecksGoOnAfterOneWasInterrupted) {
    static int runs = 0;
    struct Interruption {};
    Check<SetupCheckKind::Logic>::look = [](SetupCheckModel&) {
        // This type does not derive from std::exception, so it passes through the check run to the
        // caller instead of becoming a row in the list.
        if (++runs == 1) throw Interruption();
    };
    addSetupCheck<Check<SetupCheckKind::Logic>>(SetupCheckKind::Logic);
    const auto edit = [&](const char* name) {
        SetupUndoScope scope(*setup, "Rename");
        rename(name);
        // Ends the scope explicitly so that the exception can reach the caller. Destructors are
        // noexcept by default, and throwing from one would terminate the program.
        scope.end();
    };
    EXPECT_THROW(edit("a"), Interruption);
    edit("b");
    // The second edit must run the check again, so the interrupted run may not leave the checks
    // marked as busy.
    EXPECT_EQ(runs, 2);
    setSetupCheck(SetupCheckKind::Logic, nullptr);
}
