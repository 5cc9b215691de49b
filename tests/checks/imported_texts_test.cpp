/*
 * Checks what happens to the readers of a channel when its DBC signal gains, loses or changes
 * texts, units or factor. While a signal has texts, its number is a channel of its own,
 * "Gear:Value", and conditions, formulas and most gauge inputs have to move between that and
 * "Gear". The fixture's import() replaces the earlier database on each call, so a test is mostly a
 * row of imports with edits between them. Expected limits and results are in the units that the
 * reader sees at that moment.
 */
#include "can/database/import_dbc.h"
#include "can/database/import_dbc_model.h"
#include "checks/checked_setup.h"
#include "features/leds/led_logic_terms.h"
#include "features/logic/logic_condition_list.h"
#include "setup/channels/channel_sensors.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/maths_sensor.h"
#include "setup/sensors/sensor_items.h"

namespace {

/// If a signal has texts, conditions use its number.
class ImportedTexts : public testing::Test, protected CheckedSetup {
  protected:
    ImportedTexts() : CheckedSetup(DISPLAY_JW6) {}

    // Builds a database with one signal of eight bits. The VAL_ line names Gear whatever name is
    // passed, so texts go with the default name only; empty texts leave the line out.
    void import(const std::string& texts, const std::string& name = "Gear", const std::string& unit = "",
                const std::string& factor = "1") {
        ImportDbcModel model;
        model.loadText("BO_ 1 F: 8 X\n SG_ " + name + " : 0|8@1+ (" + factor + ",0) [0|0] \"" + unit +
                           "\" X\n" + (texts.empty() ? "" : "VAL_ 1 Gear " + texts + " ;\n"),
                       "car.dbc");
        ImportDbc(model, 0, ImportDbcMode::Replace, {nullptr, "Import", setup}).run();
    }
};

TEST_F(ImportedTexts, ComeAndGoWhileConditionsGoOn) {
    // Speeds are shown in mph from here on, which is why the second round below needs another
    // limit for the number.
    setup->part<UnitPreferences>().setAutoApply(true);
    setup->part<UnitPreferences>().setUnits({"mph", "speed"});
    // The limit of 3 is entered against what Gear shows. Without a unit it stays 3; with km/h it
    // means 3 mph, and the number, which is in km/h, needs 3 × 1.609 = 4.828.
    for (const auto& [unit, limitOfNumber] : {std::pair("", 3.0), {"km/h", 4.828}}) {
        import("", "Gear", unit);
        edit([this] { logic("High", item("Gear"), Comparator::Greater, 3); });
        // Texts come, change places and go again, all with the same condition in place.
        for (const char* const texts : {"0 \"N\" 1 \"First\"", "0 \"First\" 1 \"N\"", ""}) {
            import(texts, "Gear", unit);
            const LogicConditionList high(item("High"));
            EXPECT_EQ(high.input(0), item(*texts ? "Gear:Value" : "Gear"));
            // With the last, empty entry the limit must be back at 3, so converting it there and
            // back may not leave a remainder.
            EXPECT_NEAR(high.limit(0), *texts ? limitOfNumber : 3, 0.001) << unit << texts;
        }
        EXPECT_TRUE(reopensUnmodified(*setup));
        // Removes the condition so that the next round can add one with the same name.
        edit([this] { channels.findByName("High")->remove(); });
    }
}

TEST_F(ImportedTexts, LeaveResultsAsTheyWereWhenTheirNumberGetsOtherUnits) {
    const char* const texts = "0 \"N\" 1 \"First\"";
    import(texts, "Gear", "km/h");
    UnifiedChannel& line = add(ChannelKind::Scalar, "Line");
    edit([&] {
        setSensorMultiplier(*unshareSensor(*line.item()), 3);
        // Line reads the number while it is in km/h and multiplies it by 3. The second import
        // below changes the unit to mph under it.
        line.item()->setReference(RID_INPUT, item("Gear:Value"));
    });
    import(texts, "Gear", "mph", "0.5");
    setCurrentValue(*item("Gear:Value")->getChannel(), 100);
    // 100 mph is 160.93 km/h, and three times that is 482.8. Without a conversion for the new unit
    // the result would be 300.
    EXPECT_NEAR(getCurrentValue(*line.setupChannel()).toDouble(), 482.8, 0.1);
}

/// Gauges that show the texts go on showing them, and all others go on reading the number.
TEST_F(ImportedTexts, AreShownWhileAllOthersReadTheNumber) {
    // Returns an import to be run later. The inner lambda copies the pointer to the texts, because
    // the parameter is gone by the time it runs.
    const auto file = [this](const char* texts) { return [=, this] { import(texts); }; };
    const auto numbers = file(""), texts = file("0 \"N\" 1 \"First\"");
    // Replaces the database with one that has only Oil, so the signal Gear is missing from the
    // file.
    const auto others = [this] { import("", "Oil"); };
    // Finds the channel by name on each use, since the edits remove it and create it again.
    const auto gear = [this]() -> UnifiedChannel& { return *channels.findByName("Gear"); };
    const auto add = [this] { this->add(ChannelKind::Scalar, "Gear"); };
    const auto rename = [=, this] { channels.renameChannel(gear(), "Shift"); };
    const auto remove = [=] { gear().remove(); };
    const auto chooseTexts = [=] { gear().changeSensorType(TID_BIT_STRING); };
    const auto chooseLine = [=] { gear().changeSensorType(TID_SCALAR); };
    const auto chooseOtherTexts = [this] { channels.findByName("Oil")->changeSensorType(TID_BIT_STRING); };
    const auto renameOther = [this] { channels.renameChannel(*channels.findByName("Oil"), "Gear"); };
    const auto connect = [=, this] { gear().setSource(RID_INPUT, channels.findByName("Lever")); };
    // Each case starts with before and then runs its edits in order. For example, "gone, and
    // another one renamed" replaces Gear by Oil, gives Oil texts and renames it to Gear; the old
    // readers must then take the number of the new channel.
    const struct {
        const char* what;
        std::function<void()> before;
        std::vector<std::function<void()>> edits;
        bool hasTexts; ///< in the end
    } cases[] = {
        {"another conversion", texts, {chooseLine}, false},
        {"another conversion, and back", texts, {chooseLine, chooseTexts}, true},
        {"a file without texts, and one with them", texts, {numbers, texts}, true},
        {"texts before the input", add, {chooseTexts, connect}, true},
        {"gone, and back with texts", numbers, {others, texts}, true},
        {"gone, and back without texts", texts, {others, numbers}, false},
        {"gone, and back as it was", texts, {others, texts}, true},
        {"renamed, gone, and back", texts, {rename, others, texts}, true},
        {"renamed, gone, and back without texts", texts, {rename, others, numbers}, false},
        {"gone, and another one renamed", numbers, {others, chooseOtherTexts, renameOther}, true},
        {"removed, and added as a number", texts, {remove, add}, false},
        {"removed, and added with texts", texts, {remove, add, chooseTexts, connect}, true},
    };
    for (const auto& [what, before, edits, hasTexts] : cases) {
        SCOPED_TRACE(what);
        before();
        // Lever is there in every case, because connect needs it as a source.
        edit([this] { received("Lever"); });
        // Pairs of an item and the reference to look at: showing must stay with the channel
        // itself, reading must follow its number.
        std::vector<std::pair<Item, uint16_t>> showing, reading;
        edit([&] {
            // Without texts there is no "Gear:Value", and Gear is itself the number.
            const Item read = item("Gear:Value") ? item("Gear:Value") : item("Gear");
            for (const uint16_t type : {GAUGE_TEXT_INPUT, GAUGE_TEXT_HISTORY}) {
                showing.emplace_back(gauge(type, "Text", item("Gear")), RID_CHANNEL);
                // The same text gauge is in both lists: it shows the channel, but its visibility
                // and colour inputs read the number. Two gauge types with two such inputs give
                // four entries, and three more follow.
                for (const uint16_t other : {RID_VISIBILITY_INPUT, RID_COLOUR_MODE_INPUT})
                    reading.emplace_back(showing.back().first, other);
            }
            const Item formula = addChannelWithTID(*setup, TID_MATHS, "Next");
            setMathScript(sensorOf(formula).get(), "$1 + 1");
            const Item rule = ledRule("High")->itemAt(TID_CONDITION, 0);
            writeLogicTerms(*rule, {{.comparator = Comparator::Greater, .limit = 3}});
            reading.insert(
                reading.end(),
                {{gauge(GAUGE_VALUE, "Value"), RID_CHANNEL}, {formula, RID_INPUT}, {rule, RID_INPUT}});
            for (const auto& [reader, input] : reading) reader->setReference(input, read);
        });
        for (const auto& each : edits) EXPECT_TRUE(isOneUndoStep(*setup, each));
        // The channel is called Shift if a rename was the last word on its name, and Gear
        // otherwise.
        const Item channel = item("Gear") ? item("Gear") : item("Shift");
        for (const auto& [gauge, input] : showing) EXPECT_EQ(gauge->getReference(input), channel);
        // With texts the number is found through the channel's companion reference, not by name,
        // so this also holds after a rename.
        for (const auto& [reader, input] : reading)
            EXPECT_EQ(reader->getReference(input), hasTexts ? getXref(*channel, RID_RAW_COMPANION) : channel)
                << reader->getString(VID_NAME) << input;
        // Leaving out the first letter matches both "Missing" and "missing". The undo loop after
        // it takes the setup back for the next case.
        EXPECT_THAT(newMessages(*setup), testing::Not(testing::Contains(testing::HasSubstr("issing"))));
        while (history.canUndo()) history.undo();
    }
}

TEST_F(ImportedTexts, AreNotNeededByReadersInOlderSetups) {
    const auto opened = openedAfter([this] {
        // Refers to "Gear:Value" by name although no such channel exists in this setup, as a setup
        // of the version set below may do.
        setReferenceByName(*gauge(GAUGE_VALUE, "Value"), RID_CHANNEL, TID_OUTPUT, "Gear:Value");
        info->setString(VID_EDITOR_VERSION, "2.4.13");
    });
    const Item waiting = getPageItem(*opened, 1)->getGroup(TID_GAUGE)->items().back();
    // The gauge goes on waiting, but for "Gear", so a later channel of that name can serve it with
    // or without texts.
    EXPECT_EQ(waiting->findReferenceItem(RID_CHANNEL)->getString(VID_NAME), "Gear");
}

/// Filters use the numbers in the frame, while users enter the values that the channel shows.
TEST_F(ImportedTexts, LeaveFiltersAndInitialValuesWhenTheFileHasAnotherFactor) {
    // Unlike the fixture's import(), this makes a signal of 16 bits in rpm, and only its factor
    // varies.
    const auto importRevs = [this](const char* factor) {
        ImportDbcModel model;
        model.loadText("BO_ 1 F: 8 X\n SG_ Revs : 0|16@1+ (" + std::string(factor) + ",0) [0|0] \"rpm\" X\n",
                       "car.dbc");
        ImportDbc(model, 0, ImportDbcMode::Replace, {nullptr, "Import", setup}).run();
    };
    importRevs("0.25");
    const CanSetupSignal revs(item("Revs"));
    // With a factor of 0.25, 600 rpm is 2400 in the frame; with 0.5 it is 1200. The text that the
    // user entered has to stay at 600.
    revs.timing().setInitialValueText("600");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { importRevs("0.5"); }));
    // Comparing both as a pair shows that the new factor did arrive, so the unchanged text is not
    // due to an import that did nothing.
    EXPECT_EQ(std::pair(revs.scaling().multiplier(), revs.timing().initialValueText()),
              std::pair(0.5, quor::String("600")));
}

} // namespace
