/*
 * Checks how the text of a DBC database becomes CAN signals and channels of a display setup. Most
 * tests go one way: text is parsed into an ImportDbcModel, whose ticks select signals, ImportDbc
 * writes these to one port in the mode Import or Replace, and the result is read back with
 * received() and signal(). Taken names lead to questions, which the fixture answers with `answer`
 * and records in `asked`, so `answer` has to be set before the import. Several tests loop over
 * cases on one setup and go back with history.undo(), which works only if each import is a single
 * undo step.
 */
#include <random>
#include <set>
#include <sstream>

#include "can/database/database_setup.h"
#include "can/database/protected_can_file.h"
#include "can/receive/received_channels.h"
#include "can/transmit/can_transmit_msg.h"
#include "framework/base/numbers.h"
#include "framework/base/product.h"
#include "framework/services/files.h"
#include "setup/channels/channel_filter.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_scaling.h"
#include "setup/channels/channel_sensors.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_pages.h"
#include "setup/sensors/function_table.h"
#include "setup/store/can_identifiers.h"
#include "support/damaged_input.h"

using quor::CanId;
using quor::String;

namespace {

using Item = quor::RCPtr<SetupItem>;

// The names must stand in the order in which received() lists them for engineDbc, joined by commas
// without spaces, because the tests compare whole strings.
constexpr const char* allOfEngine = "Revs,Oil,Gear,Boost,Corner,Left,Right";

/// Returns a DBC text with one message, in which each name has a signal of one byte.
std::string dbcOf(const std::vector<std::string>& names) {
    // The signals all lie on the same eight bits with the same scale, so signals of such files
    // differ by their names alone. A name may occur twice, which makes a duplicate within the
    // file. The text ends with a line break, so that a caller can append a line such as VAL_ 5.
    std::string text = "BO_ 5 Frame: 8 ECU\n";
    for (const std::string& name : names) text += " SG_ " + name + " : 0|8@1+ (2,0) [0|0] \"\" X\n";
    return text;
}

// Goes one level down only, and ends each label with a semicolon. A node without children gives an
// empty string, and "A;B;" means exactly two children in this order.
std::string labelsBelow(const ImportDbcModel::Node& node) {
    std::string labels;
    for (int row = 0; row < node.childCount(); ++row) labels += node.child(row)->value.label.toUtf8() + ";";
    return labels;
}

// The inheritance is protected, yet the bodies of the tests can use the helpers of DatabaseSetup
// directly, as TEST_F derives a class from this one for each test. GoogleTest makes a new object
// for each test, so no setup, answer or list of questions passes from one test to the next.
class DbcImports : public testing::Test, protected DatabaseSetup {};

TEST_F(DbcImports, LeaveOutWhatIsDamagedUnlessItIsTicked) {
    ImportDbcModel model;
    model.loadText(
        "BO_ 1 A: 8 X\n SG_ Mode M : 0|8@1x (1,0) [0|0] \"\" X\n SG_ Inner m1 : 8|8@1+ (1,0) [0|0] \"\" X\n"
        " SG_ Plain : 16|8@1+ (1,0) [0|0] \"\" X\nBO_ 2 B: 8 X\n SG_ Last : 10|12@1+ (0.000",
        "cut.dbc");
    EXPECT_EQ(model.faults(), (std::vector<String>{"Line 6: The file ends within this line: it was cut off.",
                                                   "Line 2: This signal is damaged, and isn't ticked."}));
    // Inner is well formed itself, but its frames are chosen by Mode, which is damaged, so it
    // begins unticked as well. Message A is ticked partly because Plain is ticked beside it. B has
    // only the damaged Last, and so has no tick at all.
    const std::pair<const char*, ImportCheckState> states[] = {{"cut.dbc", ImportCheckState::Partly},
                                                               {"A (0x001)", ImportCheckState::Partly},
                                                               {"Inner", ImportCheckState::Unticked},
                                                               {"Plain", ImportCheckState::Ticked},
                                                               {"B (0x002)", ImportCheckState::Unticked}};
    for (const auto& [label, state] : states)
        EXPECT_EQ(model.findRow(label)->value.checkState, state) << label;
    ImportDbc(model, 0, ImportDbcMode::Import, task()).run();
    EXPECT_EQ(received(), "Plain");
    // The ticks are now swapped. Plain stays on the port although it is no longer ticked, since
    // the mode Import only adds or updates. Last is imported although it is damaged, because a
    // tick set by hand counts.
    model.setCheckState(*model.findRow("Plain"), false);
    model.setCheckState(*model.findRow("Last"), true);
    ImportDbc(model, 0, ImportDbcMode::Import, task()).run();
    EXPECT_EQ(received(), "Plain,Last");
}

TEST_F(DbcImports, ShowASortedTreeWhoseTicksReachTheDatabase) {
    ImportDbcModel model;
    // The appended message is the one that DBC files use for signals without a message. Its
    // identifier 3221225472 is 0xC0000000. Its sender Loose must not appear among the nodes that
    // are compared below.
    model.load(write("car.dbc", std::string(engineDbc) +
                                    "BO_ 3221225472 VECTOR__INDEPENDENT_SIG_MSG: 0 Loose\n"
                                    " SG_ Stray : 0|8@1+\n"));
    EXPECT_EQ(labelsBelow(*model.root()), "car.dbc;");
    EXPECT_EQ(labelsBelow(*model.findRow("car.dbc")), "Default Node;ECU;");
    EXPECT_EQ(labelsBelow(*model.findRow("Wheels (0x18FEF100)")), "Corner;Left;Right;");
    EXPECT_EQ(model.findRow("Revs")->value.detail, "Of the crank");
    auto& engine = *model.findRow("Engine (0x123)");
    EXPECT_TRUE(model.isExpanded(model.indexOfNode(&engine)));

    // Taking the tick from the file's row takes it from all rows below, so that no message is
    // selected. The two ticks that follow then define the whole selection: Oil alone in Engine,
    // and everything below Default Node.
    model.setCheckState(*model.findRow("car.dbc"), false);
    EXPECT_TRUE(model.database().selectedMessages().empty());
    // This goes through the role that a view uses, while the neighbouring lines call setCheckState
    // directly. Both ways must lead to the same ticks and update the parents.
    EXPECT_TRUE(model.setValue(model.indexOfNode(model.findRow("Oil")), quor::ValueRole::CheckState, true));
    model.setCheckState(*model.findRow("Default Node"), true);
    EXPECT_EQ(engine.value.checkState, ImportCheckState::Partly);
    EXPECT_EQ(model.findRow("Left")->value.checkState, ImportCheckState::Ticked);

    ImportDbc importer(model, 0, ImportDbcMode::Import, task());
    std::vector<double> steps;
    // The slot has to be connected before run(), which reports while it works. Signals of two
    // messages are ticked, and the reports are 0.5 and then 1.0, so the last one is exactly the
    // end.
    importer.progress.connect([&](double done) { steps.push_back(done); });
    importer.run();
    EXPECT_EQ(received(), "Oil,Corner,Left,Right");
    EXPECT_EQ(steps, (std::vector{0.5, 1.0}));

    // The same model is loaded again, which replaces its former tree. A message with 24 signals
    // begins collapsed, while Engine with its few signals began expanded.
    model.loadText(dbcOf(std::vector<std::string>(24, "A")), "many");
    EXPECT_FALSE(model.isExpanded(model.indexOfNode(model.findRow("Frame (0x005)"))));
    EXPECT_EQ(refusalOf([&] { model.load(pathOf("missing.dbc")); }),
              "Failed to open file '" + pathOf("missing.dbc") + "'\r\n\r\n" + quor::systemErrorText(ENOENT));
    EXPECT_EQ(refusalOf([&] { model.load(write("empty.dbc", "")); }),
              "No CAN networks present in this file.");
}

/// An identifier of 12 to 29 bits is extended, even if the file doesn't mark it.
TEST_F(DbcImports, ShowTheIdentifiersThatTheyWrite) {
    // Each case has the number in the file, the label in the tree and the identifier in the setup.
    // 0x7FF is the largest with 11 bits, and 0x800 the first that needs 12. In 0x80000005, bit 31
    // marks an extended identifier and isn't part of it, which leaves 5. 0x20000123 lies above 29
    // bits: without bit 29 it is 0x123, which fits into 11 bits and so is a standard identifier.
    // Labels show three hex digits for standard identifiers and eight for extended ones.
    const std::tuple<uint32_t, const char*, CanId> cases[] = {
        {0x7FF, "F (0x7FF)", CanId(0x7FF)},
        {0x800, "F (0x00000800)", CanId::extended(0x800)},
        {0x10AC6040, "F (0x10AC6040)", CanId::extended(0x10AC6040)},
        {0x1FFFFFFF, "F (0x1FFFFFFF)", CanId::extended(0x1FFFFFFF)},
        {0x80000005, "F (0x00000005)", CanId::extended(5)},
        {0x20000123, "F (0x123)", CanId(0x123)}};
    for (const auto& [told, label, id] : cases) {
        ImportDbcModel model;
        model.loadText("BO_ " + std::to_string(told) + " F: 8 X\n SG_ A : 0|8@1+ (1,0) [0|0] \"\" X\n", "gm");
        EXPECT_TRUE(model.findRow(label)) << label;
        // Each case imports a signal with the name A into the same setup. The mode Replace clears
        // the one of the case before, so no resolver is needed and signal("A") finds the new one.
        ImportDbc(model, 0, ImportDbcMode::Replace, task()).run();
        EXPECT_EQ(signal("A").canId(), id) << label;
    }
}

TEST_F(DbcImports, MakeSourcesAndChannelsInOneStep) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { import(engineDbc); }));
    EXPECT_EQ(lastStep(), "Import CAN data");
    EXPECT_EQ(received(), allOfEngine);

    const CanSetupSignal revs = signal("Revs");
    // The byte order belongs to the field: the start bit 8 and the length 16 are meant for a
    // big-endian signal, and wouldn't name the same bits in a little-endian one.
    EXPECT_EQ(revs.place().bitField(), (quor::CanBitField{8, 16, quor::CanEndian::Big}));
    EXPECT_EQ(std::tuple(revs.scaling().multiplier(), revs.scaling().unitsText(), revs.comment()),
              std::tuple(0.25, "rpm", "Of the crank"));
    // The stored number is the identifier moved to the upper end of 16 bits: 0x123 << 5 is 0x2460.
    // Code that reads this value directly has to shift it back.
    EXPECT_EQ(revs.sourceItem()->getInteger(VID_CAN_OUTPUT), 0x2460u);
    EXPECT_EQ(revs.sourceItem()->getInteger(VID_CANMASK), 3u);
    EXPECT_EQ(signal("Boost").timing().rate(), 20u);
    EXPECT_EQ(signal("Boost").place().dbcDataType(), CanDataType::Float);
    EXPECT_EQ(signal("Oil").scalingItem()->getString(VID_NAME), "x1 scalar");

    const CanSetupSignal right = signal("Right");
    // An extended identifier has 29 bits and is moved to the upper end of 32: 0x18FEF100 << 3 is
    // 0xC7F78800.
    EXPECT_EQ(right.sourceItem()->getInteger(VID_EXT_CAN_OUTPUT), 0xC7F78800);
    EXPECT_EQ(std::tuple(right.scaling().isReciprocal(), right.scaling().unitsText(), right.timing().rate()),
              std::tuple(true, "km/h", 0u));
    EXPECT_EQ(right.multiplexing().value(), CanMultiplexor::multiplexed(3));
    for (const auto& [name, length] : {std::pair{"Right", 2u}, {"Corner", 2u}, {"Revs", 0u}})
        EXPECT_EQ(signal(name).sourceItem()->getInteger(VID_CAN_MULTIPLEX_LENGTH), length) << name;

    // The table is searched by unsigned 64-bit numbers. A negative value therefore has to be
    // widened with its sign first: -1 becomes 64 set bits, and not the number that a narrower type
    // would give.
    const BitStringTable texts = *ChannelScaling(signal("Gear").scalingItem().get()).bitStrings;
    for (const auto& [value, text] : {std::pair{-1, "R"}, {0, "N"}, {3, "Third"}})
        EXPECT_EQ(*texts.find(uint64_t(int64_t(value))), text);
    // The file has no text for 7. The import adds the number itself as text, so that the table has
    // an entry here.
    EXPECT_EQ(*texts.find(7), "7") << "the display would show nothing";
    // A channel that shows texts has a second channel for its number, with the name of the first
    // and ":Value". Other channels that need the number read that one.
    EXPECT_EQ(channels.findChannel("Gear", ChannelFlag::Text)->member(UnifiedChannel::Member::Raw)->name(),
              "Gear:Value");
}

TEST_F(DbcImports, DoAsTheUserAnswersForTakenNames) {
    import(engineDbc);
    // Counted before the next imports, so that the check further down shows whether replacing a
    // channel leaves its old table of texts behind.
    const uint32_t textTables = info->itemCount(TID_BIT_STRING);
    // The second field extends the answer to the conflicts that follow. All seven names of
    // engineDbc are taken, but only one question is recorded.
    answer = {Choice::Skip, true};
    EXPECT_TRUE(changesNothing(*setup, [&] { import(engineDbc); }));
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_EQ(asked[0].message, "'Revs' already exists in the setup.");
    EXPECT_EQ(asked[0].suggestedName, "Revs (1)");

    // One of the channels is shown in other units, and so has a companion.
    edit([&] {
        // Other display units give the channel a companion, Revs:Sensor, and Reader takes its
        // input from Revs. Replacing Revs must keep both of them working, and not only the channel
        // itself.
        signal("Revs").unifiedChannel()->overrideDisplayUnits(quor::units::UnitID::fromText("rad/s"));
        addChannel(*setup, ChannelKind::Scalar, "Reader")
            ->setReference(RID_INPUT, setup->findChannelItem("Revs"));
    });
    ASSERT_TRUE(setup->findChannelItem("Revs:Sensor"));
    // Without the second field, each conflict is asked about by itself. The seven channels add
    // seven questions to the one from before, which makes eight.
    answer = {Choice::Replace};
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { import(engineDbc, 1); }));
    EXPECT_EQ(asked.size(), 8u);
    // The import went to port 1 with the answer Replace, so the channels have moved: nothing is
    // left on port 0, and all seven names are on port 1.
    EXPECT_EQ(received(0) + "|" + received(1), std::string("|") + allOfEngine);
    EXPECT_EQ(info->itemCount(TID_BIT_STRING), textTables);
    EXPECT_EQ(signal("Revs").unifiedChannel()->displayUnits().unit, "rad/s") << "as the user chose";
    // Neither item is a signal from the file. Each finds its port through the channel that it
    // belongs to or reads, so a port of 1 shows that these references lead to the moved signals.
    EXPECT_EQ(getCanPort(setup->findChannelItem("Revs:Sensor")), 1);
    EXPECT_EQ(getCanPort(setup->findChannelItem("Reader")), 1);

    answer = {Choice::Rename, true};
    import(dbcOf({"Oil", "Oil", "Gear"}));
    // Port 0 is empty, but Oil and Gear are taken by the channels on port 1. The first Oil becomes
    // "Oil (1)". The second one has to avoid this new name too and becomes "Oil (2)".
    EXPECT_EQ(received(), "Oil (1),Oil (2),Gear (1)");

    // With this mode switched on, the comparison of the whole setup below also covers the port's
    // own setting, and not only its signals.
    edit([&] { port().setObdiiMode(true); });
    answer = {Choice::Cancel};
    // New has no conflict and comes before Oil in the file. Even so, cancelling at Oil must leave
    // no trace of New: import() returns false and the setup is unchanged.
    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_FALSE(import(dbcOf({"New", "Oil"}))); }));
    // This number stands for none of the choices that the import handles. It must end in a
    // refusal, and not be taken for one of the known answers.
    answer = {Choice(9)};
    EXPECT_EQ(refusalOf([&] { import(dbcOf({"New", "Oil"})); }),
              "ImportCan: Unhandled duplicate resolution state");
}

TEST_F(DbcImports, AskAboutEveryChannelAndKeepThoseOfTheDisplay) {
    add(ChannelKind::Logic, "Logic");
    const CanTransmitMsg sent = CanTransmitMsg::create(*setup, 0, "Sent", CanId(1));
    // The answer isn't extended to later conflicts, so the number of entries in `asked` is the
    // number of conflicts that really led to a question.
    answer = {Choice::Replace};
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { import(dbcOf({"Logic", "Time", "Sent", "Twin", "Twin"})); }));
    ASSERT_EQ(asked.size(), 2u);
    // The second question tells the user that replacing isn't possible. The answer is Replace all
    // the same, and then the signal takes a numbered name and the existing channel stays.
    EXPECT_TRUE(asked[0].canReplace && !asked[1].canReplace);
    // Twin occurs twice in the file itself. The second one gets a number, as the first has taken
    // the name during the same import.
    EXPECT_EQ(received(), "Logic,Time (1),Sent (1),Twin,Twin (1)");
    EXPECT_TRUE(sent);
    EXPECT_TRUE(setup->findChannelItem("Time")->isPredefined());
}

/// Users and databases may use the same endings of names as the program.
TEST_F(DbcImports, LoseNoSignalHoweverItIsCalled) {
    // Two stems with six endings make twelve signals. The VAL_ lines are collected in a string of
    // their own and appended at the end, because they must not separate the SG_ lines from their
    // message.
    std::string text = "BO_ 5 Frame: 8 ECU\n";
    std::string texts;
    size_t count = 0;
    for (const char* const ending : {"", "_string", "_string_2", "_raw", "_OnChangeRevert", "_CAN"})
        for (const char* const stem : {"Gear", "Oil"}) {
            const std::string name = std::string(stem) + ending;
            text += " SG_ " + name + " : 0|8@1+ (1,0) [0|0] \"\" X\n";
            // Every third signal gets texts: Gear_string, Oil_string_2, Gear_OnChangeRevert and
            // Oil_CAN. Signals with and without companions of their own thus meet names that look
            // like those of companions.
            if (++count % 3 == 0) texts += "VAL_ 5 " + name + " 0 \"Off\" 1 \"On\" ;\n";
        }
    import(text + texts);
    const std::string names = received();
    // Twelve names are joined by eleven commas. A signal that was lost or merged with another one
    // would lower the number.
    EXPECT_EQ(std::ranges::count(names, ','), count - 1);
    EXPECT_TRUE(reopensUnmodified(*setup));
    // Underscores in the file become spaces in the names of channels, so Gear_string is found as
    // "Gear string".
    EXPECT_TRUE(channels.findByName("Gear") && channels.findByName("Gear string"));
    answer = {Choice::Replace, true};
    import(text + texts);
    // The same file once more must find each of its own channels again. If one were taken for
    // another's companion, a name would vanish or get a number.
    EXPECT_EQ(received(), names);
    EXPECT_TRUE(reopensUnmodified(*setup));
}

TEST_F(DbcImports, ReplaceWhatThePortReceivesWithoutAQuestion) {
    add(ChannelKind::Logic, "Logic");
    import(engineDbc);
    import(dbcOf({"Elsewhere", "Stays"}), 1);
    // A predefined signal on the same port. Replace clears what the port receives from databases,
    // but must leave this one, which received() doesn't list.
    addSignal("Own").setPredefined();
    // The second round begins with the result of the first. It must give the same names: "Logic
    // (1)" belongs to this port and is used again, instead of becoming "Logic (2)".
    for (int round = 0; round < 2; ++round) {
        import(dbcOf({"Gear", "Logic", "Elsewhere", "Twin", "Twin"}), 0, ImportDbcMode::Replace);
        EXPECT_EQ(received(0) + "|" + received(1),
                  "Gear,Logic (1),Elsewhere (1),Twin,Twin (1)|Elsewhere,Stays");
    }
    // Names of other channels and ports are avoided with a number in this mode, without asking:
    // Elsewhere stays on port 1, and port 0 gets "Elsewhere (1)".
    EXPECT_TRUE(asked.empty());
    EXPECT_TRUE(signal("Own"));
    // Gear had texts in engineDbc and has none in the last file. The companion for its number has
    // no purpose any more and must go.
    EXPECT_FALSE(setup->findChannelItem("Gear:Value"));
}

TEST_F(DbcImports, TakeTheNumbersOfTextsAsTheSignalHasThem) {
    // Puts one signal with the given place and texts through the model, and returns each text with
    // the number that it has after loading, in the order of the file. Nothing is imported, so this
    // is the work of the parser alone.
    const auto numbersOf = [](const std::string& place, const std::string& texts) {
        ImportDbcModel model;
        model.loadText(
            "BO_ 1 F: 8 X\n SG_ Gear : " + place + " (1,0) [0|0] \"\" X\nVAL_ 1 Gear " + texts + " ;\n",
            "gear.dbc");
        std::string numbers;
        for (const auto& [value, text] :
             model.findRow("Gear")->value.as<sdb::Signal>()->properties.valueDescriptions)
            numbers += text + std::to_string(value) + " ";
        return numbers;
    };
    // A signed signal of four bits reaches from -8 to 7. The file's 15 has the bits 1111, which
    // such a signal reads as -1, so R moves to -1. 7 is in range and stays. 16 needs a fifth bit
    // and is left as it is.
    EXPECT_EQ(numbersOf("0|4@1-", "15 \"R\" 0 \"N\" 7 \"G\" 16 \"X\""), "R-1 N0 G7 X16 ");
    // 15 would again become -1, but here -1 has a text of its own. The number from the file then
    // stays, so that two texts don't share one number.
    EXPECT_EQ(numbersOf("0|4@1-", "15 \"R\" -1 \"Reverse\""), "R15 Reverse-1 ");
    // The opposite way, for an unsigned signal: -2 has the lower bits 1110 and becomes 14. -1
    // would become 15, which SNA has already, and so stays.
    EXPECT_EQ(numbersOf("0|4@1+", "-1 \"R\" 15 \"SNA\" -2 \"E\""), "R-1 SNA15 E14 ");
    // With 63 bits, the limits are close to those of the 64-bit type that holds the numbers.
    // 9223372036854775807 is 2^63 - 1, which is 63 set bits, so it is -1 when signed, and the next
    // line expects the way back.
    EXPECT_EQ(numbersOf("0|63@1-", "9223372036854775807 \"SNA\""), "SNA-1 ");
    EXPECT_EQ(numbersOf("0|63@1+", "-1 \"SNA\""), "SNA9223372036854775807 ");
}

/// The user sees, and can change, all texts that the display shows.
TEST_F(DbcImports, ShowNumbersWhereAFileHasNoText) {
    import(
        "BO_ 770 Gearbox: 8 ECU\n SG_ Gear : 0|4@1+ (1,0) [0|15] \"\" X\n"
        " SG_ Step : 8|16@1- (0.5,1) [0|0] \"\" X\n SG_ Fan : 24|1@1+ (1,0) [0|0] \"\" X\n"
        "VAL_ 770 Gear 0 \"N\" 14 \"R\" 15 \"SNA\" ;\nVAL_ 770 Step -1 \"Back\" 0 \"\" 1 \"On\" ;\n"
        "VAL_ 770 Fan 1 \"On\" ;\n");
    // Takes the setup as a parameter, because the copies that are opened further down are asked as
    // well. It returns "nothing" where the table has no entry, to tell this from an entry whose
    // text is empty, such as Step 0.
    const auto textOf = [](const ::Setup& shown, const char* channel, int64_t value) {
        BitStringTable table;
        table.load(shown.findChannelItem(channel)->getReference(RID_SENSOR).get());
        const String* const text = table.find(uint64_t(value));
        return text ? *text : String("nothing");
    };
    // Added numbers are shown in the scale of the signal, not as they arrive. Step has the factor
    // 0.5 and the offset 1: -2 gives -2 * 0.5 + 1 = 0, and 3 gives 2.5. The empty text that the
    // file has for 0 is kept and not filled with a number. Fan has a single bit, and its 0 stays
    // without an entry.
    const struct {
        const char* channel;
        int64_t value;
        const char* text;
    } cases[] = {{"Gear", 0, "N"}, {"Gear", 13, "13"}, {"Gear", 15, "SNA"}, {"Step", -1, "Back"},
                 {"Step", 0, ""},  {"Step", -2, "0"},  {"Step", 3, "2.5"},  {"Fan", 0, "nothing"}};
    for (const auto& [channel, value, text] : cases)
        EXPECT_EQ(textOf(*setup, channel, value), text) << channel << value;

    // Earlier versions added the numbers only during the upload. Texts that users have written stay
    // unchanged.
    const auto shorten = [&](const char* channel, const BitStringTable& table) {
        // Overwrites the table of a channel with the few items given. This gives a setup in which
        // the numbers without texts are missing.
        table.save(changeSensorType(*signal(channel).channelItem(), TID_BIT_STRING).get());
    };
    edit([&] {
        shorten("Gear", {.items = {{0, 0, "N"}}, .matchOnValue = true});
        addSignal("Own");
        changeSensorType(*signal("Own").channelItem(), TID_BIT_STRING);
        // The identifier has the form that an import leaves, message and signal with a dot between
        // them. The table still belongs to the user, and must not be filled when the setup is
        // opened.
        signal("Own").sourceItem()->setString(VID_IDENTIFIER, "F.Own");
        shorten("Own", {.items = {{0, 1, "LOW OIL"}}, .matchOnValue = true});
    });
    // The two versions lie on both sides of the limit. A setup from 2.4.13 gets the missing
    // numbers when it is opened, so 13 has the text "13". One from 2.4.14 is taken as it is, and
    // 13 has no entry.
    for (const auto& [version, gear] : {std::pair("2.4.13", "13"), {"2.4.14", "nothing"}}) {
        setup->getInfoItem()->setString(VID_EDITOR_VERSION, version);
        const std::shared_ptr<::Setup> opened = setup->clone();
        // Filling the tables on opening must not count as a change by the user, or the setup would
        // seem modified before anyone has touched it.
        EXPECT_FALSE(opened->isModified());
        EXPECT_EQ(textOf(*opened, "Gear", 13), gear) << version;
        EXPECT_EQ(textOf(*opened, "Own", 0), "nothing");
        EXPECT_EQ(opened->getInfoItem()->getString(VID_EDITOR_VERSION), quor::product::version)
            << "upgraded only once";
    }
}

TEST_F(DbcImports, RefuseBeforeAnythingIsWritten) {
    // 291 is 0x123, the identifier of Engine. The predefined signal already fixes a rate for this
    // identifier, which the import may not change.
    addSignal("Own", 291).setPredefined();
    // 2566844672 is 0x98FEF100: the extended identifier 0x18FEF100 with bit 31 set. Its cycle time
    // of -5 ms is the second reason to refuse. Both reasons must arrive in one message, divided by
    // an empty line, so the user needn't try again to learn the next one.
    const String reasons =
        refusalOf([&] { import(std::string(engineDbc) + "BA_ \"GenMsgCycleTime\" BO_ 2566844672 -5;"); });
    EXPECT_TRUE(reasons.toUtf8().starts_with("Cannot change Rate [ms] for CAN ID #123")) << reasons.toUtf8();
    EXPECT_TRUE(
        reasons.Contains(String("\n\nCAN frame 'Wheels' (CAN ID 0x18FEF100) has GenMsgCycleTime -5 ms.")));

    import(dbcOf({"Secret", "Output"}), modelCanPort);
    edit([&] {
        // The source no longer has the name of its channel. The two imports into the other port
        // below meet Secret and Output, and each is refused with a text of its own: one speaks of
        // a signal, the other of an output.
        signal("Output").sourceItem()->setName("Output source");
        port(modelCanPort).item()->insertValueT<bool>(VID_PROTECTED, true);
    });
    // On the protected port itself, even a name that isn't taken is refused. From another port,
    // only the protected names are, and A beside them must not be written either.
    EXPECT_EQ(refusalOf([&] { import(dbcOf({"A"}), modelCanPort); }),
              "Protected model IPC signals can only be replaced by importing a JWX Model package.");
    EXPECT_EQ(refusalOf([&] { import(dbcOf({"A", "Secret"})); }),
              "Cannot overwrite a protected model IPC signal from another CAN port.");
    EXPECT_EQ(refusalOf([&] { import(dbcOf({"A", "Output"})); }),
              "Cannot overwrite a protected model IPC output from another CAN port.");

    answer = {Choice::Replace, true};
    import(dbcOf({"A"}));
    // Ports count from 0 in the code and from 1 in messages, so index 7 is called port 8. The
    // refusal leaves the signal that was imported just before.
    EXPECT_EQ(refusalOf([&] { import(dbcOf({"A"}), 7); }), "This display has no CAN port 8.");
    EXPECT_EQ(received(), "A");
}

TEST_F(DbcImports, LeaveOutWhatNeverArrives) {
    // Long claims 20 bytes, but isn't marked as CAN FD, and a classic frame carries 8 bytes, or 64
    // bits. Early ends with bit 63 and fits. Late would need 56 + 9 = 65 bits. Fast is marked by
    // its VFrameFormat and has 64 bytes, or 512 bits, which Far fills to the last one: 500 + 12.
    const std::string text =
        "BO_ 1 Long: 20 ECU\n SG_ Early : 56|8@1+\n SG_ Late : 56|9@1+\n"
        "BO_ 2 Fast: 64 ECU\n SG_ Far : 500|12@1+\n"
        "BA_DEF_ BO_ \"VFrameFormat\" INT 0 15;\nBA_ \"VFrameFormat\" BO_ 2 15;";
    import(text);
    EXPECT_EQ(received(), "Early,Far");
    EXPECT_TRUE(signal("Far").isCanFd() && signal("Far").place().bitOffset() == 500);
    // A second setup of its own for another type of display. There Far is left out as well, so
    // what can be received depends on the display and not only on the file.
    DatabaseSetup classic(DISPLAY_JW24);
    classic.import(text);
    EXPECT_EQ(classic.received(), "Early");
}

/// The display knows one multiplexor in each message, and reads a multiplexed signal only in frames with one
/// value of that multiplexor.
TEST_F(DbcImports, ReadSignalsOnlyInTheirFrames) {
    // Top and Second both are multiplexors of Cascade, and Below is one too, but only in frames
    // where Top is 2. The display follows Top. Deep depends on Below and Other on Second, so both
    // would need another one. Many is valid for 3, 5 and 6, which is more than one value. In Far,
    // Late begins at bit 256, just behind the last bit where a multiplexor may begin, so Lost
    // can't be read.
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
    // The parser doesn't know the display. The reasons of ImportDbc are passed in with the type of
    // this display, and appear as the details of the rows, where the user sees them before
    // importing.
    model.refuseSignals(
        [&](const sdb::Signal& each) { return ImportDbc::refusalOf(each, setup->getDisplayType()); });
    constexpr const char* further =
        "This signal needs a second multiplexor. The display reads only one per message.";
    for (const auto& [name, reason] :
         {std::pair{"Deep", further},
          {"Other", further},
          {"Many", "This signal has several multiplexor values. The display supports only one."},
          {"Lost", "The multiplexor is after bit 255: the display can't find it."}})
        EXPECT_EQ(model.findRow(name)->value.detail, reason);

    import(text);
    // This import gets the plain text, without the refusals entered above, and leaves out the same
    // four signals. Late itself is received: it can't select frames, but can be read as a number.
    EXPECT_EQ(received(), "Below,Plain,Top,Second,Late");
    EXPECT_EQ(signal("Below").multiplexing().value(), CanMultiplexor::multiplexed(2));
    // Second loses its role as a multiplexor and becomes an ordinary signal, while Below keeps its
    // value 2 of Top.
    EXPECT_EQ(signal("Second").multiplexing().value(), CanMultiplexor());
    EXPECT_EQ(signal("Plain").multiplexing().findMultiplexor(), signal("Top").sourceItem());

    // Replace comes first and leaves Plain as the only signal, so that Top has no channel any
    // more. Import then adds Below. Both need the place of Top, which can only come from the file
    // now, and the length of 8 shows that it was stored with each of them.
    for (const ImportDbcMode mode : {ImportDbcMode::Replace, ImportDbcMode::Import}) {
        model.setCheckState(*model.root()->child(0), false);
        model.setCheckState(*model.findRow(mode == ImportDbcMode::Replace ? "Plain" : "Below"), true);
        ImportDbc(model, 0, mode, task(), resolver()).run();
    }
    EXPECT_EQ(received(), "Plain,Below");
    for (const char* const name : {"Plain", "Below"})
        EXPECT_EQ(signal(name).sourceItem()->getInteger(VID_CAN_MULTIPLEX_LENGTH), 8u) << name;
}

TEST_F(DbcImports, KeepSignalsMultiplexedWhoseMultiplexorIsNoChannel) {
    import("BO_ 1 Tyres: 8 ECU\n SG_ Page M : 8|8@1+\n SG_ Left m1 : 16|8@1+\n");
    // The second file has a Page in another message and at other bits, and the answer moves the
    // channel there. Left remains in message 1, and must go on looking at bit 8, where its own
    // multiplexor was, and not follow the channel to bit 0.
    answer = {Choice::Replace, true};
    import("BO_ 2 Oil: 8 ECU\n SG_ Page M : 0|4@1+\n SG_ Sump m1 : 16|8@1+\n");
    EXPECT_EQ(signal("Page").canId(), CanId(2));
    EXPECT_EQ(signal("Left").sourceItem()->getInteger(VID_CAN_MULTIPLEX_START_BIT), 8u);
    // Now Page is skipped, and its channel stays with message 2. Tank still has to be read by the
    // multiplexor of its own message, at bit 24.
    answer = {Choice::Skip, true};
    import("BO_ 3 Gas: 8 ECU\n SG_ Page M : 24|4@1+\n SG_ Tank m1 : 16|8@1+\n");
    EXPECT_EQ(signal("Tank").sourceItem()->getInteger(VID_CAN_MULTIPLEX_START_BIT), 24u);
    EXPECT_TRUE(reopensUnmodified(*setup));
}

/// A channel stays with all that the user has given it, and takes its place from the file.
TEST_F(DbcImports, BringEachChannelItsSignal) {
    /// Makes a DBC text from a list such as "1 Engine Oil 0, 2 Box Gear 8": identifiers, messages, signals
    /// and start bits.
    const auto dbc = [](const std::string& signals) {
        // Words are divided at spaces, so a start bit may carry the comma of the list, as in "0,".
        // std::stoi reads the digits and stops there.
        std::istringstream list(signals);
        std::string text, message, id, name, bit, former;
        while (list >> id >> message >> name >> bit) {
            // std::exchange stores the new identifier and returns the one before. A BO_ line is
            // thus written only when the identifier changes, and the signals of one message have
            // to stand side by side in the list. An empty list gives an empty text.
            if (std::exchange(former, id) != id) text += "BO_ " + id + " " + message + ": 8 X\n";
            text += " SG_ " + name + " : " + std::to_string(std::stoi(bit)) + "|8@1+ (1,0) [0|0] \"\" X\n";
        }
        return text;
    };
    const auto rename = [this](const char* from, const char* to) { signal(from).setName(to); };
    // Each case imports `before`, unless it is empty, then runs `edit` as the user, and then
    // imports `after`. The two expectations differ where a channel has no counterpart in the
    // second file: Replace removes it and Import leaves it.
    const struct {
        const char *what, *before;
        std::function<void()> edit;
        // "name identifier start-bit", with "*" for a channel that existed before.
        const char *after, *replaced, *imported;
    } cases[] = {
        {"another signal at the same place", "1 E OilPress 0", [] {}, "1 E FuelPress 0", "FuelPress 1 0",
         "OilPress 1 0*, FuelPress 1 0"},
        {"renamed by the user", "1 E SW_Brake 0", [&] { rename("SW_Brake", "Brake"); }, "1 E SW_Brake 0",
         "Brake 1 0*", "Brake 1 0*"},
        {"renamed, and at other bits now", "1 E SW_Brake 0", [&] { rename("SW_Brake", "Brake"); },
         "1 E SW_Brake 8", "Brake 1 8*", "Brake 1 8*"},
        {"renamed, and in another message now", "1 E SW_Brake 0, 1 E Oil 8",
         [&] { rename("SW_Brake", "Brake"); }, "1 E Oil 8, 2 F SW_Brake 0", "Brake 2 0*, Oil 1 8*",
         "Brake 2 0*, Oil 1 8*"},
        {"renamed, and in two other messages now", "1 E SW_Brake 0", [&] { rename("SW_Brake", "Brake"); },
         "2 F SW_Brake 0, 3 G SW_Brake 0", "SW_Brake 2 0, SW_Brake (1) 3 0",
         "Brake 1 0*, SW_Brake 2 0, SW_Brake (1) 3 0"},
        {"renamed, and its place corrected", "1 E SW_Brake 0",
         [&] {
             // The user has moved the signal to bit 24, but the file says 0. The name belongs to
             // the user and stays, while the place belongs to the file and is written again.
             rename("SW_Brake", "Brake");
             signal("Brake").place().setBitOffset(24);
         },
         "1 E SW_Brake 0", "Brake 1 0*", "Brake 1 0*"},
        {"renamed, and kept beside the next file's", "1 E Oil 0",
         [&] {
             // Two channels come from the same signal here: Old, which was renamed, and the new
             // Oil. The next file's Oil belongs to the channel that has its name. Old is left
             // alone by Import and removed by Replace.
             rename("Oil", "Old");
             answer.choice = Choice::Rename;
             import(dbc("1 E Oil 0"));
             // Only the choice is set back. The flag that extends it to later conflicts stays as
             // it was, and the import under test needs the same answer as the other cases.
             answer.choice = Choice::Replace;
         },
         "1 E Oil 8", "Oil 1 8*", "Old 1 0*, Oil 1 8*"},
        {"renamed, and its copy belongs to another message", "",
         [&] {
             addSignal("Copy", 5);
             import(dbc("1 E Oil 0"));
             rename("Oil", "Mine");
             // Copy now has the same identifier text as Mine, but receives message 5. The file's
             // Oil is in message 1, so the message decides, and Mine moves to bit 8.
             signal("Copy").sourceItem()->setString(VID_IDENTIFIER, "E.Oil");
         },
         "1 E Oil 8", "Mine 1 8*", "Copy 5 8*, Mine 1 8*"},
        {"renamed as another signal is called", "1 E Oil 0, 1 E Gas 8",
         [&] {
             // The old owner must give up the name before Oil can take it, so the order of these
             // lines matters. Afterwards the channel Gas reads the file's Oil. The import must go
             // by the signal and not by the channel's name, or the two would change places.
             signal("Gas").sourceItem()->setName("Gas source");
             rename("Gas", "Petrol");
             rename("Oil", "Gas");
         },
         "1 E Oil 0, 1 E Gas 8", "Gas 1 0*, Petrol 1 8*", "Gas 1 0*, Petrol 1 8*"},
        {"two messages have one, in the other order now", "1 E Status 0, 2 F Status 8", [] {},
         "2 F Status 16, 1 E Status 24", "Status 1 24*, Status (1) 2 16*", "Status 1 24*, Status (1) 2 16*"},
        {"typed by the user", "", [&] { addSignal("Oil Temp", 5); }, "1 E Oil_Temp 0", "Oil Temp 1 0*",
         "Oil Temp 1 0*"},
        {"exported under other names of messages", "1 E SW_Brake 0", [&] { rename("SW_Brake", "Brake"); },
         "1 Frame_001 Brake 0", "Brake 1 0*", "Brake 1 0*"},
        {"exported after two have changed their names", "1 E Left 0, 1 E Right 8",
         [&] {
             // Two names change places by way of a third: Left becomes Other, Right becomes Left,
             // and Other becomes Right. The file then has the new names at the old bits, under a
             // message name that the setup has never seen.
             for (const auto& [from, to] :
                  {std::pair{"Left", "Other"}, {"Right", "Left"}, {"Other", "Right"}})
                 signal(from).sourceItem()->setName(String(to) + " source"), rename(from, to);
         },
         "1 Frame_001 Right 0, 1 Frame_001 Left 8", "Right 1 0*, Left 1 8*", "Right 1 0*, Left 1 8*"},
    };
    answer = {Choice::Replace, true};
    for (const auto& [what, before, change, after, replaced, imported] : cases)
        for (const ImportDbcMode mode : {ImportDbcMode::Replace, ImportDbcMode::Import}) {
            // Names the case in the message of a failure, as all cases share the same checks.
            SCOPED_TRACE(what);
            if (*before) import(dbc(before));
            change();
            // Remembers which channels existed directly before the second import. A channel gets
            // the "*" only if it is the same item afterwards, so a channel that was removed and
            // made again under its old name is noticed.
            std::set<Item> known;
            for (const CanSetupSignal& each : port().signals()) known.insert(each.channelItem());
            import(dbc(after), 0, mode);
            std::string told;
            for (const CanSetupSignal& each : port().signals())
                if (!each.isPredefined())
                    told += (told.empty() ? "" : ", ") + each.name().toUtf8() + " " +
                            std::to_string(each.canId().number()) + " " +
                            std::to_string(each.place().bitOffset()) +
                            (known.contains(each.channelItem()) ? "*" : "");
            // All steps of the case are undone after these checks, since the next case begins with
            // the same setup and would otherwise find these channels.
            EXPECT_EQ(told, mode == ImportDbcMode::Replace ? replaced : imported);
            EXPECT_TRUE(reopensUnmodified(*setup));
            while (history.canUndo()) history.undo();
        }
}

TEST_F(DbcImports, WriteWhatTheFileTellsAndLeaveAllElse) {
    // Gives Oil and Level the same scale, so one argument changes both, while Map always has the
    // scale 1 and two texts. An empty comment still writes a CM_ line, but with nothing in it.
    const auto engine = [](const std::string& scale, const std::string& comment) {
        return "BO_ 1 F: 8 X\n SG_ Oil : 0|8@1+ (" + scale + ",0) [0|0] \"degC\" X\n SG_ Level : 8|8@1+ (" +
               scale + ",0) [0|0] \"\" X\n SG_ Map : 16|8@1+ (1,0) [0|0] \"\" X\n" + "CM_ SG_ 1 Oil \"" +
               comment + "\";\nVAL_ 1 Map 0 \"Dry\" 1 \"Wet\" ;\n";
    };
    add(ChannelKind::Logic, "Reset");
    import(engine("2", ""));
    // Sets things that a DBC file doesn't tell, such as the initial value, filter and simulator,
    // and gives Level and Map another conversion. Everything here has to survive the imports that
    // follow.
    edit([&] {
        const CanSetupSignal oil = signal("Oil");
        oil.timing().setRate(100);
        oil.timing().setInitialValueText("50");
        oil.unifiedChannel()->overrideDisplayUnits(quor::units::UnitID::fromText("temperature:F"));
        for (const Item& item : {oil.sourceItem(), oil.channelItem()})
            item->insertValueT<uint8_t>(VID_ABS_RATE, 3);
        oil.channelItem()
            ->firstItem(TID_SIMULATOR)
            ->firstItem(TID_WAVEFORM)
            ->insertValueT<double>(VID_MAX, 7);
        changeSensorType(*oil.scaling().filters().addFilter(), TID_AVERAGE);
        changeSensorType(*signal("Level").channelItem(), TID_FUNCTION);
        changeSensorType(*signal("Map").channelItem(), TID_SCALAR);
    });
    const auto told = [&] {
        const CanSetupSignal oil = signal("Oil");
        const Item simulator = oil.channelItem()->itemAt(TID_SIMULATOR, 0);
        std::ostringstream text;
        text << received() << ' ' << oil.timing().rate() << ' ' << oil.timing().initialValueText() << ' '
             << getUnitsOverride(*oil.channelItem()).unit << ' '
             << int(oil.channelItem()->getValueOr<uint8_t>(VID_ABS_RATE, 99)) << ' '
             << oil.scaling().filterText() << ' '
             << (simulator ? simulator->firstItem(TID_WAVEFORM)->getValueOr<double>(VID_MAX, 0) : 0);
        return text.str();
    };
    const auto conversion = [&](const char* name) { return signal(name).scalingItem()->getTid(); };
    const std::string before = told();
    // The initial value was typed as 50 while the signal was in degrees Celsius. The display units
    // are Fahrenheit now, so it reads as 50 * 9 / 5 + 32 = 122.
    EXPECT_EQ(before, "Oil,Level,Map 100 122 F 3 Average Since Reset 7");
    const size_t channelCount = getChannelItems(*setup).size();
    answer = {Choice::Replace, true};
    // In each mode the file is imported twice, and the second time must change nothing. Import
    // writes the comment Sump, as there was none before, and leaves the choices alone. Replace
    // then begins with this result.
    for (const ImportDbcMode mode : {ImportDbcMode::Import, ImportDbcMode::Replace}) {
        import(engine("2", "Sump"), 0, mode);
        EXPECT_TRUE(changesNothing(*setup, [&] { import(engine("2", "Sump"), 0, mode); }));
        EXPECT_EQ(told(), before);
        EXPECT_EQ(std::pair(conversion("Level"), conversion("Map")), std::pair(TID_FUNCTION, TID_SCALAR));
        EXPECT_EQ(getChannelItems(*setup).size(), channelCount) << "nothing is left over";
        EXPECT_EQ(signal("Oil").comment(), "Sump") << "there was none";
    }
    // Both values differ from the file now, and are treated differently. The multiplier goes back
    // to the file's 2, as the scale belongs to the database. The comment stays, because one that
    // exists is never overwritten here.
    edit([&] { signal("Oil").scaling().setMultiplier(7), signal("Oil").setComment("my note"); });
    import(engine("2", "Sump"), 0, ImportDbcMode::Replace);
    EXPECT_EQ(std::pair(signal("Oil").scaling().multiplier(), signal("Oil").comment()),
              std::pair(2.0, String("my note")));
    import(engine("4", "Sump"), 0, ImportDbcMode::Replace);
    EXPECT_EQ(signal("Oil").scaling().multiplier(), 4);
    EXPECT_EQ(conversion("Level"), TID_FUNCTION);
    EXPECT_TRUE(reopensUnmodified(*setup));

    // Only undo restores what was cleared.
    const std::string last = told();
    edit([&] { clearReceivedSignals(*setup, 0); });
    import(engine("4", ""));
    EXPECT_EQ(told(), "Oil,Level,Map 0 -  99  0");
    // Two steps are taken back: the import, and the clearing before it.
    history.undo(), history.undo();
    EXPECT_EQ(told(), last);
}

/// The conversion that the user has chosen for a signal stays as long as the signal has the same scale. The
/// points of a table follow the scale.
TEST_F(DbcImports, LeaveTheConversionThatTheUserChose) {
    // The scale is written as "factor,offset". Without texts there is no VAL_ line at all. With
    // them, the argument is the text of 0, and 1 is always "On".
    const auto dbc = [](const std::string& scale, const char* texts = "", int length = 8) {
        return "BO_ 1 F: 8 X\n SG_ A : 0|" + std::to_string(length) + "@1+ (" + scale + ") [0|0] \"\" X\n" +
               (*texts ? "VAL_ 1 A 0 \"" + std::string(texts) + "\" 1 \"On\" ;\n" : "");
    };
    // Describes the conversion in a few words: the last point of a function, the multiplier of a
    // line, or the text for 0. A bare "Text" means a table without an entry for 0, as one has that
    // the user has just created.
    const auto told = [&]() -> String {
        const CanSetupSignal read = signal("A");
        const Item sensor = read.channelItem()->getReference(RID_SENSOR);
        BitStringTable table;
        if (sensor->getTid() == TID_FUNCTION) {
            FunctionTable function;
            function.load(sensor.get());
            return "Function to " + quor::formatDouble(function.points.back().raw.toDouble());
        }
        if (sensor->getTid() == TID_SCALAR)
            return "Linear " + quor::formatDouble(read.scaling().multiplier());
        return table.load(sensor.get()) && table.find(0) ? "Text " + *table.find(0) : String("Text");
    };
    // `chosen` has the conversions that the user selects one after the other, and `after` the
    // files that follow, each imported on top of the one before. The points of a function are
    // numbers as they arrive, and move with the scale so that they keep their meaning. 200 at
    // "1,0" becomes 100 at "2,0", as 100 * 2 = 200, and 50 at "2,100", as 50 * 2 + 100 = 200.
    const struct {
        const char* what;
        std::string before;
        std::vector<uint16_t> chosen;
        std::vector<std::pair<std::string, const char*>> after;
    } cases[] = {
        {"a function, and texts come", dbc("1,0"), {TID_FUNCTION}, {{dbc("1,0", "Off"), "Function to 200"}}},
        {"a function, and texts go", dbc("1,0", "Off"), {TID_FUNCTION}, {{dbc("1,0"), "Function to 200"}}},
        {"a function of a scaled state",
         dbc("2,0", "Off"),
         {TID_FUNCTION},
         {{dbc("2,0", "Off"), "Function to 200"}}},
        {"a function, and more bits", dbc("1,0"), {TID_FUNCTION}, {{dbc("1,0", "", 16), "Function to 200"}}},
        {"a function, and another scale",
         dbc("1,0"),
         {TID_FUNCTION},
         {{dbc("2,0"), "Function to 100"},
          {dbc("2,100"), "Function to 50"},
          {dbc("1,0"), "Function to 200"}}},
        {"own texts, and the file's", dbc("1,0"), {TID_BIT_STRING}, {{dbc("1,0", "Off"), "Text"}}},
        {"texts of a number", dbc("2,0"), {TID_BIT_STRING}, {{dbc("2,0"), "Text"}, {dbc("1,0"), "Linear 1"}}},
        {"texts, looked at and left",
         dbc("1,0"),
         {TID_BIT_STRING, TID_SCALAR},
         {{dbc("1,0", "Off"), "Text Off"}}},
        {"the number of a state",
         dbc("1,0", "Off"),
         {TID_SCALAR},
         {{dbc("0.5,0", "Off"), "Linear 0.5"}, {dbc("0.5,0", "Off"), "Linear 0.5"}}},
        {"the file's texts again, and then none",
         dbc("1,0", "Off"),
         {TID_SCALAR},
         {{dbc("1,0", "Dry", 4), "Linear 1"},
          {dbc("1,0", "", 4), "Linear 1"},
          {dbc("1,0", "Wet", 4), "Text Wet"}}},
    };
    for (const auto& [what, before, chosen, after] : cases) {
        SCOPED_TRACE(what);
        import(before);
        // Each selection is an edit of its own, as when the user tries one and then returns. Texts
        // followed by a line again don't count as a choice: the file's texts are taken over in
        // that case.
        for (const uint16_t tid : chosen) edit([&] { changeSensorType(*signal("A").channelItem(), tid); });
        // Keeps the item of the chosen conversion, to compare it by identity after all the imports
        // and not only by its content.
        const Item own = signal("A").channelItem()->getReference(RID_SENSOR);
        if (own->getTid() == TID_FUNCTION)
            edit([&] { FunctionTable{.points = {{0.0, 0.0}, {200.0, 1.0}}}.save(own.get()); });
        for (const auto& [file, expected] : after) {
            import(file, 0, ImportDbcMode::Replace);
            EXPECT_EQ(told(), expected);
            // Importing the same file again must find nothing to do. Otherwise the points would be
            // converted by the scale a second time.
            EXPECT_TRUE(changesNothing(*setup, [&] { import(file, 0, ImportDbcMode::Replace); }));
            EXPECT_TRUE(reopensUnmodified(*setup));
        }
        if (chosen.back() == TID_FUNCTION) {
            edit([&] { changeSensorType(*signal("A").channelItem(), TID_FUNCTION); });
            EXPECT_EQ(signal("A").channelItem()->getReference(RID_SENSOR), own) << "same table";
        }
        while (history.canUndo()) history.undo();
    }
}

TEST_F(DbcImports, AdaptTheFiltersBeforeATable) {
    const std::string start = "BO_ 1 F: 8 X\n SG_ A : 0|8@1+ (", end = ",0) [0|0] \"\" X\n";
    import(start + "1" + end);
    edit([&] {
        changeSensorType(*signal("A").channelItem(), TID_FUNCTION);
        // The filter works before the table, and so on numbers as they arrive, like the points of
        // the table. It must be adapted with them.
        signal("A").scaling().filters().addFilter();
    });
    // Looks the filter up anew each time, so that the check after the import sees what the setup
    // has then.
    const auto filter = [&] { return signal("A").scaling().filters().filters().front(); };
    edit([&] {
        const Item limits = changeSensorType(*filter(), TID_LIMIT_FILTER);
        limits->insertValueT<double>(VID_MIN, 20);
        limits->insertValueT<double>(VID_MAX, 200);
    });
    import(start + "2" + end, 0, ImportDbcMode::Replace);
    // The factor has changed from 1 to 2, so the same quantities arrive as half the numbers: the
    // limits 20 and 200 become 10 and 100.
    const Item limits = filter()->getReference(RID_SENSOR);
    EXPECT_EQ(std::pair(limits->getValueOr<double>(VID_MIN, 0), limits->getValueOr<double>(VID_MAX, 0)),
              std::pair(10.0, 100.0));
}

/// A table, and the line that it has replaced, go on meaning the same pressures.
TEST_F(DbcImports, AdaptATableToOtherUnits) {
    const auto dbc = [](const char* scale, const char* unit) {
        return std::string("BO_ 1 F: 8 X\n SG_ Oil : 0|16@1+ (") + scale + ",0) [0|0] \"" + unit + "\" X\n";
    };
    import(dbc("0.5", "kPa"));
    edit([&] {
        const Item table = changeSensorType(*signal("Oil").channelItem(), TID_FUNCTION);
        FunctionTable{.points = {{0.0, 0.0}, {400.0, 1.0}}}.save(table.get());
    });
    import(dbc("0.01", "bar"), 0, ImportDbcMode::Replace);
    // The last point stood at 400, which is 400 * 0.5 = 200 kPa, or 2 bar. With 0.01 bar for each
    // step, the same pressure arrives as 200. The factors alone, 0.5 and 0.01, would give 20000,
    // so the units must be converted as well.
    FunctionTable table;
    table.load(signal("Oil").channelItem()->getReference(RID_SENSOR).get());
    EXPECT_EQ(table.points.back().raw.toDouble(), 200) << "is 2 bar";
    EXPECT_TRUE(changesNothing(*setup, [&] { import(dbc("0.01", "bar"), 0, ImportDbcMode::Replace); }));

    // Back at a line, the signal must have the scale and units of the latest file, and not those
    // that it had when the table replaced the line.
    edit([&] { changeSensorType(*signal("Oil").channelItem(), TID_SCALAR); });
    EXPECT_EQ(signal("Oil").scaling().multiplier(), 0.01);
    EXPECT_EQ(signal("Oil").scaling().units().unit, "bar");
}

TEST_F(DbcImports, TellWhichConversionsTheyReplace) {
    // A line simply takes the new scale and needs no message. A table of texts can't be adapted
    // and is replaced, and the user is told so with one more row in the setup check. The
    // comparison in the last argument adds 1 for this case and 0 for the other.
    for (const uint16_t tid : {TID_SCALAR, TID_BIT_STRING}) {
        const auto& checks = setup->getSetupCheck();
        import("BO_ 1 F: 8 X\n SG_ A : 0|8@1+ (2,0) [0|0] \"\" X\n", 0, ImportDbcMode::Replace);
        edit([&] { changeSensorType(*signal("A").channelItem(), tid); });
        const int before = checks.rowCount();
        import("BO_ 1 F: 8 X\n SG_ A : 0|8@1+ (4,0) [0|0] \"\" X\n", 0, ImportDbcMode::Replace);
        ASSERT_EQ(checks.rowCount(), before + (tid == TID_BIT_STRING));
    }
    EXPECT_EQ(setup->getSetupCheck().rows().back()->message,
              "The conversion of channel 'A' was replaced, as the CAN database has another scale.");
}

/// Many files have no units.
TEST_F(DbcImports, LeaveTypedUnitsWhereTheFileHasNone) {
    const auto dbc = [](const char* scale, const char* unit) {
        return std::string("BO_ 1 F: 8 X\n SG_ Fuel : 0|8@1+ (") + scale + ",0) [0|0] \"" + unit + "\" X\n";
    };
    import(dbc("0.5", ""));
    // The file has an empty unit, so the user types bar without changing the scale.
    signal("Fuel").scaling().setUnits(quor::units::UnitID::fromText("pressure:bar"));
    // The rows build on each other. With the same scale and no unit, the typed bar stays. A unit
    // in the file wins over it. When the scale changes and the file has no unit, the old one would
    // describe other numbers, and so it is cleared.
    for (const auto& [scale, unit, expected] :
         {std::tuple{"0.5", "", "bar"}, {"0.5", "kPa", "kPa"}, {"2", "", ""}}) {
        import(dbc(scale, unit), 0, ImportDbcMode::Replace);
        EXPECT_EQ(signal("Fuel").scaling().units().unit, expected) << scale << unit;
    }
}

TEST_F(DbcImports, AskOnceForThisPortAndOnceForAllOthers) {
    import(dbcOf({"A", "B"}));
    import(dbcOf({"C", "D"}), 1);
    add(ChannelKind::Logic, "Logic");
    // The extended answer holds within one group of conflicts. A and B are on the port of the
    // import and share the first question. C, D and Logic are elsewhere and share the second, so
    // five conflicts need two answers.
    answer = {Choice::Replace, true};
    import(dbcOf({"A", "B", "C", "D", "Logic"}));
    ASSERT_EQ(asked.size(), 2u);
    EXPECT_EQ(asked[0].message, "'A' already exists in the setup.");
    // This question names the port, since the user would otherwise not know that the answer takes
    // a channel away from there. Index 1 is shown as port 2.
    EXPECT_EQ(asked[1].message, "'C' already exists in the setup. It is received on port 2.");
    EXPECT_EQ(received(0) + "|" + received(1), "A,B,C,D,Logic|");
}

/// The user has connected the control unit to another port.
TEST_F(DbcImports, MoveRenamedChannelsToAnotherPort) {
    const char* const text =
        "BO_ 1 F: 8 X\n SG_ ECT : 0|8@1+ (1,0) [0|0] \"\" X\n SG_ Oil : 8|8@1+ (1,0) [0|0] \"\" X\n"
        "BO_ 2 FL: 8 X\n SG_ Press : 0|8@1+ (1,0) [0|0] \"\" X\n"
        "BO_ 3 FR: 8 X\n SG_ Press : 0|8@1+ (1,0) [0|0] \"\" X\n";
    import(text);
    // Only the channel has a new name. The file still calls the signal ECT, so the conflict has to
    // be found by the signal that the channel receives, as no channel has the name ECT.
    signal("ECT").setName("Water Temp");
    for (const Choice choice : {Choice::Replace, Choice::Rename, Choice::Skip}) {
        // The list of questions grows with each import, and has to be emptied for the count of
        // this round.
        asked.clear();
        answer = {choice, true};
        import(text, 1);
        ASSERT_EQ(asked.size(), 1u);
        EXPECT_EQ(asked[0].message, "'Water Temp' receives ECT on port 1.");
        EXPECT_EQ(received(0) + "|" + received(1),
                  choice == Choice::Replace ? "|Water Temp,Oil,Press,Press (1)"
                  : choice == Choice::Skip
                      ? "Water Temp,Oil,Press,Press (1)|"
                      : "Water Temp,Oil,Press,Press (1)|ECT,Oil (1),Press (2),Press (3)");
        // A skipped import changes nothing and so makes no undo step. Calling undo() here would
        // take back an earlier one instead.
        if (choice == Choice::Skip) continue;
        // Two messages have a signal Press, and the one of message 3 is the second. Its number
        // depends on the answer: moved channels keep "Press (1)", while new ones beside them
        // continue with "Press (3)".
        EXPECT_EQ(signal(choice == Choice::Replace ? "Press (1)" : "Press (3)").canId(), CanId(3));
        EXPECT_TRUE(reopensUnmodified(*setup));
        history.undo();
    }
}

/// The first signal of the file has the name of a channel whose own signal comes later.
TEST_F(DbcImports, MoveNoChannelToAnotherSignalOfAnotherPort) {
    const auto dbc = [](std::initializer_list<std::pair<int, const char*>> messages) {
        std::string text;
        for (const auto& [id, name] : messages)
            text +=
                "BO_ " + std::to_string(id) + " " + name + ": 8 X\n SG_ Press : 0|8@1+ (1,0) [0|0] \"\" X\n";
        return text;
    };
    import(dbc({{1, "Left"}, {2, "Right"}}));
    answer = {Choice::Replace, true};
    // Gearbox comes first in both files, and its Press has the name of the channel that belongs to
    // message 1. The second file also has other names for the messages, so only the identifiers 1
    // and 2 lead to the right channels.
    for (const std::string& file : {dbc({{9, "Gearbox"}, {1, "Left"}, {2, "Right"}}),
                                    dbc({{9, "Gearbox"}, {1, "LeftTyre"}, {2, "RightTyre"}})}) {
        import(file, 1);
        // The two channels must still receive their own messages after the move. The signal of
        // Gearbox is new and takes the next free number, "Press (2)", although it is first in the
        // file.
        EXPECT_EQ(std::pair(signal("Press").canId(), signal("Press (1)").canId()),
                  std::pair(CanId(1), CanId(2)));
        EXPECT_EQ(received(0) + "|" + received(1), "|Press,Press (1),Press (2)");
        history.undo();
    }
}

TEST_F(DbcImports, GiveChannelsTheSignalsThatTheyHaveLost) {
    const char* const text = "BO_ 1 F: 8 X\n SG_ Ack : 0|8@1+ (1,0) [0|0] \"\" X\n";
    import(text);
    UnifiedChannel& alarm = add(ChannelKind::Logic, "Alarm");
    alarm.setSource(RID_INPUT, channels.findByName("Ack"));
    // The scope lives exactly as long as this if statement, so the removal becomes an undo step of
    // its own. The channel Ack stays, but has no source any more.
    if (const SetupUndoScope scope(*setup, "Lose"); true) port(0).signals().front().sourceItem()->remove();
    answer = {Choice::Replace, false};
    import(text);
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_TRUE(asked[0].canReplace);
    EXPECT_EQ(asked[0].message, "'Ack' already exists in the setup. It has lost its CAN signal.");
    EXPECT_EQ(received(), "Ack");
    // Alarm reads the same channel as before. Making a new Ack beside the old one, or in its
    // place, could have cut this link.
    EXPECT_EQ(alarm.sourceName(), "Ack");
}

/// Conditions and gauges read the number that belongs to a text.
TEST_F(DbcImports, KeepTheReadersOfARenamedText) {
    // The offset of -1 makes the number differ from what arrives: "First" arrives as 2, and 2 - 1
    // = 1. Both texts have the same signal, and differ only in the VAL_ line.
    const std::string number = "BO_ 1 F: 8 X\n SG_ Gear : 0|8@1+ (1,-1) [0|0] \"\" X\n",
                      text = number + "VAL_ 1 Gear 0 \"R\" 1 \"N\" 2 \"First\" ;\n";
    import(text);
    edit([&] {
        addChannel(*setup, ChannelKind::Scalar, "Reader")
            ->setReference(RID_INPUT, setup->findChannelItem("Gear:Value"));
    });
    signal("Gear").setName("Lever");
    // Follows Reader to its input and from there to the conversion. The result is null if the
    // input has been lost, which the loop checks before it reads the offset.
    const auto read = [&] {
        const auto input = setup->findChannelItem("Reader")->getReference(RID_INPUT);
        return input ? input->getReference(RID_SENSOR) : nullptr;
    };
    answer = {Choice::Replace, true};
    // The first two files still have texts, so the companion stays. The last has none: the
    // companion goes, and Reader must then read the number elsewhere with the same offset.
    for (const auto& [dbc, mode] : {std::pair{text, ImportDbcMode::Import},
                                    {text, ImportDbcMode::Replace},
                                    {number, ImportDbcMode::Import}}) {
        import(dbc, 0, mode);
        EXPECT_EQ(received(), "Lever");
        ASSERT_TRUE(read());
        EXPECT_EQ(read()->getValueOr<double>(VID_OFFSET, 0), -1) << "the first gear is 1";
    }
    EXPECT_TRUE(reopensUnmodified(*setup));
}

/// The next file may name the values of a number, and the one after it may not.
TEST_F(DbcImports, LeaveReadersTheirNumberWhenTextsComeAndGo) {
    const std::string number = "BO_ 1 F: 8 X\n SG_ Gear : 0|8@1+ (1,0) [0|0] \"\" X\n",
                      text = number + "VAL_ 1 Gear 0 \"N\" 1 \"First\" ;\n";
    import(number);
    UnifiedChannel& sum = add(ChannelKind::Scalar, "Sum");
    sum.changeSensorType(TID_MATHS);
    sum.setSource(RID_INPUT, channels.findByName("Gear"));
    quor::RCPtr<SetupItem> gauge;
    // The gauge and the sum refer to Gear in different ways, one by RID_CHANNEL and the other by
    // RID_INPUT. Both kinds of reference have to be redirected.
    edit([&] { gauge = addMonitorChannel(setup->findChannelItem("Gear")); });
    // With texts, Gear itself shows words and the number moves to "Gear:Value", so readers must
    // move there. Without them, the number is in Gear again. The second round shows that the way
    // back leaves nothing that would disturb the next change.
    for (int round = 0; round < 2; ++round)
        for (const auto& [file, name] : {std::pair{text, "Gear:Value"}, {number, "Gear"}}) {
            EXPECT_TRUE(isOneUndoStep(*setup, [&] { import(file, 0, ImportDbcMode::Replace); }));
            EXPECT_EQ(getReferenceName(*setup->findChannelItem("Sum"), RID_INPUT), name);
            EXPECT_EQ(getReferenceName(*gauge, RID_CHANNEL), name);
            EXPECT_TRUE(changesNothing(*setup, [&] { import(file, 0, ImportDbcMode::Replace); }));
            EXPECT_TRUE(reopensUnmodified(*setup));
        }
}

TEST_F(DbcImports, FollowAMultiplexorToOtherBits) {
    import("BO_ 1 Tyres: 8 ECU\n SG_ Page M : 0|8@1+\n SG_ Left m1 : 8|8@1+\n SG_ Right m2 : 8|8@1+\n");
    answer = {Choice::Replace, true};
    // In this file the multiplexor has another name and is at bit 56, Page isn't there any more,
    // and neither is Right.
    const char* const moved = "BO_ 1 Tyres: 8 ECU\n SG_ Selector M : 56|8@1+\n SG_ Left m1 : 8|8@1+\n";
    import(moved);
    EXPECT_TRUE(changesNothing(*setup, [&] { import(moved); }));
    EXPECT_EQ(signal("Left").sourceItem()->getInteger(VID_CAN_MULTIPLEX_START_BIT), 56u);
    // Import doesn't remove Page, but Left now follows Selector. Page has thus become an ordinary
    // signal.
    EXPECT_EQ(signal("Page").multiplexing().value(), CanMultiplexor()) << "the channel stays";

    // The multiplexor doesn't need a channel, and signals that aren't imported follow it, too.
    ImportDbcModel model;
    model.loadText("BO_ 1 Tyres: 8 ECU\n SG_ Selector M : 40|4@1+\n SG_ Left m1 : 8|8@1+\n", "tyres.dbc");
    model.setCheckState(*model.findRow("Selector"), false);
    ImportDbc(model, 0, ImportDbcMode::Import, task(), resolver()).run();
    for (const char* const name : {"Left", "Right"}) {
        EXPECT_EQ(signal(name).sourceItem()->getInteger(VID_CAN_MULTIPLEX_START_BIT), 40u) << name;
        EXPECT_EQ(signal(name).sourceItem()->getInteger(VID_CAN_MULTIPLEX_LENGTH), 4u) << name;
    }
    EXPECT_TRUE(reopensUnmodified(*setup));
}

/// Returns the same DBC text with its messages in reverse order.
std::string withMessagesReversed(const std::string& text) {
    std::istringstream lines(text);
    std::string messages, message, others;
    bool isInMessage = false;
    for (std::string line; std::getline(lines, line);) {
        const size_t start = line.find_first_not_of(" \t");
        // Four characters with the space are compared, so that "BO_TX_BU_" and "SG_MUL_VAL_"
        // aren't taken for a message or a signal. A blank line gives an empty keyword, as substr()
        // can't start at npos.
        const std::string keyword = start == std::string::npos ? "" : line.substr(start, 4);
        // A new message begins, so the one collected until now is complete. std::exchange hands it
        // over and empties `message` for the next one. Before the first message this adds only an
        // empty string.
        if (keyword == "BO_ ") messages = std::exchange(message, {}) + messages;
        isInMessage = keyword == "BO_ " || (isInMessage && keyword == "SG_ ");
        (isInMessage ? message : others) += line + '\n';
    }
    // The last message has no BO_ line after it and is still in `message`. As the last, it belongs
    // to the front.
    return message + messages + others;
}

/// Uses files of other projects, which may be missing.
TEST_F(DbcImports, KeepTheChoicesForTheSignalsOfAnyDatabase) {
    if (!std::filesystem::exists(DBC_SAMPLES)) GTEST_SKIP() << "The samples aren't here.";
    for (const auto& file : std::filesystem::directory_iterator(DBC_SAMPLES)) {
        SCOPED_TRACE(file.path().filename());
        // Each file gets a setup of its own, so that its names don't meet those of the file
        // before.
        DatabaseSetup s;
        s.answer = {Choice::Replace, true};
        const std::string text = quor::readFileBytes(String(file.path().string()));
        s.import(text);
        s.edit([&] {
            // Gives the signals running numbers as marks, to notice if two channels exchange their
            // signals. The counter has 8 bits and starts again at 0 after 255, so the marks repeat
            // in large files.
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
            // Numbers such as "(1)" were given in the order of the messages. With the order
            // reversed, each numbered channel must still find its own message, and not simply take
            // the first signal with its name.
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
    // The file has signals that lie outside their frames. They are refused with a reason, and the
    // count shows that none is dropped silently.
    EXPECT_EQ(refused, 88 + 20) << "those that begin behind the frame, and those that end there";
    ImportDbcModel::Node& bus = *model.root()->child(0);
    // Takes all ticks away and then sets them again on the top row. The refused signals don't
    // follow the second step, which is why the row can't become ticked as a whole.
    for (const bool isTicked : {false, true}) model.setCheckState(bus, isTicked);
    EXPECT_EQ(bus.value.checkState, ImportCheckState::Partly) << "the refused ones can't be ticked";
    // The port has signals before the import that Replace doesn't remove, so only the difference
    // is compared with the number of ticked rows.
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
    // The identifier is stored under another key and with the bytes of its 16 bits exchanged:
    // 0x2460 in the unprotected import is 0x6024 here.
    EXPECT_EQ(signal("Revs").sourceItem()->getInteger(VID_PROTECTED_CANCODE), 0x6024u);
    const auto left = signal("Left").sourceItem();
    // An extended identifier has its bytes exchanged within each half: 0xC7F78800 becomes
    // 0xF7C70088.
    EXPECT_EQ(left->getInteger(VID_PROTECTED_EXT_CAN_CODE), 0xF7C70088);
    EXPECT_EQ(left->getInteger(VID_CAN_MULTIPLEX_LENGTH), 2u);
    // What would tell the place of the signal must be missing in the setup: neither the ordinary
    // identifier nor the start bit from the DBC file may be stored beside the protected values.
    EXPECT_FALSE(readCanId(*left, canOutputId) || left->hasValue(VID_CAN_DBC_START_BIT));
    EXPECT_EQ(signal("Oil").timing().rate() + signal("Left").timing().rate(), 20u);
    EXPECT_TRUE(survivesDamage(
        quor::readFileBytes(pathOf("secret.dbc")),
        [&](const std::string& bytes) { readProtectedCanFile(bytes); }, 200));
}

TEST_F(DbcImports, RemoveOnlyWhatTheUserGaveUp) {
    // The fixed seed makes each run use the same names and answers, so that a failure can be
    // repeated. All random decisions of the test come from this one generator, so an additional
    // call changes everything that follows it.
    std::mt19937 random(46);
    // With only 40 names, conflicts with existing channels and duplicates within a file become
    // frequent as the rounds add more.
    const auto anyName = [&] { return "N" + std::to_string(random() % 40); };
    constexpr ChannelKind kinds[] = {ChannelKind::Scalar, ChannelKind::Text, ChannelKind::Logic,
                                     ChannelKind::OnChange};
    for (int round = 0; round < 150; ++round) {
        const std::string own = anyName();
        if (!isNameTaken(*setup, TID_OUTPUT, String(own))) add(kinds[random() % 4], own.c_str());
        // Each of these names must still be found after the import. Even a channel that was
        // replaced has a successor with the same name.
        std::set<String> kept;
        for (const auto& channel : channels.rows()) kept.insert(channel->name());

        const std::vector names{anyName(), anyName(), anyName(), std::string("Time")};
        ImportDbcModel model;
        model.loadText(dbcOf(names) + "VAL_ 5 " + names[1] + " 0 \"Off\";", "random");
        std::set<String> givenUp;
        const auto resolve = [&](const ResolveDuplicateOptions& conflict) {
            // One answer in twenty is the choice with the number 1, and the others are spread over
            // 2, 3 and 4.
            const auto choice = Choice(random() % 20 == 0 ? 1 : 2 + random() % 3);
            // The user gives a channel up only by choosing Replace where the question allows it.
            // If it doesn't, the channel must survive this answer.
            if (choice == Choice::Replace && conflict.canReplace) givenUp.insert(conflict.name);
            return ResolveDuplicateResult{choice};
        };
        // Stores each item with the name of the channel that it belongs to. The part from the
        // first ':' or '_' on is cut off, so "N7:Value" counts as N7 and may go when N7 is given
        // up. The random names contain neither character.
        std::vector<std::pair<String, quor::RCPtr<SetupItem>>> before;
        for (const auto& item : getChannelItems(*setup))
            before.emplace_back(String(item->getString(VID_NAME)).BeforeFirst(':').BeforeFirst('_'), item);
        const uint64_t hash = treeHash(*setup);
        // If run() returns false, the tree must have the same hash as before, and there is no step
        // to undo.
        if (!ImportDbc(model, random() % 2, ImportDbcMode::Import, task(), resolve).run()) {
            ASSERT_EQ(treeHash(*setup), hash);
            continue;
        }
        for (const auto& [name, item] : before)
            if (!givenUp.contains(name)) ASSERT_TRUE(item->isValid()) << name.toUtf8();
        for (const String& name : kept) ASSERT_TRUE(channels.findByName(name)) << name.toUtf8();
        // An import may succeed and still write nothing, for example if all signals are skipped.
        // It then has no undo step, and undo() would take back the one of an earlier round.
        if (treeHash(*setup) == hash) continue;
        history.undo();
        ASSERT_EQ(treeHash(*setup), hash);
        // Brings the import back, so that the following rounds work on a setup that grows and has
        // more and more conflicts.
        history.redo();
    }
    EXPECT_TRUE(reopensUnmodified(*setup));
}

} // namespace
