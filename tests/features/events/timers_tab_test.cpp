/*
 * Works the timers tab through its controls and checks both what reaches the setup and what the
 * tab shows. The fixture opens a tab on the timer Stint; tests click or type, call settle() so
 * that the windows catch up, and then read the stored settings or the controls. Entering a value
 * or choosing a kind should make one undo step, while merely showing or refreshing should write
 * nothing. Answers to dialogs are registered before the call that opens them, since that call
 * returns only after the dialog has closed.
 */
#include "features/events/timers_tab.h"

#include "features/events/distance_timer_dialog.h"
#include "features/events/event_window_test.h"
#include "features/events/speed_timer_dialog.h"
#include "features/events/timer_editor.h"
#include "setup/pickers/channel_picker.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/hyperlink.h"
#include "widgets/inputs/radio_button.h"

namespace {

class TimersTabs : public EventWindowTest {
  protected:
    explicit TimersTabs(uint16_t displayType = DISPLAY_JW24) : EventWindowTest(displayType) { open(); }

    // Opens a new tab and makes it the current one. Tests can call it again, as the one for both
    // themes does.
    void open() {
        tab = new TimersTab(frame);
        EXPECT_TRUE(changesNothing(*setup, [&] {
            tab->setSetup(setup);
            EXPECT_TRUE(tab->showNode(item("Stint")));
            settle();
        }));
    }
    const TimerEditor::Controls& fields() const { return tab->editor->controls(); }
    TimerSettings stored() { return TimerSettings::read(channel("Stint")); }
    // Hides the function of the same name in EventSetup that sets triggers, so tests have to call
    // that one as EventSetup::choose.
    void choose(qwx::RadioButton* kind) {
        click(*kind, {10, 10});
        settle();
    }
    // Replaces the text without committing it, which leaves the field in the state of a user who
    // is still typing. The focus has to settle before the text is selected.
    void typeInto(qwx::TextEdit* edit, const char* text) {
        edit->SetFocus();
        settle();
        edit->SelectAll();
        type(text);
    }
    void enter(qwx::TextEdit* edit, const char* text) {
        typeInto(edit, text);
        press(WXK_RETURN);
        settle();
    }
    std::vector<int> shownRows() const {
        std::vector<int> rows;
        for (const Effect effect : timerEffects)
            if (tab->editor->triggerRow(effect).isRowShown()) rows.push_back(int(effect));
        return rows;
    }
    // The handler runs after this function has returned, so it holds its own copy of the picture
    // name. The picture is taken before accept() closes the dialog.
    void acceptNextDialog(const std::string& pictureName = {}) {
        inNextDialog([this, pictureName](wxDialog& dialog) {
            if (!pictureName.empty()) keepPicture(dialog, pictureName);
            dynamic_cast<qwx::Dialog&>(dialog).accept();
        });
    }

    TimersTab* tab = nullptr;
};

TEST_F(TimersTabs, ShowWhatEachKindHas) {
    // A new Stint is a stopwatch, so the tab begins with the triggers of that kind and without
    // fields for a start time or an input.
    EXPECT_EQ(shownRows(), (std::vector{0, 1, 2, 19, 17}));
    EXPECT_FALSE(fields().hours->IsShown() || fields().input->IsShown());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { choose(fields().countDown); }));
    settle();
    EXPECT_EQ(shownRows(), (std::vector{0, 1, 2, 17, 3, 4}));
    EXPECT_TRUE(fields().hours->IsShown() && fields().adjustDelta->IsShown());
    // The step is stored as 1000 milliseconds and shown in seconds.
    EXPECT_EQ(fields().adjustDelta->text(), "1");
    choose(fields().performance);
    EXPECT_EQ(shownRows(), std::vector{2});
    EXPECT_TRUE(fields().input->IsShown() && !fields().hours->IsShown());
    EXPECT_EQ(fields().startComparator->GetValue(), L">= (Greater than or equal to)");

    history.undo();
    settle();
    // The undo happens outside the tab, and the radio buttons have to follow it.
    EXPECT_TRUE(fields().countDown->GetValue());
    // Sets the trigger directly in the setup, so the link text below shows that the row is
    // refreshed from there.
    EventSetup::choose(2, Effect::Start, {upClick});
    settle();
    EXPECT_EQ(tab->editor->triggerRow(Effect::Start).link().GetLabel(), L"Screen 2: Up Button [Click]");

    // With no channel selected the editor stays in place but is disabled and shows neither rows
    // nor a name.
    tab->channelList->selectChannels({});
    settle();
    EXPECT_FALSE(tab->editor->IsEnabled());
    EXPECT_EQ(shownRows(), std::vector<int>{});
    EXPECT_EQ(fields().name->text(), "");
}

TEST_F(TimersTabs, LoseWhatAnotherKindLacksUntilThatIsUndone) {
    choose(fields().countDown);
    EventSetup::choose(2, Effect::Start, {upClick}, {"Hot"});
    settle();
    const uint64_t former = treeHash(*setup);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { choose(fields().performance); }));
    EXPECT_EQ(keysInUse(), 0);
    // Choosing the former kind again does not bring back the trigger lost with it. Only undoing
    // both changes of kind does, including the key for Hot.
    choose(fields().countDown);
    EXPECT_EQ(summary(Effect::Start), "");
    for (int step = 0; step < 2; ++step) history.undo();
    EXPECT_EQ(treeHash(*setup), former);
}

TEST_F(TimersTabs, WriteWhatIsEnteredAsFarAsItFits) {
    choose(fields().countDown);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { enter(fields().hours, "300"); }));
    settle();
    EXPECT_EQ(stored().hours, 255);
    // 999 is limited to 255, which is stored already. Nothing changes in the setup, yet the field
    // still has to replace the typed 999.
    enter(fields().hours, "999");
    EXPECT_EQ(fields().hours->text(), "255");
    enter(fields().milliseconds, "70000");
    EXPECT_EQ(stored().milliseconds, 65535);
    // A comma is accepted as the decimal separator: 1,01 seconds are 1010 milliseconds.
    enter(fields().adjustDelta, "1,01");
    EXPECT_EQ(stored().adjustDelta, 1010);

    // The minutes are typed but not committed when another edit changes the seconds. The refresh
    // must show the new 30 and leave the unfinished 12 alone; leaving the field with Tab then
    // stores it.
    typeInto(fields().minutes, "12");
    TimerSettings elsewhere = stored();
    elsewhere.seconds = 30;
    elsewhere.write(channel("Stint"));
    settle();
    EXPECT_EQ(fields().minutes->text(), "12");
    EXPECT_EQ(fields().seconds->text(), "30");
    press(WXK_TAB);
    EXPECT_EQ(stored().minutes, 12);
}

TEST_F(TimersTabs, ShowWhatUndoBringsBackAlsoWhereTheUserHasTyped) {
    choose(fields().countDown);
    enter(fields().adjustDelta, "5");
    // The 7 never reaches the setup. Undo takes away the stored 5, and the field has to show 1
    // again although it was typed into.
    typeInto(fields().adjustDelta, "7");
    fields().adjustDelta->takeBack();
    setup->getUndoHistory()->undo();
    settle();
    EXPECT_EQ(fields().adjustDelta->text(), "1");
}

TEST_F(TimersTabs, GiveNoOtherTimerWhatWasTypedForOne) {
    choose(fields().countDown);
    UnifiedChannel& other = add(ChannelKind::Stopwatch, "Pit");
    TimerSettings{.kind = TimerKind::CountDown}.write(other);
    settle();
    // The 7 is meant for Stint and still pending when the tab turns to Pit.
    typeInto(fields().adjustDelta, "7");
    EXPECT_TRUE(changesNothing(*setup, [&] {
        tab->showNode(other.item());
        settle();
        EXPECT_EQ(fields().adjustDelta->text(), "1");
        // A validation must find nothing left to commit, or the 7 would end up in the wrong timer.
        fields().adjustDelta->Validate();
    }));
}

TEST_F(TimersTabs, RenameTheirTimerUnlessTheNameIsTaken) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { enter(fields().name, "Run"); }));
    settle();
    ASSERT_TRUE(item("Run"));
    // The taken name "Hot" brings up a native message box. Its answer has to be arranged first, as
    // the box would otherwise wait for a user.
    answerNextNativeDialog(GTK_RESPONSE_OK);
    EXPECT_TRUE(changesNothing(*setup, [&] { fields().name->committed.emit("Hot"); }));
    EXPECT_EQ(fields().name->text(), "Run");
}

TEST_F(TimersTabs, EditAPerformanceTimer) {
    choose(fields().performance);
    fields().input->setChannel(&add(ChannelKind::Scalar, "Wheel"));
    fields().startCondition->setChannel(&add(ChannelKind::Scalar, "Armed"));
    fields().inputUnits->setUnit({"km/h", "speed"});
    fields().startComparator->selectValue(Comparator::Less);
    fields().stopComparator->selectValue(Comparator::NotEqual);
    fields().operation->selectValue(TimerOperation::Integrated);
    enter(fields().startLimit, "5");
    enter(fields().stopLimit, "80");
    const Item timer = item("Stint");
    // The input is reference 1 and the start condition reference 2. The numbers below are the
    // stored forms of Less, NotEqual and Integrated, so a change to those values would show here.
    EXPECT_EQ(timer->getReference(1), item("Wheel"));
    EXPECT_EQ(timer->getReference(2), item("Armed"));
    EXPECT_EQ(timer->getInteger(VID_COMPARATOR), 1u);
    EXPECT_EQ(timer->getInteger(VID_COMPARATOR2), 4u);
    EXPECT_EQ(timer->getInteger(VID_OPERATOR), 41u);
    EXPECT_EQ(timer->getValueOr<double>(VID_LOW, 0), 5);
    EXPECT_EQ(timer->getValueOr<double>(VID_HIGH, 0), 80);
    EXPECT_EQ(fields().valueUnits->GetLabel(), L"∫km/h");

    channel("Wheel").remove();
    // The tab empties its input field but must not write that back. The stored reference is what
    // lets the field find Wheel again after the undo.
    EXPECT_TRUE(changesNothing(*setup, [&] { settle(); }));
    EXPECT_FALSE(fields().input->channel());
    history.undo();
    EXPECT_TRUE(changesNothing(*setup, [&] { settle(); }));
    EXPECT_EQ(fields().input->channel(), &channel("Wheel"));
}

TEST_F(TimersTabs, ShowTheUnitsOfTheInputBehindLimits) {
    choose(fields().performance);
    UnifiedChannel& wheel = add(ChannelKind::Scalar, "Wheel");
    // No unit is chosen in the tab. It comes from the sensor units that Wheel passes through, and
    // is shown under the name km/h.
    wheel.setSensorUnits({"kph", "speed"}); // another name of km/h
    wheel.setUnitsMode(ChannelUnitsMode::PassThrough);
    fields().input->setChannel(&wheel);
    settle();
    EXPECT_EQ(fields().valueUnits->GetLabel(), L"km/h");
    EXPECT_EQ(fields().startLimit->endText(), "km/h");
    EXPECT_EQ(fields().stopLimit->endText(), "km/h");
}

TEST_F(TimersTabs, BeginQuickSetupsWithAQuarterMileAndSixtyMilesAnHour) {
    choose(fields().performance);
    inNextDialog([](wxDialog& dialog) { dynamic_cast<qwx::Dialog&>(dialog).cancel(); });
    // A cancelled dialog must leave neither a change nor an undo step.
    EXPECT_TRUE(changesNothing(*setup, [&] { tab->editor->setUpSpeedTimer(); }));

    // The dialogs are accepted as they open, so the values below are their starting values: a
    // quarter mile, then 0 to 60 mph.
    acceptNextDialog();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { tab->editor->setUpDistanceTimer(); }));
    settle();
    EXPECT_EQ(stored().stopLimit, 0.25);
    // The input is in miles per second so that adding up over seconds gives miles, the unit shown.
    EXPECT_EQ(stored().inputUnits.toText(), "speed:mi/s");
    EXPECT_EQ(fields().valueUnits->GetLabel(), L"mi");

    acceptNextDialog();
    tab->editor->setUpSpeedTimer();
    settle();
    EXPECT_EQ(history.getText(history.currentIndex()), "Configure Speed Timer");
    // Greater belongs to a start from 0, as for configureSpeedTimer.
    EXPECT_EQ(fields().startComparator->value(), Comparator::Greater);
    EXPECT_EQ(fields().stopLimit->value(), 60);
    EXPECT_EQ(fields().valueUnits->GetLabel(), L"mph");
}

TEST_F(TimersTabs, AreShownInBothThemes) {
    inBothThemes([this](const std::string& ending) {
        // Each theme gets a fresh tab, and the ending keeps the pictures of both themes apart.
        open();
        choose(fields().countDown);
        EventSetup::choose(1, Effect::Start, {upClick, upHold, selectLongClick}, {"Hot", "Dry"});
        EventSetup::choose(0, Effect::Reset, {upHold});
        settle();
        keepPicture(*tab, "timers_countdown" + ending);
        choose(fields().performance);
        // Each call answers just one dialog, so it is repeated before the second quick setup.
        acceptNextDialog("speed_timer" + ending);
        tab->editor->setUpSpeedTimer();
        acceptNextDialog("distance_timer" + ending);
        tab->editor->setUpDistanceTimer();
        settle();
        keepPicture(*tab, "timers_performance" + ending);
    });
}

// Runs the same fixture on the display whose triggers apply to all screens.
class TimersTabsForAllScreens : public TimersTabs {
  protected:
    TimersTabsForAllScreens() : TimersTabs(DISPLAY_KLX_JW7) {}
};

TEST_F(TimersTabsForAllScreens, KeepNameKindAndTriggersOfPredefinedTimers) {
    click(*findIn<qwx::CheckBox>(*tab->channelList), {10, 10});
    ASSERT_TRUE(tab->showNode(item("Count Down Timer")));
    settle();
    // The name and kind of a predefined timer are fixed; its start time can still be edited.
    EXPECT_FALSE(fields().name->IsEditable() || fields().stopwatch->IsEnabled());
    EXPECT_TRUE(fields().hours->IsShown() && !fields().adjustDelta->IsShown());
    // Only the triggers 0 and 2 are offered here, while a count down made by the user on the same
    // display has 0, 1, 2 and 17, as checked at the end.
    EXPECT_EQ(shownRows(), (std::vector{0, 2}));
    keepPicture(*tab, "timers_predefined");

    tab->showNode(item("Stint"));
    settle();
    choose(fields().countDown);
    EXPECT_EQ(shownRows(), (std::vector{0, 1, 2, 17}));
}

} // namespace
