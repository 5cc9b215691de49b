/*
 * Moves LED rules between setups, by pasting bytes and by exporting and importing XML, and checks
 * what arrives. The tests fill a source setup, transfer its rules, then compare summaries, masks,
 * names or the outline of groups with what is expected. They cover channels that the target lacks,
 * displays with other LED numbers, names that are taken and input that is damaged. The code that
 * derives free names and the text that stores the screens of a group are tested here as well.
 */
#include <fstream>

#include "features/leds/led_fixture.h"
#include "features/leds/led_rule_conditions_model.h"
#include "features/leds/led_rules_clipboard.h"
#include "features/leds/led_rules_xml.h"
#include "features/leds/led_states_model.h"
#include "framework/serial/xml/archive_xml_doc.h"
#include "setup/model/setup_check_model.h"
#include "support/damaged_input.h"
#include "support/printed_by.h"
#include "support/temporary_folder.h"
#include "support/ui_thread.h"

namespace {

class LedRules : public UiThread, protected LedFixture {
  protected:
    // The same serializing function writes and reads; the mode of the archive decides which, so
    // both directions share one format.
    static std::string exported(::Setup& from) {
        quor::ArchiveXmlDoc archive(quor::ArchiveMode::Store);
        if (const quor::ArchiveScope root("led_rules", archive); root) serializeLedRules(from, archive);
        return archive.toStdString();
    }

    static void import(::Setup& into, const std::string& xml) {
        quor::ArchiveXmlDoc archive(quor::ArchiveMode::Load);
        archive.parseBytes(xml);
        // If the root element can't be entered, the scope is false and the setup is left as it is.
        if (const quor::ArchiveScope root("led_rules", archive); root) serializeLedRules(into, archive);
    }

    void makeRulesOfAllKinds() {
        setScreensOfGroup(*addLedGroup(*setup, "Pit <lane>"), {12, 3, 0});
        const Item shift = newRule("Shift");
        put<uint16_t>(shift->getParent(), VID_PRIORITY, 65535);
        setPattern(shift, LEDPatternMode::Interpolate, rpm, 0.1, 7000);
        put<uint8_t>(shift, VID_RANGE_MODE_MIN, 0);
        light(shift, 2, 1, 3, 250);
        // The mask leaves out LED 2, the very one that was lit above, so the transfers also meet a
        // mask that disagrees with the LEDs.
        put<uint64_t>(shift->getParent(), VID_BITMASK_64, ~ledBit(2)); // as in older files
        LEDStatesModel(shift).createProperty(5, LEDStatesModel::ChannelColumn)->setStringValue("Oil");
        for (const int count : {2, 3}) {
            LEDRuleLogicModel logic(newRule("Terms" + quor::toString(count), 1));
            for (int row = 0; row < count; ++row) {
                logic.setTermChannel(row, row == 1 ? gear : oil);
                logic.setTermLimit(row, row + 0.25);
                // With two terms the last one has no operator. With three it keeps a trailing XOR,
                // which must survive the transfer too and shows up at the end of the summary.
                if (row == 0 || count == 3) logic.setTermLogic(row, LogicOperator::Xor);
                if (row == 2) logic.setTermTolerance(row, 0.5);
            }
        }
    }

    const TemporaryFolder folder;
    const std::string file = (folder.path / "rules").string();
};

TEST_F(LedRules, WaitForChannelsThatTheirNewSetupLacks) {
    makeRulesOfAllKinds();
    const auto summaries = [](const ::Setup& of) {
        std::string text;
        for (const Item& each : ledRulesOf(*of.getInfoItem()))
            text += conditionSummary(each->itemAt(TID_CONDITION, 0)).toUtf8() + "\n";
        return text;
    };
    const std::string missing =
        "Interpolate Missing channel 'RPM' [0.1...7000]\n"
        "Missing channel 'Oil' <> 0.25 XOR Missing channel 'Cog' <> 1.25\n"
        "Missing channel 'Oil' <> 0.25 XOR Missing channel 'Cog' <> 1.25 XOR Missing channel 'Oil' <> 2.25 "
        "±0.5 "
        "XOR \n";
    const NewSetup pasted(DISPLAY_JW6), imported(DISPLAY_JW6), again(DISPLAY_JW6);
    pasteLedRules(*pasted.setup, nullptr, ledRulesToBytes(info->getGroup(TID_LED_GROUP)->items()));
    import(*imported.setup, exported(*setup));
    import(*again.setup, exported(*imported.setup));
    for (const NewSetup* const each : {&pasted, &imported, &again}) {
        EXPECT_EQ(summaries(*each->setup), missing);
        EXPECT_EQ(lostChannelsOf(*ledRulesOf(*each->info)[0]), (std::set<quor::String>{"Oil", "RPM"}));
    }
}

TEST_F(LedRules, LightTheSamePlacesWhenTheyArePastedIntoAnotherDisplay) {
    enum : uint16_t { C1 = 2, BL4 = 16 };
    const LedFixture wheel(DISPLAY_HFRW_43);
    for (const auto& [name, led] : {std::pair("Shift", C1), {"Button", BL4}})
        wheel.light(wheel.newRule(name), led, 1);
    pasteLedRules(*setup, group(), ledRulesToBytes(wheel.group()->getGroup(TID_LED_RULE)->items()));
    // LEDs are matched by their place and not by their number: C1 is 2 on the wheel and 0 here.
    // Pasting back into a display like the wheel has to give 2 again.
    EXPECT_EQ(patternLeds(*conditionOf("Shift"), 64), std::vector<uint16_t>{0});
    EXPECT_EQ(rule("Shift")->getInteger(VID_BITMASK_64), ledBit(0));
    EXPECT_EQ(rule("Button")->getInteger(VID_BITMASK_64), 0u) << "no LED that the user can't see";

    const LedFixture other(DISPLAY_QHW_43);
    pasteLedRules(*other.setup, nullptr, ledRulesToBytes({group()}));
    EXPECT_EQ(other.rule("Shift")->getInteger(VID_BITMASK_64), ledBit(C1));
}

TEST_F(LedRules, KeepTheOrderOfTheirPatternsOrTellOfIt) {
    // The left marshalling lights have the numbers 15 to 17 on one display, and 15, 17 and 19 on the other.
    // There, those of the right side stand between them.
    const LedFixture module(DISPLAY_WZN_510), other(DISPLAY_WZN_700GT);
    // The values become 15, 16, 17, 18 for the first display and 15, 16, 17, 19 for the second,
    // where R1 stands between L1 and L2.
    enum : uint16_t { M1L = 15, M2L, M3L, M1R, L1 = 15, R1, L2, L3 = 19 };
    const std::map<uint16_t, uint16_t> colours = {
        {M1L, 6}, {M2L, 1}, {M3L, 3}, {M1R, 6}}; // the only ones there
    const struct {
        const char* name;
        std::vector<uint16_t> leds, pasted;
        LEDPatternMode mode;
        const char* told;
    } rules[] = {
        {"Left", {M1L, M2L, M3L}, {L1, L2, L3}, LEDPatternMode::BitPattern, nullptr},
        {"Middle", {M3L, M1R}, {L3, R1}, LEDPatternMode::BitPattern, nullptr}, // runs to the left now
        {"Both", {M1L, M2L, M1R}, {L1, L2}, LEDPatternMode::BitPattern, "can't light these LEDs"},
        {"Rise", {M1L, M2L, M1R}, {L1, R1, L2}, LEDPatternMode::Interpolate, "in another order"},
        {"Fall", {M3L, M1R}, {L3, R1}, LEDPatternMode::Interpolate, nullptr},
        {"Plain", {M1L, M2L, M1R}, {L1, R1, L2}, LEDPatternMode::None, nullptr}};
    for (const auto& [name, leds, pasted, mode, told] : rules) {
        const Item condition = module.newRule(name);
        module.setPattern(condition, mode, module.rpm, 0, 7000);
        for (const uint16_t led : leds) module.light(condition, led, colours.at(led));
        auto& messages = other.setup->getSetupCheck();
        // Messages add up over the rounds, so the count taken before pasting is also the row of
        // the new one.
        const int count = messages.rowCount();
        pasteLedRules(*other.setup, other.group(), ledRulesToBytes({module.rule(name)}));
        EXPECT_EQ(patternLeds(*other.conditionOf(name), 64), pasted) << name;
        ASSERT_EQ(messages.rowCount() - count, told ? 1 : 0) << name;
        if (told)
            EXPECT_THAT(messages.rowAt({count, 0})->message.toUtf8(),
                        testing::AllOf(testing::HasSubstr(name), testing::HasSubstr(told)));
    }
}

TEST_F(LedRules, GetFreeNames) {
    for (const char* const name : {"Rule1", "Rule2", "Shift", "LED007", "2024"}) newRule(name);
    put<bool>(rule("Rule1"), VID_PREDEFINED, true);
    for (const char* const name : {"Rule1", "Shift", "LED007", "2024"})
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { duplicateLedRule(*rule(name)); }));
    // A copy counts on from the number at the end of the name until it finds a free one: "Rule1"
    // skips the taken "Rule2", "LED007" loses its zeros and "Shift" starts at 1.
    EXPECT_EQ(outline(), "All Screens[Rule1,Rule2,Shift,LED007,2024,Rule3,Shift1,LED8,2025]");
    EXPECT_FALSE(rule("Rule3")->isPredefined());

    // Pasting counts in brackets instead. "A" skips the taken "A (1)", "B (3)" goes on to 4, and
    // "C ()" has no number to raise, so it gets a new suffix. A free name stays as it is.
    const std::set<quor::String> taken = {"A", "A (1)", "B (3)", "C ()"};
    for (const auto& [name, unique] :
         {std::pair("A", "A (2)"), {"B (3)", "B (4)"}, {"B", "B"}, {"C ()", "C () (1)"}})
        EXPECT_EQ(uniquePastedName(taken, name), unique);
}

TEST_F(LedRules, KeepScreensInATextThatYamlReads) {
    const Item pit = addLedGroup(*setup, "Pit");
    setScreensOfGroup(*pit, {12, 3, 0});
    EXPECT_EQ(pit->getString(VID_CONNECTOR_JSON), "{pages: [0,3,12]}");
    std::ofstream(file) << pit->getUtf8String(VID_CONNECTOR_JSON);
    EXPECT_EQ(printedBy("/usr/bin/python3 -c 'import sys, yaml; print(yaml.safe_load(sys.stdin))' <" + file),
              "{'pages': [0, 3, 12]}\n");
    // Quoted keys are read too. Duplicates, texts, fractions and 70000, which exceeds 16 bits, are
    // skipped, while a text of the wrong form gives no screens at all.
    const std::pair<const char*, ScreenIds> texts[] = {
        {R"({"pages":[3,0,3,"4",1.5,70000]})", {0, 3}}, {"[1]", {}}, {"{pages: 1}", {}}, {"{pages:[1", {}}};
    for (const auto& [text, screens] : texts) {
        const SetupUndoScope scope(*setup, "Text");
        pit->setString(VID_CONNECTOR_JSON, text);
        EXPECT_EQ(screensOfGroup(*pit), screens) << text;
    }
}

TEST_F(LedRules, AreTheSameAfterExportAndImport) {
    makeRulesOfAllKinds();
    std::string xml;
    EXPECT_TRUE(changesNothing(*setup, [&] { xml = exported(*setup); }));
    std::ofstream(file) << xml;
    // An independent XML reader looks up the values: the flash colour appears by its name rather
    // than its code, and the second channel of "Terms2" as channel_b.
    EXPECT_EQ(printedBy("xmllint --xpath 'concat(//rule[1]//leds/led[@id=2]/flash_colour/@value, \" \", "
                        "count(//terms/term), \" \", //rule[@name=\"Terms2\"]//logic/channel_b/@value)' " +
                        file),
              "Blue 4 Cog\n");

    LedFixture other;
    EXPECT_TRUE(isOneUndoStep(*other.setup, [&] { import(*other.setup, xml); }));
    EXPECT_EQ(other.outline(), "All Screens[Shift]Pit <lane>[Terms2,Terms3]");
    // Exporting the imported rules must give the same text again, which would reveal any value
    // lost or reordered on the way.
    EXPECT_EQ(exported(*other.setup), xml);
    for (const char* const name : {"Shift", "Terms2", "Terms3"})
        EXPECT_EQ(conditionSummary(other.conditionOf(name)), conditionSummary(conditionOf(name)));
    EXPECT_TRUE(survivesDamage(
        xml,
        [&](const std::string& text) {
            SetupUndoScope scope(*other.setup, "Try");
            import(*other.setup, text);
            // Discards what a damaged text has brought in, so that it doesn't pile up in the setup
            // over the attempts.
            scope.cancel();
        },
        200));
}

TEST_F(LedRules, ArePastedWithFreeNames) {
    makeRulesOfAllKinds();
    const std::vector<char> bytes = ledRulesToBytes({rule("Terms2"), group(1), rule("Shift"), group(0)});
    // The two rules lie in groups that are copied as well, so they arrive with those groups and
    // not a second time: the result has two items and not four.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { EXPECT_EQ(pasteLedRules(*setup, group(1), bytes).size(), 2u); }));
    pasteLedRules(*setup, group(1), ledRulesToBytes({rule("Shift")}));
    // A rule pasted by itself gets a free name, while the rules inside a pasted group keep theirs.
    EXPECT_EQ(outline(),
              "All Screens[Shift]Pit <lane>[Terms2,Terms3,Shift (1)]Pit <lane> (1)[Terms2,Terms3]"
              "All Screens (1)[Shift]");
    EXPECT_FALSE(group(3)->isPredefined());
    EXPECT_EQ(conditionOf("Shift (1)")->getReference(ledPatternReference), rpm);

    EXPECT_TRUE(changesNothing(*setup, [&] {
        // Neither bytes that break off halfway nor those of another kind of object may leave a
        // partial paste behind.
        pasteLedRules(*setup, group(), std::span(bytes).first(bytes.size() / 2));
        pasteLedRules(*setup, group(), Velmora5::Session().toBytes());
    }));
    EXPECT_TRUE(survivesDamage(
        {bytes.data(), bytes.size()}, [&](const std::string& text) { pasteLedRules(*setup, group(), text); },
        200));
}

} // namespace
