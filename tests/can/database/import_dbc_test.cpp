#include <random>
#include <set>
#include <sstream>

#include "can/database/database_setup.h"
#include "can/database/protected_can_file.h"
#include "can/receive/received_channels.h"
#include "can/transmit/can_transmit_msg.h"
#include "framework/services/files.h"
#include "setup/channels/channel_filter.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_scaling.h"
#include "setup/channels/channel_sensors.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_check_model.h"
#include "setup/store/can_identifiers.h"
#include "support/damaged_input.h"

using quor::CanId;
using quor::String;

namespace {

using Item = quor::RCPtr<SetupItem>;

constexpr const char* allOfEngine = "Revs,Oil,Gear,Boost,Corner,Left,Right";

/// One message with a byte for each name.
std::string dbcOf(const std::vector<std::string>& names) {
    std::string text = "BO_ 5 Frame: 8 ECU\n";
    for (const std::string& name : names) text += " SG_ " + name + " : 0|8@1+ (2,0) [0|0] \"\" X\n";
    return text;
}

std::string labelsBelow(const ImportDbcModel::Node& node) {
    std::string labels;
    for (int row = 0; row < node.childCount(); ++row) labels += node.child(row)->value.label.toUtf8() + ";";
    return labels;
}

class DbcImports : public testing::Test, protected DatabaseSetup {};

TEST_F(DbcImports, LeaveOutWhatIsDamagedUnlessItIsTicked) {
    ImportDbcModel model;
    model.loadText(
        "BO_ 1 A: 8 X\n SG_ Mode M : 0|8@1x (1,0) [0|0] \"\" X\n SG_ Inner m1 : 8|8@1+ (1,0) [0|0] \"\" X\n"
        " SG_ Plain : 16|8@1+ (1,0) [0|0] \"\" X\nBO_ 2 B: 8 X\n SG_ Last : 10|12@1+ (0.000",
        "cut.dbc");
    EXPECT_EQ(model.faults(), (std::vector<String>{"Line 6: The file ends within this line: it was cut off.",
                                                   "Line 2: This signal is damaged, and isn't ticked."}));
    const std::pair<const char*, ImportCheckState> states[] = {{"cut.dbc", ImportCheckState::Partly},
                                                               {"A (0x001)", ImportCheckState::Partly},
                                                               {"Inner", ImportCheckState::Unticked},
                                                               {"Plain", ImportCheckState::Ticked},
                                                               {"B (0x002)", ImportCheckState::Unticked}};
    for (const auto& [label, state] : states)
        EXPECT_EQ(model.findRow(label)->value.checkState, state) << label;
    ImportDbc(model, 0, ImportDbcMode::Import, task()).run();
    EXPECT_EQ(received(), "Plain");
    model.setCheckState(*model.findRow("Plain"), false);
    model.setCheckState(*model.findRow("Last"), true);
    ImportDbc(model, 0, ImportDbcMode::Import, task()).run();
    EXPECT_EQ(received(), "Plain,Last");
}

TEST_F(DbcImports, ShowASortedTreeWhoseTicksReachTheDatabase) {
    ImportDbcModel model;
    model.load(write("car.dbc", std::string(engineDbc) +
                                    "BO_ 3221225472 VECTOR__INDEPENDENT_SIG_MSG: 0 Loose\n"
                                    " SG_ Stray : 0|8@1+\n"));
    EXPECT_EQ(labelsBelow(*model.root()), "car.dbc;");
    EXPECT_EQ(labelsBelow(*model.findRow("car.dbc")), "Default Node;ECU;");
    EXPECT_EQ(labelsBelow(*model.findRow("Wheels (0x18FEF100)")), "Corner;Left;Right;");
    EXPECT_EQ(model.findRow("Revs")->value.detail, "Of the crank");
    auto& engine = *model.findRow("Engine (0x123)");
    EXPECT_TRUE(model.isExpanded(model.indexOfNode(&engine)));

    model.setCheckState(*model.findRow("car.dbc"), false);
    EXPECT_TRUE(model.database().selectedMessages().empty());
    EXPECT_TRUE(model.setValue(model.indexOfNode(model.findRow("Oil")), quor::ValueRole::CheckState, true));
    model.setCheckState(*model.findRow("Default Node"), true);
    EXPECT_EQ(engine.value.checkState, ImportCheckState::Partly);
    EXPECT_EQ(model.findRow("Left")->value.checkState, ImportCheckState::Ticked);

    ImportDbc importer(model, 0, ImportDbcMode::Import, task());
    std::vector<double> steps;
    importer.progress.connect([&](double done) { steps.push_back(done); });
    importer.run();
    EXPECT_EQ(received(), "Oil,Corner,Left,Right");
    EXPECT_EQ(steps, (std::vector{0.5, 1.0}));

    model.loadText(dbcOf(std::vector<std::string>(24, "A")), "many");
    EXPECT_FALSE(model.isExpanded(model.indexOfNode(model.findRow("Frame (0x005)"))));
    EXPECT_EQ(refusalOf([&] { model.load(pathOf("missing.dbc")); }),
              "Failed to open file '" + pathOf("missing.dbc") + "'\r\n\r\n" + quor::systemErrorText(ENOENT));
    EXPECT_EQ(refusalOf([&] { model.load(write("empty.dbc", "")); }),
              "No CAN networks present in this file.");
}

TEST_F(DbcImports, MakeSourcesAndChannelsInOneStep) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { import(engineDbc); }));
    EXPECT_EQ(lastStep(), "Import CAN data");
    EXPECT_EQ(received(), allOfEngine);

    const CanSetupSignal revs = signal("Revs");
    EXPECT_EQ(revs.place().bitField(), (quor::CanBitField{8, 16, quor::CanEndian::Big}));
    EXPECT_EQ(std::tuple(revs.scaling().multiplier(), revs.scaling().unitsText(), revs.comment()),
              std::tuple(0.25, "rpm", "Of the crank"));
    EXPECT_EQ(revs.sourceItem()->getInteger(VID_CAN_OUTPUT), 0x2460u);
    EXPECT_EQ(revs.sourceItem()->getInteger(VID_CANMASK), 3u);
    EXPECT_EQ(signal("Boost").timing().rate(), 20u);
    EXPECT_EQ(signal("Boost").place().dbcDataType(), CanDataType::Float);
    EXPECT_EQ(signal("Oil").scalingItem()->getString(VID_NAME), "x1 scalar");

    const CanSetupSignal right = signal("Right");
    EXPECT_EQ(right.sourceItem()->getInteger(VID_EXT_CAN_OUTPUT), 0xC7F78800);
    EXPECT_EQ(std::tuple(right.scaling().isReciprocal(), right.scaling().unitsText(), right.timing().rate()),
              std::tuple(true, "km/h", 0u));
    EXPECT_EQ(right.multiplexing().value(), CanMultiplexor::multiplexed(3));
    for (const auto& [name, length] : {std::pair{"Right", 2u}, {"Corner", 2u}, {"Revs", 0u}})
        EXPECT_EQ(signal(name).sourceItem()->getInteger(VID_CAN_MULTIPLEX_LENGTH), length) << name;

    const BitStringTable texts = *ChannelScaling(signal("Gear").scalingItem().get()).bitStrings;
    for (const auto& [value, text] : {std::pair{-1, "R"}, {0, "N"}, {3, "Third"}})
        EXPECT_EQ(*texts.find(uint64_t(int64_t(value))), text);
    EXPECT_FALSE(texts.find(7));
    EXPECT_EQ(channels.findChannel("Gear", ChannelFlag::Text)->member(UnifiedChannel::Member::Raw)->name(),
              "Gear:Value");
}

TEST_F(DbcImports, DoAsTheUserAnswersForTakenNames) {
    import(engineDbc);
    const uint32_t textTables = info->itemCount(TID_BIT_STRING);
    answer = {Choice::Skip, true};
    EXPECT_TRUE(changesNothing(*setup, [&] { import(engineDbc); }));
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_EQ(asked[0].message, "'Revs' already exists in the setup.");
    EXPECT_EQ(asked[0].suggestedName, "Revs (1)");

    // One of them is shown in other units, and so has a companion.
    edit([&] {
        signal("Revs").unifiedChannel()->overrideDisplayUnits(quor::units::UnitID::fromText("rad/s"));
        addChannel(*setup, ChannelKind::Scalar, "Reader")
            ->setReference(RID_INPUT, setup->findChannelItem("Revs"));
    });
    ASSERT_TRUE(setup->findChannelItem("Revs:Sensor"));
    answer = {Choice::Replace};
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { import(engineDbc, 1); }));
    EXPECT_EQ(asked.size(), 8u);
    EXPECT_EQ(received(0) + "|" + received(1), std::string("|") + allOfEngine);
    EXPECT_EQ(info->itemCount(TID_BIT_STRING), textTables);
    EXPECT_EQ(signal("Revs").unifiedChannel()->displayUnits().unit, "rad/s") << "as the user chose";
    EXPECT_EQ(getCanPort(setup->findChannelItem("Revs:Sensor")), 1);
    EXPECT_EQ(getCanPort(setup->findChannelItem("Reader")), 1);

    answer = {Choice::Rename, true};
    import(dbcOf({"Oil", "Oil", "Gear"}));
    EXPECT_EQ(received(), "Oil (1),Oil (2),Gear (1)");

    edit([&] { port().setObdiiMode(true); });
    answer = {Choice::Cancel};
    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_FALSE(import(dbcOf({"New", "Oil"}))); }));
    answer = {Choice(9)};
    EXPECT_EQ(refusalOf([&] { import(dbcOf({"New", "Oil"})); }),
              "ImportCan: Unhandled duplicate resolution state");
}

TEST_F(DbcImports, AskAboutEveryChannelAndKeepThoseOfTheDisplay) {
    add(ChannelKind::Logic, "Logic");
    CanTransmitMsg::create(*setup, 0, "Sent", CanId(1)).addSignal();
    answer = {Choice::Replace};
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { import(dbcOf({"Logic", "Time", "Sent", "Twin", "Twin"})); }));
    ASSERT_EQ(asked.size(), 3u);
    EXPECT_TRUE(asked[0].canReplace && !asked[1].canReplace);
    EXPECT_EQ(received(), "Logic,Time (1),Sent,Twin,Twin (1)");
    EXPECT_TRUE(setup->findChannelItem("Time")->isPredefined());

    // Its images would be gone, and what shows them has no use for a number.
    const Item selector = add(ChannelKind::BitmapSelector, "Map").item();
    answer = {Choice::Replace, true};
    import(dbcOf({"Map"}));
    EXPECT_FALSE(asked.back().canReplace);
    EXPECT_EQ(asked.back().message,
              "'Map' already exists in the setup. It is a graphic selector, and stays.");
    EXPECT_TRUE(selector->isValid() && signal("Map (1)"));
}

/// Users and databases may write all that the program writes.
TEST_F(DbcImports, LoseNoSignalHoweverItIsCalled) {
    std::string text = "BO_ 5 Frame: 8 ECU\n";
    std::string texts;
    size_t count = 0;
    for (const char* const ending : {"", "_string", "_string_2", "_raw", "_OnChangeRevert", "_CAN"})
        for (const char* const stem : {"Gear", "Oil"}) {
            const std::string name = std::string(stem) + ending;
            text += " SG_ " + name + " : 0|8@1+ (1,0) [0|0] \"\" X\n";
            if (++count % 3 == 0) texts += "VAL_ 5 " + name + " 0 \"Off\" 1 \"On\" ;\n";
        }
    import(text + texts);
    const std::string names = received();
    EXPECT_EQ(std::ranges::count(names, ','), count - 1);
    EXPECT_TRUE(reopensUnmodified(*setup));
    EXPECT_TRUE(channels.findByName("Gear") && channels.findByName("Gear string"));
    answer = {Choice::Replace, true};
    import(text + texts);
    EXPECT_EQ(received(), names);
    EXPECT_TRUE(reopensUnmodified(*setup));
}

TEST_F(DbcImports, ReplaceWhatThePortReceivesWithoutAQuestion) {
    add(ChannelKind::Logic, "Logic");
    import(engineDbc);
    import(dbcOf({"Elsewhere", "Stays"}), 1);
    addSignal("Own").setPredefined();
    for (int round = 0; round < 2; ++round) {
        import(dbcOf({"Gear", "Logic", "Elsewhere", "Twin", "Twin"}), 0, ImportDbcMode::Replace);
        EXPECT_EQ(received(0) + "|" + received(1), "Gear,Logic (1),Elsewhere,Twin,Twin (1)|Stays");
    }
    EXPECT_TRUE(asked.empty());
    EXPECT_TRUE(signal("Own"));
    EXPECT_FALSE(setup->findChannelItem("Gear:Value"));
}

TEST_F(DbcImports, ReplaceOnlyTheMessagesOfTheFile) {
    const auto message = [](const std::string& number, const std::string& signals) {
        return "BO_ " + number + " M" + number + ": 8 X\n" + signals;
    };
    const std::string revs = " SG_ Revs : 0|16@1+ (1,0) [0|0] \"\" X\n",
                      oil = " SG_ Oil : 16|16@1+ (1,0) [0|0] \"\" X\n",
                      speed = " SG_ Speed : 32|16@1+ (1,0) [0|0] \"\" X\n";
    import(message("1", revs + oil));
    import(message("2", speed));
    addSignal("Own", 3);
    const Item kept = signal("Speed").sourceItem();
    const std::string newEngine = message("1", revs + speed);
    ImportDbcModel model;
    model.loadText(newEngine, "engine.dbc");
    EXPECT_EQ(ImportDbc::ofOtherMessages(model, *setup, 0).size(), 2u);
    ImportDbc importer(model, 0, ImportDbcMode::ReplaceMessages, task());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { importer.run(); }));
    EXPECT_EQ(received(), "Speed,Own,Revs,Speed (1)");
    EXPECT_EQ(signal("Speed").sourceItem(), kept);
    ASSERT_EQ(importer.findings().size(), 2u);
    EXPECT_EQ(importer.findings()[0].text,
              "Signals that the database doesn't have any more are removed from port 1: Oil");
    EXPECT_EQ(importer.findings()[1].text,
              "Port 1 keeps signals of the same names as some of the database, and gauges and others still "
              "read those. The new ones are called: Speed (1)");
    EXPECT_TRUE(reopensUnmodified(*setup));
}

TEST_F(DbcImports, TellWhichReplacedSignalsTheFileLacksAndWhichWereNotSelected) {
    const std::string first = "BO_ 1 M1: 8 X\n SG_ Revs : 0|16@1+ (1,0) [0|0] \"\" X\n",
                      oil = " SG_ Oil : 16|16@1+ (1,0) [0|0] \"\" X\n",
                      second =
                          "BO_ 2 M2: 8 X\n SG_ Speed : 0|16@1+ (1,0) [0|0] \"\" X\n"
                          " SG_ Gear : 16|8@1+ (1,0) [0|0] \"\" X\n";
    import(first + oil + second);
    ImportDbcModel model;
    model.loadText(first + second, "engine.dbc");
    for (const char* const name : {"Speed", "Gear"}) model.setCheckState(*model.findRow(name), false);
    ImportDbc importer(model, 0, ImportDbcMode::Replace, task());
    importer.run();
    EXPECT_EQ(received(), "Revs");
    ASSERT_EQ(importer.findings().size(), 2u);
    EXPECT_EQ(importer.findings()[0].text,
              "Signals that the database doesn't have any more are removed from port 1: Oil");
    EXPECT_EQ(importer.findings()[1].text,
              "Signals that weren't selected are removed from port 1: Gear, Speed");
}

TEST_F(DbcImports, TellWhichReplacedSignalsComeInAnotherMessage) {
    const std::string first = "BO_ 1 M1: 8 X\n SG_ Revs : 0|16@1+ (1,0) [0|0] \"\" X\n",
                      oil = " SG_ Oil : 16|16@1+ (1,0) [0|0] \"\" X\n",
                      second = "BO_ 2 M2: 8 X\n SG_ Speed : 0|16@1+ (1,0) [0|0] \"\" X\n";
    import(first + oil + second);
    ImportDbcModel model;
    model.loadText(first + second + oil, "engine.dbc");
    ImportDbc importer(model, 0, ImportDbcMode::Replace, task());
    importer.run();
    EXPECT_EQ(received(), "Revs,Speed,Oil");
    ASSERT_EQ(importer.findings().size(), 1u);
    EXPECT_EQ(
        importer.findings()[0].text,
        "The database has these signals of port 1 in other messages now, and their channels go on: Oil");
}

TEST_F(DbcImports, TellWhatAnotherPortLosesToTheReplacedOne) {
    import(dbcOf({"Oil", "Gear", "Stays"}));
    ImportDbcModel model;
    model.loadText(dbcOf({"Oil", "Gear", "New"}), "other.dbc");
    ImportDbc importer(model, 1, ImportDbcMode::Replace, task());
    importer.run();
    EXPECT_EQ(received(0) + "|" + received(1), "Stays|Oil,Gear,New");
    ASSERT_EQ(importer.findings().size(), 1u);
    EXPECT_EQ(importer.findings()[0].text,
              "Port 1 doesn't receive these signals any more, as port 2 does now: Gear, Oil");
}

TEST_F(DbcImports, TellWhichReplacedSignalsCannotBeSelected) {
    const auto engineWith = [](const std::string& place) {
        return "BO_ 1 M1: 8 X\n SG_ Revs : 0|16@1+ (1,0) [0|0] \"\" X\n SG_ Oil : " + place +
               "@1+ (1,0) [0|0] \"\" X\n";
    };
    import(engineWith("16|16"));
    ImportDbcModel model;
    model.loadText(engineWith("56|16"), "engine.dbc");
    ImportDbc importer(model, 0, ImportDbcMode::Replace, task());
    importer.run();
    EXPECT_EQ(received(), "Revs");
    ASSERT_EQ(importer.findings().size(), 1u);
    EXPECT_EQ(
        importer.findings()[0].text,
        "Signals that the display can't read as the database has them now are removed from port 1: Oil");
}

TEST_F(DbcImports, TakeTheNumbersOfTextsAsTheSignalHasThem) {
    const auto numbersOf = [](const std::string& sign, const std::string& texts) {
        ImportDbcModel model;
        model.loadText(
            "BO_ 1 F: 8 X\n SG_ Gear : 0|4@1" + sign + " (1,0) [0|0] \"\" X\nVAL_ 1 Gear " + texts + " ;\n",
            "gear.dbc");
        std::string numbers;
        for (const auto& [value, text] :
             model.findRow("Gear")->value.as<sdb::Signal>()->properties.valueDescriptions)
            numbers += text + std::to_string(value) + " ";
        return numbers;
    };
    EXPECT_EQ(numbersOf("-", "15 \"R\" 0 \"N\" 7 \"G\" 16 \"X\""), "R-1 N0 G7 X16 ");
    EXPECT_EQ(numbersOf("-", "15 \"R\" -1 \"Reverse\""), "R15 Reverse-1 ");
    EXPECT_EQ(numbersOf("+", "-1 \"R\" 15 \"SNA\" -2 \"E\""), "R-1 SNA15 E14 ");
}

TEST_F(DbcImports, KeepTheLogRatesAndFiltersOfReplacedChannels) {
    import(engineDbc);
    edit([&] {
        signal("Revs").unifiedChannel()->overrideDisplayUnits(quor::units::UnitID::fromText("rad/s"));
        for (const char* const name : {"Revs", "Gear", "Left"}) {
            signal(name).sourceItem()->insertValueT<uint8_t>(VID_ABS_RATE, 3);
            changeSensorType(*signal(name).scaling().filters().addFilter(), TID_AVERAGE);
        }
        changeSensorType(*signal("Left").scaling().filters().addFilter(), TID_MAX);
    });
    const size_t channelCount = getChannelItems(*setup).size();
    answer = {Choice::Replace, true};
    for (const auto& [port, mode] : {std::pair{0, ImportDbcMode::Import}, {1, ImportDbcMode::Replace}}) {
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { import(engineDbc, port, mode); }));
        for (const auto& [name, filters] : {std::pair{"Revs", "Average Since Reset"},
                                            {"Gear", "Average Since Reset"},
                                            {"Left", "Multiple Filters"},
                                            {"Oil", ""}}) {
            EXPECT_EQ(signal(name).scaling().filterText(), filters) << name;
            for (const auto& item : {signal(name).sourceItem(), signal(name).unifiedChannel()->item()})
                EXPECT_EQ(item->getValueOr<uint8_t>(VID_ABS_RATE, 99), *filters ? 3 : 99) << name;
        }
        EXPECT_EQ(getChannelItems(*setup).size(), channelCount) << "nothing is left over";
    }
    EXPECT_TRUE(reopensUnmodified(*setup));
}

TEST_F(DbcImports, RefuseBeforeAnythingIsWritten) {
    addSignal("Own", 291).setPredefined();
    const String reasons =
        refusalOf([&] { import(std::string(engineDbc) + "BA_ \"GenMsgCycleTime\" BO_ 2566844672 -5;"); });
    EXPECT_TRUE(reasons.toUtf8().starts_with("Cannot change Rate [ms] for CAN ID #123")) << reasons.toUtf8();
    EXPECT_TRUE(
        reasons.Contains(String("\n\nCAN frame 'Wheels' (CAN ID 0x18FEF100) has GenMsgCycleTime -5 ms.")));

    import(dbcOf({"Secret", "Output"}), modelCanPort);
    edit([&] {
        signal("Output").sourceItem()->setName("Output source");
        port(modelCanPort).item()->insertValueT<bool>(VID_PROTECTED, true);
    });
    EXPECT_EQ(refusalOf([&] { import(dbcOf({"A"}), modelCanPort); }),
              "Protected model IPC signals can only be replaced by importing a JWX Model package.");
    EXPECT_EQ(refusalOf([&] { import(dbcOf({"A", "Secret"})); }),
              "Cannot overwrite a protected model IPC signal from another CAN port.");
    EXPECT_EQ(refusalOf([&] { import(dbcOf({"A", "Output"})); }),
              "Cannot overwrite a protected model IPC output from another CAN port.");
}

TEST_F(DbcImports, LeaveOutWhatNeverArrives) {
    const std::string text =
        "BO_ 1 Long: 20 ECU\n SG_ Early : 56|8@1+\n SG_ Late : 56|9@1+\n"
        "BO_ 2 Fast: 64 ECU\n SG_ Far : 500|12@1+\n"
        "BA_DEF_ BO_ \"VFrameFormat\" INT 0 15;\nBA_ \"VFrameFormat\" BO_ 2 15;";
    import(text);
    EXPECT_EQ(received(), "Early,Far");
    EXPECT_TRUE(signal("Far").isCanFd() && signal("Far").place().bitOffset() == 500);
    DatabaseSetup classic(DISPLAY_JW24);
    classic.import(text);
    EXPECT_EQ(classic.received(), "Early");
}

/// The display reads a multiplexed signal in the frames that have one value of the message's one multiplexor.
TEST_F(DbcImports, ReadSignalsOnlyInTheirFrames) {
    const std::string text =
        "BO_ 1 Cascade: 8 ECU\n"
        " SG_ Deep m1 : 24|8@1+\n SG_ Below m2M : 8|8@1+\n SG_ Plain m1 : 8|8@1+\n"
        " SG_ Many m3 : 8|8@1+\n SG_ Top M : 0|8@1+\n"
        " SG_ Second M : 40|8@1+\n SG_ Other m1 : 48|8@1+\n"
        "SG_MUL_VAL_ 1 Deep Below 1-1;\nSG_MUL_VAL_ 1 Below Top 2-2;\n"
        "SG_MUL_VAL_ 1 Plain Top 1-1;\nSG_MUL_VAL_ 1 Many Top 3-3, 5-6;\n"
        "SG_MUL_VAL_ 1 Other Second 1-1;\n"
        "BO_ 2 Far: 64 ECU\n SG_ Late M : 256|8@1+\n SG_ Lost m1 : 0|8@1+\n";
    ImportDbcModel model;
    model.loadText(text, "cascade");
    model.refuseSignals(
        [&](const sdb::Signal& each) { return ImportDbc::refusalOf(each, setup->getDisplayType()); });
    constexpr const char* further =
        "This signal depends on a further multiplexor. The display knows one in each message.";
    for (const auto& [name, reason] :
         {std::pair{"Deep", further},
          {"Other", further},
          {"Many", "This signal comes with several values of its multiplexor. The display knows one."},
          {"Lost", "The display doesn't find a multiplexor behind bit 255."}})
        EXPECT_EQ(model.findRow(name)->value.detail, reason);

    import(text);
    EXPECT_EQ(received(), "Below,Plain,Top,Second,Late");
    EXPECT_EQ(signal("Below").multiplexing().value(), CanMultiplexor::multiplexed(2));
    EXPECT_EQ(signal("Second").multiplexing().value(), CanMultiplexor());
    EXPECT_EQ(signal("Plain").multiplexing().findMultiplexor(), signal("Top").sourceItem());

    for (const ImportDbcMode mode : {ImportDbcMode::Replace, ImportDbcMode::Import}) {
        model.setCheckState(*model.root()->child(0), false);
        model.setCheckState(*model.findRow(mode == ImportDbcMode::Replace ? "Plain" : "Below"), true);
        ImportDbc(model, 0, mode, task(), resolver()).run();
    }
    EXPECT_EQ(received(), "Plain,Top,Below") << "what tells its frames comes with a signal, once";
}

TEST_F(DbcImports, KeepSignalsMultiplexedWhoseMultiplexorIsNoChannel) {
    import("BO_ 1 Tyres: 8 ECU\n SG_ Page M : 8|8@1+\n SG_ Left m1 : 16|8@1+\n");
    answer = {Choice::Replace, true};
    import("BO_ 2 Oil: 8 ECU\n SG_ Page M : 0|4@1+\n SG_ Sump m1 : 16|8@1+\n");
    EXPECT_EQ(signal("Page").canId(), CanId(2));
    EXPECT_EQ(signal("Left").sourceItem()->getInteger(VID_CAN_MULTIPLEX_START_BIT), 8u);
    answer = {Choice::Skip, true};
    import("BO_ 3 Gas: 8 ECU\n SG_ Page M : 24|4@1+\n SG_ Tank m1 : 16|8@1+\n");
    EXPECT_EQ(signal("Tank").sourceItem()->getInteger(VID_CAN_MULTIPLEX_START_BIT), 24u);
    EXPECT_TRUE(reopensUnmodified(*setup));
}

TEST_F(DbcImports, LogAgainWhatWasLoggedBeforeThePortWasCleared) {
    import(engineDbc);
    edit([&] { signal("Revs").sourceItem()->insertValueT<uint8_t>(VID_ABS_RATE, 3); });
    const auto importAgain = [&] {
        edit([&] { clearReceivedSignals(*setup, 0); });
        EXPECT_TRUE(reopensUnmodified(*setup));
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { import(engineDbc); }));
        EXPECT_TRUE(SignalChoices::keptSignals(*setup, 0).empty());
        EXPECT_FALSE(signal("Oil").sourceItem()->hasValue(VID_ABS_RATE));
        return signal("Revs").channelItem()->getValueOr<uint8_t>(VID_ABS_RATE, 0);
    };
    EXPECT_EQ(importAgain(), 3);
    edit([&] { signal("Revs").sourceItem()->deleteValue(VID_ABS_RATE); });
    EXPECT_EQ(importAgain(), 0) << "not as it was long ago";
}

/// Those who clear the port first, as one does for a new year, lose no more than those who replace its
/// signals.
TEST_F(DbcImports, GiveBackWhatTheUserGaveASignal) {
    const std::string brakes =
                          "BO_ 1 F: 8 X\n SG_ SW_Brake : 0|8@1+ (0.5,0) [0|0] \"°C\" X\n"
                          " SG_ Other : 8|8@1+ (1,0) [0|0] \"\" X\n"
                          " SG_ Level : 16|12@1+ (2,0) [0|0] \"\" X\n",
                      others = "BO_ 2 G: 8 X\n SG_ Other : 8|8@1+ (1,0) [0|0] \"\" X\n";
    add(ChannelKind::Logic, "Reset");
    import(brakes);
    signal("SW_Brake").setName("Brake");
    edit([&] {
        const CanSetupSignal brake = signal("Brake");
        brake.timing().setRate(100);
        brake.timing().setInitialValueText("50");
        brake.setComment("my note");
        brake.unifiedChannel()->overrideDisplayUnits(quor::units::UnitID::fromText("°F"));
        for (const Item& item : {brake.sourceItem(), brake.channelItem()})
            item->insertValueT<uint8_t>(VID_ABS_RATE, 3);
        changeSensorType(*signal("Level").channelItem(), TID_FUNCTION)
            ->itemAt(TID_FT_IOPAIR, 1)
            ->insertValueT<double>(VID_FTI_DOUBLE, 4095);
        // Logged for the sake of what is computed from it.
        signal("Other").sourceItem()->insertValueT<uint8_t>(VID_ABS_RATE, 2);
        const Item slip = add(ChannelKind::Scalar, "Slip").item();
        slip->setReference(RID_INPUT, signal("Other").channelItem());
        slip->insertValueT<uint8_t>(VID_ABS_RATE, 2);
        brake.channelItem()
            ->firstItem(TID_SIMULATOR)
            ->firstItem(TID_WAVEFORM)
            ->insertValueT<double>(VID_MAX, 7);
    });
    for (const auto& [tid, value] : {std::pair{TID_AVERAGE, 0.0}, {TID_LIMIT_FILTER, 80.0}}) {
        edit([&] { signal("Brake").scaling().filters().addFilter(); });
        ChannelFilter::Params filter(signal("Brake").scaling().filters().filters().back());
        filter.resetSource = setup->findChannelItem("Reset");
        filter.limit.maximum.assign(value);
        apply(*std::ranges::find(ChannelFilter::types(), tid, &ChannelFilter::Type::tid), filter);
    }
    const auto given = [&] {
        const CanSetupSignal brake = signal("Brake");
        if (!brake) return received();
        std::ostringstream text;
        text << received() << ' ' << brake.timing().rate() << ' ' << brake.timing().initialValueText() << ' '
             << brake.comment() << ' ' << getUnitsOverride(*brake.channelItem()).unit << ' '
             << int(getUnitsMode(*brake.channelItem()));
        for (const Item& filter : brake.scaling().filters().filters()) {
            const ChannelFilter::Params params(filter);
            text << ' ' << ChannelFilter::describe(filter) << ' ' << params.limit.maximum.value();
            if (params.resetSource) text << ' ' << params.resetSource->getString(VID_NAME);
        }
        for (const char* const name : {"Brake", "Other"})
            text << ' ' << int(signal(name).channelItem()->getValueOr<uint8_t>(VID_ABS_RATE, 99));
        const Item table = signal("Level").channelItem()->getReference(RID_SENSOR);
        text << ' '
             << (table->getTid() == TID_FUNCTION
                     ? table->itemAt(TID_FT_IOPAIR, 1)->getValueOr<double>(VID_FTI_DOUBLE, 0)
                     : -1);
        const Item simulator = brake.channelItem()->itemAt(TID_SIMULATOR, 0);
        text << ' ' << (simulator ? simulator->firstItem(TID_WAVEFORM)->getValueOr<double>(VID_MAX, 0) : 0);
        return text.str();
    };
    const std::string before = given();
    EXPECT_EQ(
        before,
        "Brake,Other,Level 100 122 °F my note F 1 Average Since Reset 100 Reset Value Reject 80 3 99 4095 7");
    const size_t channelCount = getChannelItems(*setup).size();
    answer = {Choice::Replace, true};
    const auto clear = [&] {
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { edit([&] { clearReceivedSignals(*setup, 0); }); }));
        EXPECT_EQ(getCanPortItem(*setup, 0)->itemCount(TID_SOURCE), 0u) << "nothing is left unseen";
        EXPECT_TRUE(reopensUnmodified(*setup));
    };
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"replaced", [&] { import(brakes, 0, ImportDbcMode::Replace); }},
        {"imported", [&] { import(brakes); }},
        {"cleared", [&] { clear(), import(brakes); }},
        {"cleared and replaced", [&] { clear(), import(brakes, 0, ImportDbcMode::Replace); }},
        {"other file first", [&] { import(others, 0, ImportDbcMode::Replace), import(brakes); }},
        {"other file to be cleared", [&] { clear(), import(others), clear(), import(brakes); }},
    };
    for (const auto& [name, goAndCome] : ways) {
        const int former = history.currentIndex().row();
        goAndCome();
        EXPECT_EQ(given(), before) << name;
        EXPECT_EQ(getChannelItems(*setup).size(), channelCount) << name;
        EXPECT_TRUE(SignalChoices::keptSignals(*setup, 0).empty()) << name;
        EXPECT_TRUE(reopensUnmodified(*setup)) << name;
        while (history.currentIndex().row() > former) history.undo();
        EXPECT_EQ(given(), before) << name << " and undone";
    }
    for (int round = 0; round < 3; ++round) {
        clear();
        import(others);
    }
    EXPECT_TRUE(SignalChoices::keptSignals(*setup, 0).empty()) << "nobody waits for it any more";

    import(brakes);
    signal("SW_Brake").setName("Brake");
    signal("Brake").setComment("my note");
    clear();
    add(ChannelKind::BitmapSelector, "Brake");
    import(brakes);
    EXPECT_EQ(signal("SW_Brake").comment(), "my note") << "another channel has its name now";
    EXPECT_TRUE(SignalChoices::keptSignals(*setup, 0).empty());
}

TEST_F(DbcImports, KeepCommentsThatTheUserWrote) {
    const auto commented = [](const std::string& revs, const std::string& oil) {
        return "BO_ 1 F: 8 X\n SG_ Revs : 0|8@1+ (1,0) [0|0] \"\" X\n SG_ Oil : 8|8@1+ (1,0) [0|0] \"\" X\n"
               "CM_ SG_ 1 Revs \"" +
               revs + "\";\nCM_ SG_ 1 Oil \"" + oil + "\";\n";
    };
    const auto comments = [&] { return signal("Revs").comment() + "," + signal("Oil").comment(); };
    import(commented("Of the crank", "Sump"));
    EXPECT_EQ(comments(), "Of the crank,Sump");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { signal("Revs").setComment("Reads 2% high"); }));
    import(commented("Crankshaft", "Gallery"), 0, ImportDbcMode::Replace);
    EXPECT_EQ(comments(), "Reads 2% high,Gallery");
    edit([&] { clearReceivedSignals(*setup, 0); });
    import(commented("Crank", "Sump"));
    EXPECT_EQ(comments(), "Reads 2% high,Sump");
    EXPECT_TRUE(reopensUnmodified(*setup));
    signal("Revs").setComment("Crank");
    import(commented("Again", "Sump"), 0, ImportDbcMode::Replace);
    EXPECT_EQ(comments(), "Again,Sump") << "the user had gone back to the database's";
    signal("Revs").setComment("Mine");
    signal("Revs").setComment("");
    import(commented("New", "Sump"), 0, ImportDbcMode::Replace);
    EXPECT_EQ(comments(), "New,Sump");
}

/// Two cars' units, or the left and the right one, have one database.
TEST_F(DbcImports, GiveEachUnitOfADatabaseItsOwnAgain) {
    const std::string gear = "BO_ 1 F: 8 X\n SG_ Gear : 0|8@1+ (1,0) [0|0] \"\" X\n";
    answer = {Choice::Rename};
    for (const uint32_t port : {0, 1}) import(gear, port);
    signal("Gear").setComment("left");
    signal("Gear (1)").setComment("right");
    asked.clear();
    for (const std::vector<uint32_t>& ports : {std::vector<uint32_t>{1}, {0}, {0, 1}, {1, 0}}) {
        for (const uint32_t port : ports) edit([&] { clearReceivedSignals(*setup, port); });
        for (const uint32_t port : ports) import(gear, port);
        EXPECT_EQ(received(0) + "|" + received(1), "Gear|Gear (1)");
        EXPECT_EQ(signal("Gear").comment() + signal("Gear (1)").comment(), "leftright");
        EXPECT_TRUE(asked.empty());
    }
}

/// The signals of a unit move to another bus, or the file was the wrong one.
TEST_F(DbcImports, LogAgainWhatWasLoggedBeforeAnotherFileReplacedIt) {
    const std::string gear = "BO_ 1 F: 8 X\n SG_ Gear : 0|8@1+ (1,0) [0|0] \"\" X\n",
                      other = "BO_ 2 G: 8 X\n SG_ Other : 0|8@1+ (1,0) [0|0] \"\" X\n";
    for (const uint32_t port : {0, 1})
        for (const ImportDbcMode mode : {ImportDbcMode::Import, ImportDbcMode::Replace}) {
            import(gear, 1);
            edit([&] { signal("Gear").sourceItem()->insertValueT<uint8_t>(VID_ABS_RATE, 3); });
            EXPECT_TRUE(isOneUndoStep(*setup, [&] { import(other, 1, ImportDbcMode::Replace); }));
            EXPECT_EQ(SignalChoices::keptSignals(*setup, 0).size(), 1u);
            EXPECT_TRUE(reopensUnmodified(*setup));
            import(gear, port, mode);
            EXPECT_EQ(signal("Gear").channelItem()->getValueOr<uint8_t>(VID_ABS_RATE, 0), 3);
            EXPECT_TRUE(SignalChoices::keptSignals(*setup, 0).empty());
            while (history.canUndo()) history.undo();
        }
}

/// As gauges and conditions find it by that name.
TEST_F(DbcImports, HaveASignalThatGetsAFormerNameGoOnAsThatOne) {
    const auto speed = [](const std::string& name, const std::string& scale) {
        return "BO_ 1 " + name + "s: 8 X\n SG_ " + name + " : 0|16@1+ (" + scale + ",0) [0|0] \"km/h\" X\n";
    };
    import(speed("Speed", "0.5"));
    edit([&] {
        const CanSetupSignal former = signal("Speed");
        former.unifiedChannel()->overrideDisplayUnits(quor::units::UnitID::fromText("mph"));
        former.setComment("my note");
        for (const Item& item : {former.sourceItem(), former.channelItem()})
            item->insertValueT<uint8_t>(VID_ABS_RATE, 3);
    });
    edit([&] {
        signal("Speed").timing().setInitialValueText("50");
        signal("Speed").scaling().filters().addFilter();
    });
    const auto given = [&](const char* name) {
        const CanSetupSignal now = signal(name);
        std::ostringstream text;
        text << now.timing().initialValueText() << ' ' << now.comment() << ' '
             << getUnitsOverride(*now.channelItem()).unit << ' ' << now.scaling().filters().filters().size();
        for (const Item& item : {now.sourceItem(), now.channelItem()})
            text << ' ' << int(item->getValueOr<uint8_t>(VID_ABS_RATE, 99));
        return text.str();
    };
    const std::string before = given("Speed");
    EXPECT_EQ(before, "50 mph my note mph 1 3 3");
    import(speed("vCar", "0.01"), 0, ImportDbcMode::Replace);
    const std::string fresh = given("vCar");
    EXPECT_TRUE(reopensUnmodified(*setup));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { signal("vCar").setName("Speed"); }));
    EXPECT_EQ(given("Speed"), before);
    EXPECT_TRUE(SignalChoices::keptSignals(*setup, 0).empty());
    EXPECT_TRUE(reopensUnmodified(*setup));
    history.undo();
    EXPECT_EQ(given("vCar"), fresh);

    edit([&] {
        signal("vCar").timing().setInitialValueText("0");
        for (const Item& item : {signal("vCar").sourceItem(), signal("vCar").channelItem()})
            item->insertValueT<uint8_t>(VID_ABS_RATE, 5);
    });
    signal("vCar").setName("Speed");
    EXPECT_EQ(given("Speed"), "0 mph my note mph 0 5 5") << "it has been given its own";
}

/// Its conditions and gauges find their channels again by name.
TEST_F(DbcImports, TellOfOtherNumbersAfterThePortWasCleared) {
    const auto dbc = [](const char* offset, const char* texts) {
        return std::string("BO_ 1 F: 8 X\n SG_ Map : 0|8@1+ (1,") + offset + ") [0|0] \"\" X\nVAL_ 1 Map " +
               texts + " ;\n";
    };
    const std::pair<std::string, const char*> cases[] = {
        {dbc("0", "0 \"Dry\" 1 \"Wet\""), ""},
        {dbc("0", "0 \"Wet\" 1 \"Dry\""), "Map (0 was \"Dry\", and is \"Wet\" now)"},
        {dbc("0", "0 \"Dry\" 4 \"Wet\""), "Map (1 was \"Wet\", which is 4 now)"},
        {dbc("1", "0 \"Dry\" 1 \"Wet\""), "another scale or offset now"},
    };
    import(cases[0].first);
    edit([&] {
        addChannel(*setup, ChannelKind::Scalar, "Reader")
            ->setReference(RID_INPUT, setup->findChannelItem("Map:Value"));
    });
    edit([&] {
        clearReceivedSignals(*setup, 0);
        SignalChoices::forgetLogRates(*setup);
    });
    EXPECT_TRUE(reopensUnmodified(*setup));
    for (const auto& [text, told] : cases) {
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { import(text); }));
        const auto& rows = setup->getSetupCheck().rows();
        EXPECT_EQ(rows.size(), *told ? 1U : 0U) << told;
        if (!rows.empty()) EXPECT_NE(rows.front()->message.toUtf8().find(told), std::string::npos) << told;
        EXPECT_TRUE(SignalChoices::keptSignals(*setup, 0).empty());
        history.undo();
    }
}

/// Who answers for all of them is asked again only about something else.
TEST_F(DbcImports, AskInOtherWordsAboutOtherSignals) {
    const auto frame = [](int id, const std::vector<const char*>& names) {
        std::string text = "BO_ " + std::to_string(id) + " F" + std::to_string(id) + ": 8 X\n";
        int bit = 0;
        for (const char* const name : names)
            text += std::string(" SG_ ") + name + " : " + std::to_string(8 * bit++) +
                    "|8@1+ (1,0) [0|0] \"\" X\n";
        return text;
    };
    import(frame(1, {"A", "B", "Moved", "Moved2"}) + frame(2, {"C", "D"}));
    add(ChannelKind::Logic, "Logic");
    answer = {Choice::Replace, true};
    import(frame(2, {"C", "D", "Moved", "Moved2", "Logic"}) + frame(1, {"A", "B"}));
    std::vector<String> questions;
    for (const ResolveDuplicateOptions& each : asked) questions.push_back(each.message);
    EXPECT_EQ(questions,
              (std::vector<String>{"'C' already exists in the setup.",
                                   "'Moved' already exists in the setup. There it comes in the message 'F1', "
                                   "and in the database in 'F2'.",
                                   "'Logic' already exists in the setup. It isn't received by CAN."}));
    EXPECT_EQ(received(), "C,D,Moved,Moved2,Logic,A,B");
}

TEST_F(DbcImports, GiveChannelsTheSignalsThatTheyHaveLost) {
    const char* const text = "BO_ 1 F: 8 X\n SG_ Ack : 0|8@1+ (1,0) [0|0] \"\" X\n";
    import(text);
    UnifiedChannel& alarm = add(ChannelKind::Logic, "Alarm");
    alarm.setSource(RID_INPUT, channels.findByName("Ack"));
    if (const SetupUndoScope scope(*setup, "Lose"); true) port(0).signals().front().sourceItem()->remove();
    answer = {Choice::Replace, false};
    import(text);
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_TRUE(asked[0].hasLostSignal && asked[0].canReplace);
    EXPECT_EQ(asked[0].message, "'Ack' already exists in the setup. It has lost its CAN signal.");
    EXPECT_EQ(received(), "Ack");
    EXPECT_EQ(alarm.sourceName(), "Ack");
}

/// Conditions and gauges read the number behind a text.
TEST_F(DbcImports, KeepTheReadersOfARenamedText) {
    const std::string number = "BO_ 1 F: 8 X\n SG_ Gear : 0|8@1+ (1,-1) [0|0] \"\" X\n",
                      text = number + "VAL_ 1 Gear 0 \"R\" 1 \"N\" 2 \"First\" ;\n";
    import(text);
    edit([&] {
        addChannel(*setup, ChannelKind::Scalar, "Reader")
            ->setReference(RID_INPUT, setup->findChannelItem("Gear:Value"));
    });
    signal("Gear").setName("Lever");
    const auto read = [&] {
        const auto input = setup->findChannelItem("Reader")->getReference(RID_INPUT);
        return input ? input->getReference(RID_SENSOR) : nullptr;
    };
    answer = {Choice::Replace, true};
    for (const auto& [dbc, mode] : {std::pair{text, ImportDbcMode::Import},
                                    {text, ImportDbcMode::Replace},
                                    {number, ImportDbcMode::Import}}) {
        import(dbc, 0, mode);
        EXPECT_EQ(received(), "Lever");
        ASSERT_TRUE(read());
        EXPECT_EQ(read()->getValueOr<double>(VID_OFFSET, 0), -1) << "the first gear is 1";
    }
    const auto warnings = [&] { return setup->getSetupCheck().rowCount(); };
    EXPECT_EQ(warnings(), 0);
    import(text);
    edit([&] { signal("Lever").scaling().setOffset(0); });
    import(text);
    EXPECT_EQ(warnings(), 1) << "limits may be those of other numbers";
    EXPECT_TRUE(reopensUnmodified(*setup));
}

TEST_F(DbcImports, TellWhichNumbersStandForNoValue) {
    const auto dbc = [](const char* range, const char* texts) {
        return std::string("BO_ 1 F: 8 X\n SG_ Oil : 0|8@1+ (1,-40) ") + range + " \"degC\" X\nVAL_ 1 Oil " +
               texts + " ;\n";
    };
    struct Case {
        const char *range, *texts, *told;
    };
    answer = {Choice::Replace, true};
    const auto toldBy = [this](const std::string& text) {
        ImportDbcModel model;
        model.loadText(text, "engine.dbc");
        ImportDbc importer(model, 0, ImportDbcMode::Import, task(), resolver());
        importer.run();
        return importer.findings().empty() ? String() : importer.findings().front().text;
    };
    for (const Case& each : {Case{"[0|0]", "255 \"SNA\" 254 \"ERR\"", "Oil (215 \u00B0C is \"SNA\")"},
                             {"[-40|160]", "0 \"Off\" 230 \"SNA\"", "Oil (190 \u00B0C is \"SNA\")"},
                             {"[-40|215]", "0 \"Cold\"", ""}}) {
        const String told = toldBy(dbc(each.range, each.texts));
        EXPECT_TRUE(told.EndsWith(String(each.told))) << told;
        EXPECT_EQ(told.empty(), String(each.told).empty()) << told;
    }
    signal("Oil").unifiedChannel()->overrideDisplayUnits(quor::units::UnitID::fromText("temperature:F"));
    EXPECT_TRUE(toldBy(dbc("[0|0]", "255 \"SNA\"")).EndsWith(String("Oil (419 \u00B0F is \"SNA\")")));
    for (const uint16_t tid : {TID_AVERAGE, TID_LIMIT_FILTER}) {
        edit([&] { changeSensorType(*signal("Oil").scaling().filters().addFilter(), tid); });
        EXPECT_EQ(toldBy(dbc("[0|0]", "255 \"SNA\"")).empty(), tid == TID_LIMIT_FILTER);
    }
}

TEST_F(DbcImports, TellWhenLimitsAreThoseOfOtherNumbers) {
    const auto dbc = [](const std::string& scaling, const std::string& texts) {
        return "BO_ 1 F: 8 X\n SG_ Gear : 0|8@1+ (" + scaling + ") [0|0] \"\" X\n" +
               (texts.empty() ? texts : "VAL_ 1 Gear " + texts + " ;\n");
    };
    const std::string texts = "0 \"R\" 1 \"N\"";
    const String otherScaling =
        "On CAN port 1, the numbers of these channels have another scale or offset now. Check the limits "
        "that are compared "
        "with them: Gear";
    const struct {
        const char* scaling;
        std::string texts;
        String message;
    } cases[] = {
        {"1,-1", texts + " 2 \"First\"", {}},
        {"1,-1", "0 \"N\" 1 \"R\"",
         "On CAN port 1, numbers of these channels have other texts now. Check the limits that are compared "
         "with them: "
         "Gear (0 was \"R\", and is \"N\" now)"},
        {"1,-1", "0 \"R\" 4 \"N\"",
         "On CAN port 1, numbers of these channels have other texts now. Check the limits that are compared "
         "with them: "
         "Gear (1 was \"N\", which is 4 now)"},
        {"1,-1", "1 \"N\"",
         "On CAN port 1, numbers of these channels have other texts now. Check the limits that are compared "
         "with them: "
         "Gear (0 was \"R\", and has no text now)"},
        {"1,0", texts, otherScaling},
        {"1,0", {}, otherScaling},
        {"1,-1", {}, {}},
    };
    answer = {Choice::Replace, true};
    for (const bool isRead : {true, false})
        for (const ImportDbcMode mode : {ImportDbcMode::Import, ImportDbcMode::Replace})
            for (const auto& [scaling, textsNow, message] : cases) {
                SCOPED_TRACE(scaling + textsNow);
                import(dbc("1,-1", texts));
                edit([&] {
                    addChannel(*setup, ChannelKind::Scalar, "Reader")
                        ->setReference(RID_INPUT, setup->findChannelItem(isRead ? "Gear:Value" : "Gear"));
                });
                EXPECT_TRUE(isOneUndoStep(*setup, [&] { import(dbc(scaling, textsNow), 0, mode); }));
                const auto& told = setup->getSetupCheck().rows();
                if (message.empty() || (!isRead && message != otherScaling))
                    EXPECT_TRUE(told.empty());
                else
                    EXPECT_TRUE(told.size() == 1 && told.front()->message == message);
                while (history.canUndo()) history.undo();
            }
    import(dbc("1,-1", {}));
    import(dbc("1,0", texts));
    ASSERT_EQ(setup->getSetupCheck().rowCount(), 1);
    EXPECT_EQ(setup->getSetupCheck().rows().front()->message, otherScaling);
    for (const uint32_t port : {0, 1}) {
        import(engineDbc, port);
        EXPECT_EQ(setup->getSetupCheck().rowCount(), 1) << "other databases have nothing to do with it";
    }
}

TEST_F(DbcImports, FollowAMultiplexorToOtherBits) {
    import("BO_ 1 Tyres: 8 ECU\n SG_ Page M : 0|8@1+\n SG_ Left m1 : 8|8@1+\n");
    answer = {Choice::Replace, true};
    import("BO_ 1 Tyres: 8 ECU\n SG_ Selector M : 56|8@1+\n SG_ Left m1 : 8|8@1+\n");
    EXPECT_EQ(signal("Left").sourceItem()->getInteger(VID_CAN_MULTIPLEX_START_BIT), 56u);
    EXPECT_EQ(signal("Page").multiplexing().value(), CanMultiplexor()) << "the channel stays";
}

/// Two messages have a signal of one name, and a new version of the file has them the other way round.
TEST_F(DbcImports, KnowTheirSignalsByTheirMessages) {
    const auto frame = [](int id, const char* length) {
        return "BO_ " + std::to_string(id) + " F" + std::to_string(id) + ": 8 ECU\n SG_ Temp : 0|" + length +
               "@1+ (1,0) [0|0] \"°C\" X\n";
    };
    const size_t emptyCount = getChannelItems(*setup).size();
    import(frame(1, "8") + frame(2, "8"));
    edit([&] {
        signal("Temp (1)").unifiedChannel()->overrideDisplayUnits(quor::units::UnitID::fromText("F"));
        signal("Temp (1)").sourceItem()->insertValueT<uint8_t>(VID_ABS_RATE, 3);
        signal("Temp (1)").timing().setInitialValue(20);
        changeSensorType(*signal("Temp (1)").scaling().filters().addFilter(), TID_AVERAGE);
    });
    const String units = signal("Temp (1)").unifiedChannel()->displayUnits().toText();
    ASSERT_NE(units, signal("Temp").unifiedChannel()->displayUnits().toText());
    const size_t channelCount = getChannelItems(*setup).size();
    answer = {Choice::Replace, true};
    const auto expectChoices = [&](const char* length) {
        SCOPED_TRACE(length);
        EXPECT_EQ(received().size(), std::string("Temp,Temp (1)").size());
        const CanSetupSignal kept = signal("Temp (1)");
        EXPECT_EQ(quor::toString(kept.place().bitLength()), length);
        EXPECT_EQ(kept.unifiedChannel()->displayUnits().toText(), units);
        EXPECT_EQ(kept.sourceItem()->getValueOr<uint8_t>(VID_ABS_RATE, 99), 3);
        EXPECT_EQ(kept.timing().initialValue(), 20);
        EXPECT_EQ(kept.scaling().filterText(), "Average Since Reset");
        EXPECT_EQ(signal("Temp").scaling().filterText(), "");
        EXPECT_EQ(getChannelItems(*setup).size(), channelCount) << "nothing is left over";
    };
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { import(frame(2, "9") + frame(1, "10")); }));
    EXPECT_EQ(signal("Temp (1)").canId(), CanId(2));
    expectChoices("9");
    import(frame(2, "11") + frame(1, "10"), 0, ImportDbcMode::Replace);
    expectChoices("11");
    import(frame(1, "10") + frame(3, "13"), 0, ImportDbcMode::Replace);
    EXPECT_EQ(signal("Temp (1)").canId(), CanId(3)) << "its message has another identifier now";
    expectChoices("13");

    edit([&] { signal("Temp (1)").setName("Water"); });
    for (const char* const length : {"13", "13"}) {
        import(frame(3, length) + frame(1, "10"), 0, ImportDbcMode::Replace);
        EXPECT_EQ(received(), "Water,Temp") << "the user's name stays, too";
        EXPECT_EQ(signal("Water").scaling().filterText(), "Average Since Reset");
    }
    EXPECT_EQ(getChannelItems(*setup).size(), channelCount);
    import(frame(3, "13"), 1, ImportDbcMode::Replace);
    EXPECT_EQ(received(0) + "|" + received(1), "Water,Temp|Temp (1)") << "buses have signals of one name";
    import(frame(1, "10"), 0, ImportDbcMode::Replace);
    import(frame(1, "10"), 1, ImportDbcMode::Replace);
    EXPECT_EQ(received(0) + "|" + received(1), "|Temp");
    EXPECT_EQ(getChannelItems(*setup).size(), emptyCount + 2) << "the filters have gone too";
    EXPECT_TRUE(reopensUnmodified(*setup));
}

TEST_F(DbcImports, GiveTheUsersNameToNothingElse) {
    import("BO_ 1 F: 8 X\n SG_ Oil : 0|8@1+ (1,0) [0|0] \"degC\" X\n SG_ Gas : 8|8@1+ (1,0) [0|0] \"\" X\n");
    edit([&] { signal("Oil").setName("Sump"), signal("Gas").setName("Fuel"); });
    import("BO_ 1 F: 8 X\n SG_ Boost : 0|8@1+ (1,0) [0|0] \"bar\" X\n SG_ Gas : 8|8@1+ (1,0) [0|0] \"l\" X\n",
           0, ImportDbcMode::Replace);
    EXPECT_EQ(received(), "Boost,Fuel");
}

/// Each week a database comes with the same messages under other identifiers. Files of older programs lack
/// the signals' own names.
TEST_F(DbcImports, FollowTheirMessagesToOtherIdentifiers) {
    struct Frame {
        const char* name;
        int id;
        std::string signals;
    };
    const auto dbc = [](const std::vector<Frame>& frames) {
        std::string text;
        for (const auto& [name, id, signals] : frames) {
            text += "BO_ " + std::to_string(id) + " " + name + ": 8 ECU\n";
            for (int bit = 0; const char signal : signals)
                text += std::string(" SG_ ") + signal + " : " + std::to_string(8 * bit++) +
                        "|8@1+ (1,0) [0|0] \"\" X\n";
        }
        return text;
    };
    // The signal C counts the frames of each message.
    const struct {
        const char* what;
        std::vector<Frame> before, after;
        std::string expected; // "name:identifier" of each
        bool isNameNeeded = false;
    } cases[] = {
        {"one moves",
         {{"A", 1, "Ca"}, {"B", 2, "Cb"}},
         {{"A", 1, "Ca"}, {"B", 3, "Cb"}},
         "C:1 C (1):3 a:1 b:3"},
        {"all move on by one",
         {{"A", 1, "Ca"}, {"B", 2, "Cb"}},
         {{"A", 2, "Ca"}, {"B", 3, "Cb"}},
         "C:2 C (1):3 a:2 b:3"},
        {"they change places",
         {{"A", 1, "Ca"}, {"B", 2, "Cb"}},
         {{"B", 1, "Cb"}, {"A", 2, "Ca"}},
         "C:2 C (1):1 a:2 b:1"},
        {"a signal moves, too",
         {{"A", 1, "Cax"}, {"B", 2, "Cb"}},
         {{"A", 3, "Ca"}, {"B", 4, "Cbx"}},
         "C:3 C (1):4 a:3 b:4 x:4"},
        {"both have the same signals",
         {{"A", 1, "CD"}, {"B", 2, "CD"}},
         {{"A", 1, "CD"}, {"B", 3, "CD"}},
         "C:1 C (1):3 D:1 D (1):3"},
        {"both of these move on",
         {{"A", 1, "CD"}, {"B", 2, "CD"}},
         {{"A", 2, "CD"}, {"B", 3, "CD"}},
         "C:2 C (1):3 D:2 D (1):3",
         true},
    };
    answer = {Choice::Replace, true};
    for (const bool hasNames : {true, false})
        for (const ImportDbcMode mode : {ImportDbcMode::Import, ImportDbcMode::Replace})
            for (const auto& entry : cases) {
                if (entry.isNameNeeded && !hasNames) continue;
                SCOPED_TRACE(entry.what);
                import(dbc(entry.before));
                if (!hasNames)
                    edit([&] {
                        for (const CanSetupSignal& each : port().signals())
                            each.sourceItem()->deleteValue(VID_IDENTIFIER);
                    });
                EXPECT_TRUE(isOneUndoStep(*setup, [&] { import(dbc(entry.after), 0, mode); }));
                std::map<std::string, uint32_t> told;
                for (const CanSetupSignal& each : port().signals())
                    if (!each.isPredefined()) told[each.name().toUtf8()] = each.canId().number();
                std::string list;
                for (const auto& [name, id] : told)
                    list += (list.empty() ? "" : " ") + name + ":" + std::to_string(id);
                EXPECT_EQ(list, entry.expected);
                while (history.canUndo()) history.undo();
            }
}

/// Both are temperatures, and the new one has come to the bits of the old one.
TEST_F(DbcImports, KnowARenamedSignalByItsNameInTheDatabase) {
    const auto signalAt = [](const char* name, int bit) {
        return std::string(" SG_ ") + name + " : " + std::to_string(bit) + "|8@1+ (1,0) [0|0] \"degC\" X\n";
    };
    answer = {Choice::Replace, true};
    import("BO_ 1 F: 8 X\n" + signalAt("Oil", 0) + signalAt("Gas", 8));
    edit([&] { signal("Oil").setName("Sump"); });
    for (const ImportDbcMode mode : {ImportDbcMode::Import, ImportDbcMode::Replace}) {
        import("BO_ 1 F: 8 X\n" + signalAt("Fuel", 0) + signalAt("Gas", 8) + signalAt("Oil", 16), 0, mode);
        EXPECT_EQ(signal("Sump").place().bitOffset(), 16);
        EXPECT_EQ(signal("Fuel").place().bitOffset(), 0);
        EXPECT_FALSE(signal("Oil"));
    }
    import("BO_ 1 F: 8 X\n" + signalAt("Gas", 8) + "BO_ 2 G: 8 X\n" + signalAt("Oil", 24));
    EXPECT_EQ(signal("Sump").canId(), CanId(2)) << "it has come into another message";
    edit([&] { signal("Gas").setName("Petrol"); });
    for (const int id : {3, 4}) {
        import("BO_ " + std::to_string(id) + " F: 8 X\n" + signalAt("Gas", 8));
        EXPECT_EQ(signal("Petrol").canId(), CanId(uint32_t(id)))
            << "Fuel has stayed under the first identifier";
    }
    import("BO_ 2 G: 8 X\n" + signalAt("Air", 32), 0, ImportDbcMode::Replace);
    EXPECT_EQ(received(), "Air");
}

/// The supplier gives signals other names. Where only one can be meant, its channel goes on.
TEST_F(DbcImports, KnowASignalThatTheDatabaseRenamed) {
    const auto dbc = [](const std::string& signals) {
        std::string texts; // they don't make a text of the speed
        for (const char* name : {"EngSpd", "EngineSpeed"})
            texts += std::string("VAL_ 1 ") + name + " 65535 \"SNA\" 65534 \"Init\" ;\n";
        return "BO_ 1 F: 8 X\n" + signals + texts;
    };
    const std::string speed = " : 0|16@1+ (0.25,0) [0|0] \"rpm\" X\n",
                      gear = " : 16|4@1+ (1,0) [0|0] \"\" X\n";
    const std::string before = " SG_ EngSpd" + speed + " SG_ Gr" + gear;
    const struct {
        const char* what;
        std::string after, received;
    } cases[] = {
        {"renamed", " SG_ EngineSpeed" + speed + " SG_ Gear" + gear, "EngSpd,Gr"},
        {"scaled otherwise", " SG_ EngineSpeed : 0|16@1+ (0.5,0) [0|0] \"rpm\" X\n SG_ Gr" + gear,
         "EngineSpeed,Gr"},
        {"of the other byte order", " SG_ EngineSpeed : 7|16@0+ (0.25,0) [0|0] \"rpm\" X\n SG_ Gr" + gear,
         "EngineSpeed,Gr"},
        {"of another quantity", " SG_ Oil : 0|16@1+ (0.25,0) [0|0] \"bar\" X\n SG_ Gr" + gear, "Oil,Gr"},
        {"two at the bits", " SG_ One" + speed + " SG_ Two" + speed + " SG_ Gr" + gear, "One,Two,Gr"},
        {"the former one is elsewhere",
         " SG_ New" + speed + " SG_ EngSpd : 32|16@1+ (0.25,0) [0|0] \"rpm\" X\n SG_ Gr" + gear,
         "New,EngSpd,Gr"},
    };
    for (const auto& [what, after, expected] : cases) {
        SCOPED_TRACE(what);
        import(dbc(before));
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { import(dbc(after), 0, ImportDbcMode::Replace); }));
        EXPECT_EQ(received(), expected);
        while (history.canUndo()) history.undo();
    }

    import(dbc(before));
    edit([&] { signal("EngSpd").sourceItem()->insertValueT<uint8_t>(VID_ABS_RATE, 3); });
    answer = {Choice::Replace, true};
    import(dbc(cases[0].after));
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_EQ(asked[0].message,
              "'EngineSpeed' stands where the database had 'EngSpd', and seems to be the "
              "same signal. The channel 'EngSpd' reads it.");
    EXPECT_EQ(asked[0].suggestedName, "EngineSpeed");
    EXPECT_EQ(signal("EngSpd").sourceItem()->getValueOr<uint8_t>(VID_ABS_RATE, 0), 3);
    EXPECT_EQ(setup->getSetupCheck().rows().front()->message,
              "Signals on CAN port 1 have new names in the database, and go on in their channels: "
              "EngineSpeed (EngSpd), Gear (Gr)");
    import(dbc(" SG_ EngineSpeed : 8|16@1+ (0.5,0) [0|0] \"rpm\" X\n SG_ Gear" + gear));
    EXPECT_EQ(received(), "EngSpd,Gr") << "it is known by its new name from now on";
    EXPECT_EQ(signal("EngSpd").place().bitOffset(), 8);
    EXPECT_EQ(setup->getSetupCheck().rowCount(), 0);
    history.undo();
    EXPECT_EQ(setup->getSetupCheck().rowCount(), 1);
}

/// Its channel would go on reading the bytes, which have another meaning now.
TEST_F(DbcImports, TellWhatStandsInThePlaceOfASignalThatStays) {
    const std::string gear = " SG_ Gear : 16|8@1+ (1,0) [0|0] \"\" X\n";
    const std::string after = "BO_ 1 F: 8 X\n SG_ POil : 0|16@1+ (0.1,0) [0|0] \"kPa\" X\n" + gear;
    import("BO_ 1 F: 8 X\n SG_ Oil : 0|16@1+ (0.01,0) [0|0] \"bar\" X\n" + gear);
    addSignal("Own", 1).place().setBitLength(64);
    answer = {Choice::Replace, true};
    import(after);
    EXPECT_EQ(received(), "Oil,Own,POil,Gear");
    const auto& told = setup->getSetupCheck().rows();
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told.front()->message,
              "On CAN port 1, the database has other signals in the place of: Oil (POil)");
    import(after, 0, ImportDbcMode::Replace);
    EXPECT_TRUE(told.empty());
}

/// A supplier's database through the weeks. Each signal has a reader in the setup, which must never read
/// another one.
class WeeklyDatabase {
  public:
    struct Signal {
        int number;
        std::string name;
        int place; // a byte of the frame
        double factor;
        std::string unit;
    };
    struct Message {
        std::string name;
        int id;
        std::vector<Signal> signals;
    };

    WeeklyDatabase(std::mt19937& random, int firstId) : random(random), firstId(firstId) {
        for (int index = 0; index < 5; ++index) {
            messages.push_back({newName(), newId(), {}});
            add(messages.back(), "Counter");
            for (int count = 0; count < 4; ++count) add(messages.back());
        }
    }

    void change() {
        Message& message = messages[random() % messages.size()];
        Signal& signal = message.signals[random() % message.signals.size()];
        switch (random() % 8) {
            case 0:
                if (!isTouched(signal)) signal.name = "S" + std::to_string(++names);
                return;
            case 1: {
                Signal& other = message.signals[random() % message.signals.size()];
                if (isTouched(signal) || isTouched(other)) return;
                return std::swap(signal.place, other.place);
            }
            case 2:
                if (touched.insert(-1 - int(&message - messages.data())).second) message.id = newId();
                return;
            case 3:
                if (touched.insert(-1 - int(&message - messages.data())).second) message.name = newName();
                return;
            case 4:
                if (!isTouched(signal)) signal.factor = newFactor();
                return;
            case 5:
                if (!isTouched(signal)) signal.unit = signal.unit == "degC" ? "K" : "degC";
                return;
            case 6:
                if (message.signals.size() < 8) add(message);
                return;
            default:
                if (message.signals.size() > 4 && !isTouched(signal))
                    message.signals.erase(message.signals.begin() + (&signal - message.signals.data()));
        }
    }
    void endWeek() { touched.clear(); }

    std::string text() const {
        std::ostringstream text;
        text.precision(17);
        for (const Message& message : messages) {
            text << "BO_ " << message.id << " " << message.name << ": 8 X\n";
            for (const Signal& signal : message.signals)
                text << " SG_ " << signal.name << " : " << 8 * signal.place << "|8@1+ (" << signal.factor
                     << ",0) [0|0] \"" << signal.unit << "\" X\n";
        }
        return text.str();
    }

    std::vector<Message> messages;

  private:
    bool isTouched(const Signal& signal) { return !touched.insert(signal.number).second; }
    int newId() { return firstId + ++ids; }
    std::string newName() { return "Frame" + std::to_string(firstId + ++names); }
    double newFactor() { return 1 + ++factors / 64.0; }
    void add(Message& message, const std::string& name = {}) {
        int place = 0;
        while (std::ranges::count(message.signals, place, &Signal::place) != 0) ++place;
        const int number = ++numbers;
        message.signals.push_back(
            {number, name.empty() ? "S" + std::to_string(++names) : name, place, newFactor(), "degC"});
        touched.insert(number);
    }

    std::mt19937& random;
    const int firstId;
    int ids = 0, names = 0, numbers = 0, factors = 0;
    std::set<int> touched; // this week
};

TEST_F(DbcImports, FollowEachSignalThroughTheWeeks) {
    const uint32_t seed = 83 + uint32_t(GTEST_FLAG_GET(random_seed));
    for (uint32_t run = 0; run < 6; ++run) {
        SCOPED_TRACE("seed " + std::to_string(seed + run));
        std::mt19937 random(seed + run);
        WeeklyDatabase databases[] = {{random, 0x100}, {random, 0x400}};
        std::map<std::string, String> readers;
        for (int week = 0; week < 12; ++week) {
            const uint32_t bus = random() % 2;
            WeeklyDatabase& database = databases[bus];
            const std::string before = week == 0 ? "" : database.text();
            for (size_t count = random() % 6; count > 0; --count) database.change();
            database.endWeek();
            const auto mode = random() % 2 ? ImportDbcMode::Import : ImportDbcMode::Replace;
            ImportDbcModel model;
            model.loadText(database.text(), "test.dbc");
            // The other bus has signals of the same names.
            ImportDbc(model, bus, mode, task(), [](const ResolveDuplicateOptions& conflict) {
                return ResolveDuplicateResult{conflict.isSameSignal ? Choice::Replace : Choice::Rename, true};
            }).run();
            for (const auto& message : database.messages)
                for (const auto& told : message.signals) {
                    const std::string reader = "R" + std::to_string(bus) + "." + std::to_string(told.number);
                    const auto item = setup->findChannelItem(reader);
                    const auto isMeant = [&](const CanSetupSignal& each) {
                        return each.canId() == CanId(uint32_t(message.id)) &&
                               each.place().bitOffset() == 8 * told.place &&
                               each.scaling().multiplier() == told.factor;
                    };
                    if (item) {
                        const auto input = item->getReference(RID_INPUT);
                        const CanSetupSignal read(input);
                        EXPECT_TRUE(isMeant(read))
                            << week << " " << reader << " reads " << read.name() << " of "
                            << read.canId().number() << " at " << read.place().bitOffset() << " for "
                            << told.name << " of " << message.id
                            << (mode == ImportDbcMode::Import ? " (import)" : " (replace)") << received(bus)
                            << "\n"
                            << before << "\n"
                            << database.text();
                        if (HasFailure()) return;
                        continue;
                    }
                    const auto signals = port(bus).signals();
                    const auto found = std::ranges::find_if(signals, isMeant);
                    ASSERT_NE(found, signals.end()) << told.name;
                    edit([&] {
                        addChannel(*setup, ChannelKind::Scalar, reader)
                            ->setReference(RID_INPUT, found->channelItem());
                        if (random() % 5 == 0) found->setName("User" + std::to_string(random()));
                    });
                }
        }
        EXPECT_TRUE(reopensUnmodified(*setup));
        while (history.canUndo()) history.undo();
    }
}

/// The same messages, the last one first.
std::string withMessagesReversed(const std::string& text) {
    std::istringstream lines(text);
    std::string messages, message, others;
    bool isInMessage = false;
    for (std::string line; std::getline(lines, line);) {
        const size_t start = line.find_first_not_of(" \t");
        const std::string keyword = start == std::string::npos ? "" : line.substr(start, 4);
        if (keyword == "BO_ ") messages = std::exchange(message, {}) + messages;
        isInMessage = keyword == "BO_ " || (isInMessage && keyword == "SG_ ");
        (isInMessage ? message : others) += line + '\n';
    }
    return message + messages + others;
}

/// Files of other projects, which aren't part of this one.
TEST_F(DbcImports, KeepTheChoicesForTheSignalsOfAnyDatabase) {
    if (!std::filesystem::exists(DBC_SAMPLES)) GTEST_SKIP() << "The samples aren't here.";
    for (const auto& file : std::filesystem::directory_iterator(DBC_SAMPLES)) {
        SCOPED_TRACE(file.path().filename());
        DatabaseSetup s;
        s.answer = {Choice::Replace, true};
        const std::string text = quor::readFileBytes(String(file.path().string()));
        s.import(text);
        s.edit([&] {
            uint8_t count = 0;
            for (const CanSetupSignal& signal : s.port().signals())
                if (!signal.isPredefined()) signal.sourceItem()->insertValueT<uint8_t>(VID_ABS_RATE, ++count);
        });
        const auto told = [&] {
            std::map<String, std::tuple<CanId, unsigned, int, quor::CanBitField>> signals;
            for (const CanSetupSignal& signal : s.port().signals())
                signals[signal.name()] = {signal.canId(), signal.sourceItem()->getInteger(VID_ABS_RATE),
                                          int(signal.multiplexing().value().index),
                                          signal.place().bitField()};
            return signals;
        };
        const auto before = told();
        for (const ImportDbcMode mode : {ImportDbcMode::Import, ImportDbcMode::Replace}) {
            s.import(withMessagesReversed(text), 0, mode);
            EXPECT_EQ(told() == before, true);
        }
        EXPECT_TRUE(reopensUnmodified(*s.setup));
    }
}

TEST_F(DbcImports, TakeAPublicDatabaseWhole) {
    ImportDbcModel model;
    model.load(String(canmatrixFolder) + "j1939.dbc");
    model.refuseSignals(
        [&](const sdb::Signal& each) { return ImportDbc::refusalOf(each, setup->getDisplayType()); });
    const auto rows = model.signalRows();
    const auto refused = std::ranges::count_if(rows, [](const auto* row) { return row->value.isRefused; });
    EXPECT_EQ(refused, 88 + 20) << "those that begin behind the frame, and those that end there";
    ImportDbcModel::Node& bus = *model.root()->child(0);
    for (const bool isTicked : {false, true}) model.setCheckState(bus, isTicked);
    EXPECT_EQ(bus.value.checkState, ImportCheckState::Partly) << "the refused ones can't be ticked";
    const size_t before = port().signals().size();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { ImportDbc(model, 0, ImportDbcMode::Replace, task()).run(); }));
    EXPECT_EQ(port().signals().size() - before, rows.size() - size_t(refused));
}

TEST_F(DbcImports, KeepTheSecretsOfProtectedFiles) {
    writeProtectedCanFile(pathOf("secret.dbc"), engineDbc);
    EXPECT_EQ(quor::readFileBytes(pathOf("secret.dbc")).find("Engine"), std::string::npos);
    ImportDbcModel model;
    model.load(pathOf("secret.dbc"));
    EXPECT_TRUE(model.findRow("Engine"));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { ImportDbc(model, 0, ImportDbcMode::Import, task()).run(); }));
    EXPECT_EQ(signal("Revs").sourceItem()->getInteger(VID_PROTECTED_CANCODE), 0x6024u);
    const auto left = signal("Left").sourceItem();
    EXPECT_EQ(left->getInteger(VID_PROTECTED_EXT_CAN_CODE), 0xF7C70088);
    EXPECT_EQ(left->getInteger(VID_CAN_MULTIPLEX_LENGTH), 2u);
    EXPECT_FALSE(readCanId(*left, canOutputId) || left->hasValue(VID_CAN_DBC_START_BIT));
    EXPECT_EQ(signal("Oil").timing().rate() + signal("Left").timing().rate(), 20u);
    EXPECT_TRUE(survivesDamage(
        quor::readFileBytes(pathOf("secret.dbc")),
        [&](const std::string& bytes) { readProtectedCanFile(bytes); }, 200));
}

TEST_F(DbcImports, RemoveOnlyWhatTheUserGaveUp) {
    std::mt19937 random(46);
    const auto anyName = [&] { return "N" + std::to_string(random() % 40); };
    constexpr ChannelKind kinds[] = {ChannelKind::Scalar, ChannelKind::Text, ChannelKind::Logic,
                                     ChannelKind::OnChange};
    for (int round = 0; round < 150; ++round) {
        const std::string own = anyName();
        if (!isNameTaken(*setup, TID_OUTPUT, String(own))) add(kinds[random() % 4], own.c_str());
        std::set<String> kept;
        for (const auto& channel : channels.rows()) kept.insert(channel->name());

        const std::vector names{anyName(), anyName(), anyName(), std::string("Time")};
        ImportDbcModel model;
        model.loadText(dbcOf(names) + "VAL_ 5 " + names[1] + " 0 \"Off\";", "random");
        std::set<String> givenUp;
        const auto resolve = [&](const ResolveDuplicateOptions& conflict) {
            const auto choice = Choice(random() % 20 == 0 ? 1 : 2 + random() % 3);
            if (choice == Choice::Replace && conflict.canReplace) givenUp.insert(conflict.name);
            return ResolveDuplicateResult{choice};
        };
        std::vector<std::pair<String, quor::RCPtr<SetupItem>>> before;
        for (const auto& item : getChannelItems(*setup))
            before.emplace_back(String(item->getString(VID_NAME)).BeforeFirst(':').BeforeFirst('_'), item);
        const uint64_t hash = treeHash(*setup);
        if (!ImportDbc(model, random() % 2, ImportDbcMode::Import, task(), resolve).run()) {
            ASSERT_EQ(treeHash(*setup), hash);
            continue;
        }
        for (const auto& [name, item] : before)
            ASSERT_EQ(item->isValid(), !givenUp.contains(name)) << name.toUtf8();
        for (const String& name : kept) ASSERT_TRUE(channels.findByName(name)) << name.toUtf8();
        if (treeHash(*setup) == hash) continue;
        history.undo();
        ASSERT_EQ(treeHash(*setup), hash);
        history.redo();
    }
    EXPECT_TRUE(reopensUnmodified(*setup));
}

} // namespace
