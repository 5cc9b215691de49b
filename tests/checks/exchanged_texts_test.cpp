/*
 * Checks the warnings given when a signal's texts change under a limit that is compared with its
 * number. The fixture imports a small DBC file with one list of texts and adds logic conditions on
 * it; the tests import another list and read the messages. They follow a warning through undo,
 * redo, cloning and a new choice of the limit. Later tests bring LED rules and gauges into a
 * second setup whose texts may differ, where the same warning has to appear.
 */
#include "setup/channels/exchanged_texts.h"

#include "can/database/import_dbc.h"
#include "can/database/import_dbc_model.h"
#include "checks/checked_setup.h"
#include "features/leds/led_rule_logic_model.h"
#include "features/leds/led_rules_clipboard.h"
#include "features/logic/logic_condition_list.h"
#include "gauges/gauge_copy_data.h"
#include "gauges/gauge_group.h"
#include "gauges/gauge_model.h"
#include "screens/library/library_page_assignment.h"
#include "screens/library/screen_reduction.h"
#include "screens/screen_page.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Each list holds pairs of number and text in DBC form. The two lists exchange 0 and 1 but leave 2
// as "Safe", so a condition on 1 changes its meaning and a condition on 2 does not.
constexpr const char* dryIsZero = "0 \"Dry\" 1 \"Wet\" 2 \"Safe\"";
constexpr const char* dryIsOne = "0 \"Wet\" 1 \"Dry\" 2 \"Safe\"";
constexpr const char* wetIsTold = "W: 'WetOn' compares 'Map' with 1, which was \"Wet\" and is \"Dry\" now.";

/// Limits are compared with the numbers of a signal that has texts.
class ExchangedTexts : public testing::Test, protected CheckedSetup {
  protected:
    // The order matters: the import creates "Map:Value", which the conditions need, and the
    // messages of both are cleared last so that each test starts without them.
    ExchangedTexts() : CheckedSetup(DISPLAY_JW6) {
        import(*setup, dryIsZero);
        edit([this] {
            logic("WetOn", item("Map:Value"), Comparator::Equal, 1);
            // SafeOn is the counterexample: 2 is "Safe" in both lists, so no expected result below
            // names it.
            logic("SafeOn", item("Map:Value"), Comparator::Equal, 2);
        });
        setup->getSetupCheck().clear();
    }

    // Imports a database with one message and one signal of eight bits, replacing what an earlier
    // import brought. The target must be owned by a shared_ptr, since shared_from_this() is called
    // on it.
    static void import(::Setup& target, const std::string& texts) {
        ImportDbcModel model;
        model.loadText("BO_ 1 F: 8 X\n SG_ Map : 0|8@1+ (1,0) [0|0] \"\" X\nVAL_ 1 Map " + texts + " ;\n",
                       "car.dbc");
        ImportDbc(model, 0, ImportDbcMode::Replace, {nullptr, "Import", target.shared_from_this()}).run();
    }
    /// Without what the import itself has told.
    static Texts toldOf(const ::Setup& checked) {
        Texts texts = messagesOf(checked);
        // Keeps only texts with the word "compares", which the warnings about exchanged texts
        // contain.
        std::erase_if(texts, [](const std::string& text) { return text.find("compares") == text.npos; });
        return texts;
    }
    static LogicConditionList wetOn(const ::Setup& checked) {
        return LogicConditionList(checked.findChannelItem("WetOn"));
    }
};

// A number needs no other input when it gets texts for a while.
TEST_F(ExchangedTexts, LeaveNoWordOfTheNumberBehindThemOnceTheyAreGone) {
    // Hides the import() of the fixture. This one has a signal called Gear and takes the whole
    // VAL_ line, so an empty string gives a signal without texts.
    const auto import = [this](const char* texts) {
        ImportDbcModel model;
        const std::string database = "BO_ 1 F: 8 X\n SG_ Gear : 0|8@1+ (1,0) [0|0] \"\" X\n";
        model.loadText(database + texts, "car.dbc");
        ImportDbc(model, 0, ImportDbcMode::Replace, {nullptr, "Import", setup}).run();
    };
    const std::string told = "W+ Logic Channel 'High' input implicitly changed on row 1 (Gear => Gear:Value)";
    import("");
    edit([this] { logic("High", item("Gear"), Comparator::Greater, 3); });
    import("VAL_ 1 Gear 0 \"N\" 1 \"First\" ;\n");
    EXPECT_THAT(messagesOf(*setup), testing::Contains(told));
    import("");
    // Input 0 in the model is "row 1" in the message. It has to return to Gear itself once
    // Gear:Value is no longer needed.
    EXPECT_EQ(LogicConditionList(item("High")).input(0), item("Gear"));
    // Searches for part of the message, so a version of it with other names would also be found.
    for (const std::string& text : messagesOf(*setup)) EXPECT_EQ(text.find("implicitly"), text.npos) << text;
}

TEST_F(ExchangedTexts, AreToldUntilTheUserHasChosenAnew) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { import(*setup, dryIsOne); }));
    // Exactly one new message is allowed, so the check must neither repeat itself nor mention
    // SafeOn.
    EXPECT_THAT(newMessages(*setup), ElementsAre(wetIsTold)) << "once";

    const std::shared_ptr<::Setup> opened = setup->clone();
    EXPECT_THAT(toldOf(*opened), ElementsAre(wetIsTold));
    // Telling the warning again on opening must not count as a change to the setup.
    EXPECT_FALSE(opened->isModified());
    // Sets the limit of the first row to 0, which is "Wet" in the new list. That choice settles
    // the warning, and the clone made from it below stays silent too.
    wetOn(*opened).setLimit(0, 0);
    EXPECT_THAT(toldOf(*opened), IsEmpty());
    EXPECT_THAT(toldOf(*opened->clone()), IsEmpty());

    // The edit above was made in the clone, so this undoes the import in the original setup, and
    // the warning goes with it.
    history.undo();
    EXPECT_THAT(toldOf(*setup), IsEmpty());
    history.redo();
    EXPECT_THAT(toldOf(*setup), ElementsAre(wetIsTold));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { wetOn(*setup).setLimit(0, 0); }));
    // Undoing the new choice restores the limit of 1, so the warning has to return.
    history.undo();
    EXPECT_THAT(toldOf(*setup), ElementsAre(wetIsTold));
}

TEST_F(ExchangedTexts, AreForgottenWithTheListAndWhenTheyComeBack) {
    import(*setup, dryIsOne);
    import(*setup, dryIsZero);
    // After two imports 1 means "Wet" again, as it did when the condition was made, so nothing is
    // left to tell.
    EXPECT_THAT(toldOf(*setup), IsEmpty());
    import(*setup, dryIsOne);
    import(*setup, "0 \"Wet\" 2 \"Safe\"");
    // The old text is the one from before the first exchange: 1 went from "Wet" to "Dry" to
    // nothing, and the message names "Wet", not "Dry".
    EXPECT_THAT(toldOf(*setup),
                ElementsAre("W: 'WetOn' compares 'Map' with 1, which was \"Wet\" and has no text now."));
    // Clearing the list and checking again must not bring the warning back, neither here nor in a
    // clone.
    clearAndRecheck(setup->getSetupCheck());
    EXPECT_THAT(toldOf(*setup), IsEmpty());
    EXPECT_THAT(toldOf(*setup->clone()), IsEmpty());
}

TEST_F(ExchangedTexts, AreToldOfLedsAndWarningsOfGauges) {
    LEDRuleLogicModel terms(ledRule("Rain")->itemAt(TID_CONDITION, 0));
    terms.setTermChannel(0, item("Map:Value"));
    terms.setTermLimit(0, 1);
    edit([this] {
        const Item number = gauge(GAUGE_VALUE, "Map", item("Map:Value"));
        number->setReference(RID_WARNING_1_SOURCE, item("Map:Value"));
        number->insertValueT<double>(VID_WARNING_1_THRESHOLD, 1);
    });
    import(*setup, dryIsOne);
    const std::string change = "' compares 'Map' with 1, which was \"Wet\" and is \"Dry\" now.";
    // Reads the messages of a clone, so all three readers must be found when a setup is opened.
    // Their order is left free.
    EXPECT_THAT(toldOf(*setup->clone()),
                testing::UnorderedElementsAre("W: 'WetOn" + change, "W: 'Rain" + change,
                                              "W: 'Screen 1: Value: Map" + change));
}

TEST_F(ExchangedTexts, AreToldOfPastedLedRules) {
    const Item rain = ledRule("Rain");
    LEDRuleLogicModel terms(rain->itemAt(TID_CONDITION, 0));
    terms.setTermChannel(0, item("Map:Value"));
    terms.setTermLimit(0, 1);
    // The bytes are taken while 1 still means "Wet", and the target is compared with that meaning
    // when they are pasted.
    const std::vector<char> copied = ledRulesToBytes({rain});
    for (const auto& [texts, told] :
         {std::pair(dryIsZero, Texts()),
          {dryIsOne, Texts{"W: 'Rain' compares 'Map' with 1, which was \"Wet\" and is \"Dry\" now."}}}) {
        // A plain CheckedSetup has none of the fixture's conditions, so Rain is the only reader
        // that can be named.
        const CheckedSetup other(DISPLAY_JW6);
        import(*other.setup, texts);
        pasteLedRules(*other.setup, other.info->itemAt(TID_LED_GROUP, 0), copied);
        EXPECT_EQ(toldOf(*other.setup), told);
    }
}

TEST_F(ExchangedTexts, AreToldOfGaugesThatComeFromAnotherSetup) {
    const auto firstPage = [](::Setup& open) -> ScreenPage& { return *open.part<Screen>().page(1); };
    std::shared_ptr<Gauge> number;
    edit([&] {
        number = firstPage(*setup).gaugeModel().createGauge(GAUGE_VALUE, {10, 10, 50, 50});
        number->item()->setUtf8(VID_NAME, "Map");
        number->item()->setReference(RID_WARNING_1_SOURCE, item("Map:Value"));
        number->item()->insertValueT<double>(VID_WARNING_1_THRESHOLD, 1);
    });
    GaugeCopyData copied({number});
    const std::shared_ptr<::Setup> package = makeScreenPackage(*setup, 1);
    // Three ways to bring the same gauge over: pasting a copy, assigning the page of the open
    // setup, and assigning the page of a package. They capture by reference, so the copy and the
    // package must outlive the loop.
    const std::function<void(ScreenPage&)> roads[] = {
        [&](ScreenPage& page) { copied.paste(page.gaugeModel().root()); },
        [&](ScreenPage& page) { LibraryPageAssignment(firstPage(*setup), page).assign(); },
        [&](ScreenPage& page) { LibraryPageAssignment(firstPage(*package), page).assign(); }};
    for (const auto& bring : roads)
        for (const auto& [texts, told] :
             {std::pair(dryIsZero, Texts()),
              {dryIsOne,
               {"W: 'Screen 1: Map' compares 'Map' with 1, which was \"Wet\" and is \"Dry\" now."}}}) {
            // Each way meets each list in a fresh setup, which makes six runs that cannot affect
            // each other.
            const CheckedSetup other(DISPLAY_JW6);
            import(*other.setup, texts);
            EXPECT_TRUE(isOneUndoStep(*other.setup, [&] { bring(firstPage(*other.setup)); }));
            EXPECT_EQ(toldOf(*other.setup), told);
        }
}

} // namespace
