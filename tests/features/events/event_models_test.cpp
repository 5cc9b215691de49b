/*
 * Checks the models behind the events page on a real setup: the list of actions, the effects on
 * offer, and the effects chosen for one action on one screen. A test picks screen and action with
 * show, looks effects up among the offered ones and hands them to the model of chosen effects,
 * which writes them to the setup. Results are read back as plain texts, while helpers compare the
 * setup before and after an edit to tell one undo step from no change. The last test mixes edits
 * through this model with edits through the trigger choice and compares both with a plain list.
 */
#include <fstream>
#include <random>

#include "features/events/event_effect_selected_model.h"
#include "features/events/event_setup.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/store/item_xml.h"
#include "support/printed_by.h"
#include "support/temporary_folder.h"

namespace {

using Texts = EventSetup::Texts;

Texts textsOf(const quor::Model& model) {
    Texts texts;
    for (int row = 0; row < model.rowCount(); ++row)
        texts.push_back(model.getText(model.index(row, 0)).toUtf8());
    return texts;
}

quor::ModelSelection selectionOf(std::initializer_list<int> rows) {
    quor::ModelSelection selection;
    for (const int row : rows) selection.add(quor::ModelIndex(row, 0));
    return selection;
}

// Connects three models to the setup of the base, which has to exist first. Tests start on screen
// 1 with the click of Up as the action, unless they call show again.
struct EventModels : EventSetup {
    explicit EventModels(uint16_t displayType = DISPLAY_JW24) : EventSetup(displayType) {
        actions.setSetup(setup);
        offered.setSetup(setup);
        effects.setSetup(setup);
        show(1, {EventKey::Up, EventKind::Click, nullptr});
    }

    EventActionModel actions;
    EventEffectModel offered;
    EventEffectSelectedModel effects;

    // The models of actions and of chosen effects each keep a screen of their own, so both have to
    // be moved together. The offered effects depend on no screen.
    void show(uint16_t screen, const EventActionEntry& action) {
        actions.setScreen(screen);
        effects.setScreen(screen);
        effects.setAction(action);
    }
    EventActionEntry actionOf(const char* name) const { return {.channel = item(name)}; }
    // Looks each text up among the offered rows and passes the entries on in a single call, in the
    // given order, so that a test can expect one undo step for the whole list.
    void addEffects(const Texts& texts) {
        std::vector<EventEffectEntry> entries;
        for (const std::string& text : texts)
            entries.push_back(offered.rows().at(offered.find(text, quor::ValueRole::Text, true).row()));
        effects.addEffects(entries);
    }
    // The stored priority has to equal the row, counted from 0 without gaps, also after effects
    // were moved or erased.
    bool isNumbered() const {
        for (int row = 0; row < effects.rowCount(); ++row)
            if (effects.rows()[row].event->getInteger(VID_PRIORITY) != uint64_t(row)) return false;
        return true;
    }
};

class EventEffects : public testing::Test, protected EventModels {};

TEST(EventTexts, TellWhatAChannelIsWhoseNameDoesNot) {
    const EventModels trips(DISPLAY_JW6);
    const quor::ModelIndex effect = trips.offered.find("RawFzIntTrip : stop", quor::ValueRole::Text, true);
    EXPECT_EQ(trips.offered.getText(effect, quor::ValueRole::SecondText), "Freeze: IntTripRaw");
}

TEST(EventTexts, NameEveryEffect) {
    // The position in this array is the numeric effect code, so entries must not be reordered.
    // Code 6 gives "Open screen X", for example, and code 34, the last one, gives the bare name.
    const char* const expected[] = {"X : start",
                                    "X : stop",
                                    "X : reset",
                                    "X : increase",
                                    "X : decrease",
                                    "Revert to switch screen",
                                    "Open screen X",
                                    "X : goto first msg",
                                    "X : goto next msg",
                                    "X : goto last msg",
                                    "X : goto previous msg",
                                    "X : delete current msg",
                                    "X : delete all msgs",
                                    "Text Msg Up",
                                    "Text Msg Down",
                                    "Text Msg Delete",
                                    "Text Hide Urgent Panel",
                                    "X : Toggle",
                                    "Analogue Cal Mode",
                                    "X : Stop until reset",
                                    "X : Increment Day",
                                    "X : Decrement Day",
                                    "Menu Up",
                                    "Menu Down",
                                    "Menu Select",
                                    "Set g Sensor Offset",
                                    "Set g Sensor Installation",
                                    "Brightness Increase",
                                    "Brightness Decrease",
                                    "Revert to previous screen",
                                    "X : Increment Hour",
                                    "X : Decrement Hour",
                                    "X : Increment Minute",
                                    "X : Decrement Minute",
                                    "X"};
    // Positions in the array above: 5 and 29 are the two reverts, 6 opens a screen. Effects such
    // as 13, "Text Msg Up", and 22, "Menu Up", are not screen effects although their texts name no
    // channel either.
    const std::set<size_t> onScreen = {5, 6, 18, 25, 26, 27, 28, 29};
    for (size_t code = 0; code < std::size(expected); ++code) {
        EXPECT_EQ(effectText(EventEffectCode(code), "X"), expected[code]);
        EXPECT_EQ(isScreenEffect(EventEffectCode(code)), onScreen.contains(code)) << code;
    }
    // A stop reads as a lap for these two names, so neither upper case nor a longer name prevents
    // it. The same code gave "X : stop" in the loop above.
    EXPECT_EQ(effectText(EventEffectCode::Stop, "StopWatch"), "StopWatch : lap");
    EXPECT_EQ(effectText(EventEffectCode::Stop, "STOPWATCHLAP"), "STOPWATCHLAP : lap");
    EXPECT_EQ(buttonEventText(3, EventKind::OutputEvent), " ");
    // The count has to be exactly 1: with 0 the page could not offer a trigger that the display
    // has, with 2 it would list it twice.
    for (const uint8_t effect : displayTypeInfo(DISPLAY_JW6).countdownTriggers)
        EXPECT_EQ(std::ranges::count(effectsOfChannel(TID_JW_TIMER_SSR, "X"), EventEffectCode(effect)), 1)
            << "the page of timers offers it";
    // Here the case of the name does matter, unlike for the lap above.
    EXPECT_TRUE(effectsOfChannel(TID_TXT_MSG_SSR, "NEW SMS ALERT").empty());
    EXPECT_EQ(effectsOfChannel(TID_TXT_MSG_SSR, "New SMS Alert").size(), 4u);
}

TEST(EventOffers, FitEveryDisplay) {
    for (const uint16_t type : selectableDisplayTypes()) {
        const DisplayTypeInfo& display = displayTypeInfo(type);
        SCOPED_TRACE(display.name);
        const EventModels models(type);
        const Texts actions = textsOf(models.actions);
        // Four buttons with four kinds of press take rows 0 to 15, so "Up long hold" is row 15.
        // Hot and Dry add at least two more rows, which makes 18.
        ASSERT_GE(actions.size(), 18u);
        EXPECT_EQ(
            Texts(actions.begin(), actions.begin() + 5),
            (Texts{"Reset click", "Reset long click", "Reset hold", "Reset long hold", "Select click"}));
        EXPECT_EQ(actions[15], "Up long hold");
        EXPECT_EQ(actions.back(), "Dry");
        EXPECT_EQ(buttonName(display, EventKey::Up), type == DISPLAY_KLX_JW7 ? "Page Button" : "Up Button");

        // Only the end of the offered list is compared, as what comes before it may differ between
        // displays. It holds the stopwatch's effects, one entry for each screen, then the effects
        // without a target.
        Texts last = {"Stint : start", "Stint : stop", "Stint : reset", "Stint : Toggle",
                      "Stint : Stop until reset"};
        for (uint16_t screen = 1; screen <= display.nScreens; ++screen) {
            // A screen without a page, or with a page that has no name, is offered as "Open screen
            // 4"; a named one as "Open screen 4: Race".
            const quor::String name = models.page(screen) ? models.page(screen)->getString(VID_NAME) : "";
            last.push_back("Open screen " + std::to_string(screen) +
                           (name.empty() ? "" : ": " + name.toUtf8()));
        }
        last.insert(last.end(), {"Revert to switch screen", "Revert to previous screen"});
        if (type == DISPLAY_MVK4) last.push_back("Analogue Cal Mode");
        const Texts offered = textsOf(models.offered);
        // Has to stop the test here, as a shorter list would put the iterator in the next line
        // before its beginning.
        ASSERT_GE(offered.size(), last.size());
        EXPECT_EQ(Texts(offered.end() - std::ssize(last), offered.end()), last);
    }
}

TEST(EventOffers, AreNeverAddedTwice) {
    EventModels models(DISPLAY_MVK4);
    const Texts chosen = {"Analogue Cal Mode", "Stint : start", "Open screen 2", "Open screen 3"};
    models.addEffects(chosen);
    EXPECT_TRUE(changesNothing(*models.setup, [&] { models.addEffects(chosen); }));
    // The chosen effects keep the order in which they were added, not the order of the offer,
    // where "Analogue Cal Mode" comes last.
    EXPECT_EQ(textsOf(models.effects), chosen);
}

TEST_F(EventEffects, AreAddedMovedAndRemovedInOneStepEach) {
    // Added beforehand so that the next call contains a duplicate. It is skipped without moving,
    // which gives stop, start, Open screen 16, reset.
    addEffects({"Stint : stop"});
    EXPECT_TRUE(isOneUndoStep(
        *setup, [&] { addEffects({"Stint : start", "Stint : stop", "Open screen 16", "Stint : reset"}); }));
    EXPECT_TRUE(isNumbered());
    EXPECT_TRUE(changesNothing(*setup, [&] {
        // One row that cannot move holds back the whole selection: row 0 is already at the top,
        // and row 3 below is already at the bottom. Row 4 does not exist, as the rows are 0 to 3.
        EXPECT_FALSE(effects.moveSelection(selectionOf({2, 0}), -1));
        EXPECT_FALSE(effects.moveSelection(selectionOf({3, 1}), 1));
        EXPECT_FALSE(effects.eraseRow(4));
    }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { effects.moveSelection(selectionOf({1, 2}), 1); }));
    EXPECT_EQ(textsOf(effects), (Texts{"Stint : stop", "Stint : reset", "Stint : start", "Open screen 16"}));
    // Rows 1 and 3 each pass the row above them, which gives reset, stop, Open screen 16, start.
    // Erasing rows 0 and 2 then leaves stop and start.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { effects.moveSelection(selectionOf({3, 1}), -1); }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { effects.eraseSelection(selectionOf({2, 0})); }));
    EXPECT_EQ(textsOf(effects), (Texts{"Stint : stop", "Stint : start"}));
    EXPECT_TRUE(isNumbered());
}

TEST_F(EventEffects, OfAChannelFollowItsNameAndFreeItsKey) {
    show(2, actionOf("Hot"));
    addEffects({"Stint : start", "Open screen 3"});
    channel("Hot").rename("Warm");
    channel("Stint").rename("Run");
    edit([&] { page(3)->setString(VID_NAME, "Race"); });
    addEffects({"Run : reset"});
    EXPECT_EQ(textsOf(effects), (Texts{"Run : start", "Open screen 3: Race", "Run : reset"}));
    EXPECT_EQ(effects.action()->text(), "Warm actioned");
    // The three effects share the one key of their channel. It is given back only with the last of
    // them.
    EXPECT_EQ(keysInUse(), 1);
    effects.eraseSelection(selectionOf({0, 1, 2}));
    EXPECT_EQ(keysInUse(), 0);
}

TEST_F(EventEffects, AreRefusedWithoutAKeyOrAChannel) {
    // With no key left, a channel that raises nothing yet cannot get its first effect. The refusal
    // has to come before anything is written.
    takeKeys(0);
    show(1, actionOf("Hot"));
    EXPECT_TRUE(
        changesNothing(*setup, [&] { EXPECT_THROW(addEffects({"Stint : start"}), quor::Exception); }));
    channel("Hot").remove();
    EXPECT_TRUE(
        changesNothing(*setup, [&] { EXPECT_THROW(addEffects({"Stint : start"}), quor::Exception); }));
    // Without an action there is nothing to add to, so the call does nothing and does not throw.
    effects.setAction(std::nullopt);
    EXPECT_TRUE(changesNothing(*setup, [&] { addEffects({"Stint : start"}); }));
}

TEST_F(EventEffects, AreListedAsFarAsTheyCanBeRead) {
    addEffects({"Stint : start"});
    edit([&] {
        // These events are written directly, past the model. The one that opens a screen gets a
        // null target and is therefore not listed, though it stays in the setup.
        for (const Effect code : {Effect::BrightnessIncrease, Effect::OpenScreen, Effect::BrightnessDecrease})
            events.findOrCreateKeypadEvent(1, code, EventKey::Up, EventKind::Click, nullptr);
    });
    channel("Stint").remove();
    const std::string lost = "Missing channel 'Stint' : start";
    EXPECT_EQ(textsOf(effects), (Texts{lost, "Brightness Increase", "Brightness Decrease"}));
    // Row 2 is the decrease in the list but not among the stored events, where the unlisted one
    // lies before it. A row must be translated to its event, or the wrong one would be erased.
    effects.eraseRow(2);
    EXPECT_EQ(textsOf(effects), (Texts{lost, "Brightness Increase"}));
    // The lost start, the increase and the unlisted event remain: erasing a listed row must not
    // take away what the list cannot show.
    EXPECT_EQ(events.keypadEvents(1).size(), 3u);
    effects.eraseRow(0);
    EXPECT_EQ(textsOf(effects), Texts{"Brightness Increase"});
}

TEST_F(EventEffects, MarkTheirActionsOnTheirScreen) {
    const auto marked = [this] {
        Texts texts;
        for (int row = 0; row < actions.rowCount(); ++row)
            if (actions.hasEffects(row)) texts.push_back(textsOf(actions)[row]);
        return texts;
    };
    EXPECT_EQ(marked(), Texts{});
    choose(1, Effect::Start, {upHold}, {"Dry"});
    choose(2, Effect::Start, {}, {"Hot"});
    EXPECT_EQ(marked(), (Texts{"Up hold", "Dry"}));
    actions.setScreen(2);
    EXPECT_EQ(marked(), Texts{"Hot"});
    // Takes back the second choice only, so screen 2 has no marks again.
    history.undo();
    EXPECT_EQ(marked(), Texts{});
}

TEST_F(EventEffects, WaitForAChannelThatIsGone) {
    const auto lastAction = [this] { return actions.rowCount() - 1; };
    show(1, actionOf("Dry"));
    addEffects({"Open screen 2"});
    // Removes only the item of the channel. The event stays, and the list of actions keeps a row
    // for it under the missing name.
    edit([&] { item("Dry")->remove(); });
    EXPECT_EQ(textsOf(actions).back(), "Missing channel 'Dry'");
    EXPECT_TRUE(actions.hasEffects(lastAction()));
    show(1, *actions.entryAt(lastAction()));
    EXPECT_EQ(textsOf(effects), Texts{"Open screen 2"});
    // The action read back from a stored event has to lead to the same row, although its channel
    // no longer exists.
    EXPECT_EQ(actions.rowOf(actions.actionOf(*effects.rows()[0].event)), lastAction());

    // A new channel of the same name takes over the waiting effects, so the event is tied to the
    // name and not to the removed item.
    addAlarm("Dry");
    EXPECT_EQ(textsOf(actions).back(), "Dry");
    EXPECT_TRUE(actions.hasEffects(lastAction()));
    edit([&] { item("Dry")->remove(); });
    // With its last effect gone, the row of the missing channel disappears and its key is free
    // again.
    effects.eraseRow(0);
    EXPECT_EQ(textsOf(actions).back(), "Hot");
    EXPECT_EQ(keysInUse(), 0);
}

TEST_F(EventEffects, AreCountedAlikeByAnotherReader) {
    addEffects({"Stint : start", "Open screen 2", "Revert to previous screen"});
    // Adds a fourth effect to the click of Up. The events for the hold of Up and for Hot land on
    // the same page, but the query below must not count them.
    choose(1, Effect::Reset, {upClick, upHold}, {"Hot"});
    const TemporaryFolder folder;
    const std::string path = folder.path / "page.xml";
    // The stream is a temporary and closes at the end of this statement, so the file is complete
    // before xmllint reads it.
    std::ofstream(path) << Velmora5::storeItemToXml(page(1)->storeItem());
    const std::string query = "count(/*/KEYPAD_EVENT[@KEY_ID=5][@IDNUM=0])";
    EXPECT_EQ(effects.rowCount(), 4);
    EXPECT_EQ(printedBy("xmllint --xpath '" + query + "' '" + path + "'"), "4\n");
}

/// The page "Events" and the trigger selectors edit the same items. A plain list contains the expected
/// effects.
class RandomEventEdits : public EventEffects {
  protected:
    static constexpr uint16_t screens[] = {0, 1, 16};
    static constexpr ButtonTrigger buttons[] = {upClick, upHold, selectLongClick};
    static constexpr const char* alarms[] = {"Hot", "Dry"};
    static constexpr int actionCount = 5; // the buttons, followed by the alarms
    static constexpr Effect codes[] = {Effect::Start, Effect::Stop, Effect::Reset, Effect::Toggle};

    // Takes the remainder instead of using a standard distribution, whose results may differ
    // between libraries, so a failing round can be repeated anywhere. The limit must not be 0.
    int below(size_t limit) { return int(random() % limit); }
    static std::string textOf(Effect code) { return effectText(code, "Stint").toUtf8(); }
    // Selects the place in the models and returns the list expected there, empty at first. Actions
    // 0 to 2 are the buttons, 3 and 4 the alarms, so action 4 is Dry.
    Texts& show(uint16_t screen, int action) {
        EventModels::show(screen, action < 3 ? EventActionEntry{buttons[action].key, buttons[action].kind, {}}
                                             : actionOf(alarms[action - 3]));
        return expected[{screen, action}];
    }
    static void include(Texts& list, const std::string& text) {
        if (std::ranges::count(list, text) == 0) list.push_back(text);
    }

    void editInTab(uint16_t screen) {
        Texts& list = show(screen, below(actionCount));
        // One value more than there are rows: with two effects, 0 and 1 pick a row and 2 means
        // adding. An empty list gives 0, which equals its size, so it can only be added to.
        const int row = below(list.size() + 1);
        if (row == std::ssize(list)) {
            const Texts added = {textOf(codes[below(4)]), "Open screen " + std::to_string(1 + below(3))};
            addEffects(added);
            for (const std::string& text : added) include(list, text);
        } else if (below(2)) {
            effects.eraseRow(row);
            list.erase(list.begin() + row);
        } else if (effects.moveSelection(selectionOf({row}), -1)) {
            // Reached only when the model did move the row. It refuses for row 0, so the index row
            // - 1 stays valid.
            std::swap(list[row], list[row - 1]);
        }
    }

    void editInSelector(uint16_t screen) {
        const Effect code = codes[below(4)];
        // In one of five calls the effect is cleared on all screens at once, so it leaves each
        // expected list and not just those of this screen.
        if (below(5) == 0) {
            clearTriggers(item("Stint"), code);
            for (auto& [place, list] : expected) std::erase(list, textOf(code));
            return;
        }
        std::set<ButtonTrigger> pressed;
        Texts raising;
        for (int action = 0; action < actionCount; ++action) {
            Texts& list = expected[{screen, action}];
            if (below(2)) {
                std::erase(list, textOf(code));
                continue;
            }
            include(list, textOf(code));
            if (action < 3) pressed.insert(buttons[action]);
            if (action >= 3) raising.push_back(alarms[action - 3]);
        }
        // The choice replaces the triggers on this screen as a whole. Actions that drew a 0 above
        // are left out and so lose the effect, while those that had it already keep its position.
        choose(screen, code, pressed, raising);
    }

    // The fixed seed repeats the same edits in each run.
    std::mt19937 random{40};
    std::map<std::pair<uint16_t, int>, Texts> expected;
};

TEST_F(RandomEventEdits, AgreeWithAPlainListAndAreUndone) {
    const uint64_t first = treeHash(*setup);
    // Undo goes back to this position and no further, as the channels made by the fixture have to
    // stay.
    const unsigned start = history.position();
    for (int round = 0; round < 400; ++round) {
        const uint16_t edited = screens[below(3)];
        // Two of three rounds edit as the page does, the others as the selectors do. After each
        // round the lists of all 15 places are compared, so an edit that spills over to another
        // place is noticed at once.
        below(3) ? editInTab(edited) : editInSelector(edited);
        std::set<int> raising;
        for (const uint16_t screen : screens) {
            for (int action = 0; action < actionCount; ++action) {
                const Texts& list = show(screen, action);
                ASSERT_EQ(textsOf(effects), list) << "round " << round;
                ASSERT_EQ(actions.hasEffects(actions.rowOf(*effects.action())), !list.empty());
                // A set, as an alarm needs one key however many screens it acts on: effects of Hot
                // on screens 0 and 16 count once.
                if (action >= 3 && !list.empty()) raising.insert(action);
            }
        }
        ASSERT_EQ(keysInUse(), std::ssize(raising)) << "round " << round;
    }
    EXPECT_TRUE(reopensUnmodified(*setup));

    for (const auto& [place, list] : expected) {
        show(place.first, place.second);
        // Erasing row 0 returns false once the list is empty, which ends the loop.
        while (effects.eraseRow(0)) {
        }
    }
    EXPECT_EQ(keysInUse(), 0);
    while (history.position() > start) history.undo();
    EXPECT_EQ(treeHash(*setup), first);
}

} // namespace
