/*
 * Checks the DBC files that are written from a setup, and the import of DBC files into messages
 * that are sent. Exports are judged in three ways: a second setup imports them, canmatrix decodes
 * frames with them in Python, or the text is searched for certain lines. CanExports writes a port
 * to a file and returns its bytes. CanTxImports adds a model that load fills and validates and
 * that run then imports, so load has to come first.
 */
#include "can/database/can_export.h"

#include <bit>
#include <random>

#include "can/database/can_tx_import.h"
#include "can/database/database_setup.h"
#include "can/database/protected_can_file.h"
#include "can/transmit/gps_messages.h"
#include "framework/base/hex.h"
#include "framework/base/shortest_text.h"
#include "framework/services/files.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_scaling.h"
#include "setup/channels/channel_sensors.h"
#include "setup/sensors/function_string.h"
#include "support/damaged_input.h"

using quor::CanId;
using quor::String;
using Direction = ExportCANSelection::Direction;
using Format = CanTransmitFormat;

namespace {

// The signals lie beyond the eight bytes of a classic frame. Far takes bits 500 to 510 of 512.
// Wide starts at the top bit of byte 16 and fills bytes 16 to 23 as a double. Odd starts at bit 3
// of byte 37 and ends with one bit in byte 40.
const std::string fdDbc = R"(BO_ 7 Fast: 64 ECU
 SG_ Far : 500|11@1- (0.5,3) [0|0] "" X
 SG_ Wide : 135|64@0+ (1,0) [0|0] "" X
 SG_ Odd : 299|21@0- (0.001,0) [0|0] "" X
SIG_VALTYPE_ 7 Wide : 2;
BA_DEF_ BO_ "VFrameFormat" INT 0 15;
BA_ "VFrameFormat" BO_ 7 15;
)";

// Decodes a signal independently of the export, as the value to compare with. Only the multiplier
// and offset are applied, so a reciprocal scaling would give a wrong result here.
double valueInFrame(const CanSetupSignal& signal, std::span<const uint8_t> frame) {
    const uint64_t bits = signal.place().bitField().read(frame);
    const int unused = 64 - signal.place().bitLength();
    const CanDataType type = signal.place().dbcDataType();
    const double raw = type == CanDataType::Float    ? std::bit_cast<float>(uint32_t(bits))
                       : type == CanDataType::Double ? std::bit_cast<double>(bits)
                       : type == CanDataType::Signed ? double(int64_t(bits << unused) >> unused)
                                                     : double(bits);
    return raw * signal.scaling().multiplier() + signal.scaling().offset();
}

class CanExports : public testing::Test, protected DatabaseSetup {
  protected:
    // The file stays in the test's folder after the call, where Python scripts can load it as
    // port.dbc. The next call writes to the same path.
    std::string exported(Direction direction = Direction::All, uint32_t portNumber = 0) {
        exportCanToDbc(pathOf("port.dbc"), *setup, {portNumber, direction});
        return quor::readFileBytes(pathOf("port.dbc"));
    }
};

TEST_F(CanExports, ComeBackEqualInAnEmptySetup) {
    import(engineDbc + fdDbc);
    std::string text;
    // An export only reads, so the setup must be the same afterwards.
    EXPECT_TRUE(changesNothing(*setup, [&] { text = exported(); }));
    DatabaseSetup other;
    other.import(text);
    // The names have to agree first, because the loop below looks up each signal of the other
    // setup by its name.
    ASSERT_EQ(other.received(), received());
    // Gathers what a signal must keep on its way through a DBC file. The texts of a string table
    // are joined with their masks, so a changed number, text or order shows up as a difference.
    const auto facts = [](const CanSetupSignal& each) {
        String texts;
        if (const auto table = ChannelScaling(each.scalingItem().get()).bitStrings)
            for (const BitStringEntry& entry : table->items)
                texts += quor::toString(entry.mask) + entry.string;
        return std::tuple(each.canId(), each.isCanFd(), each.place().bitField(), each.place().dbcDataType(),
                          each.multiplexing().value(), each.scaling().multiplier(), each.scaling().offset(),
                          each.scaling().isReciprocal(), each.scaling().unitsText(), each.comment(),
                          each.timing().rate(), texts);
    };
    for (const CanSetupSignal& each : port().signals())
        EXPECT_TRUE(facts(each) == facts(other.signal(each.name()))) << each.name().toUtf8();
}

TEST_F(CanExports, LetCanmatrixDecodeWhatTheChannelsHave) {
    import(engineDbc + fdDbc);
    // valueInFrame knows no reciprocal scaling, so the signal gets a plain one before the export.
    signal("Right").scaling().setReciprocal(false);
    // Called for the file it leaves behind, which the script loads.
    exported();
    // A fixed seed gives the same frames in every run, so that a failure can be repeated.
    std::mt19937 random(1);
    std::string script = "from math import nan, inf\nframes = [\n";
    for (const CanMessage& message : port().messages()) {
        for (int round = 0; round < 100; ++round) {
            std::vector<uint8_t> frame(size_t(message.length()));
            // The generator goes in by reference. A copy would start from the same state each
            // time, and frames of equal length would all be the same.
            std::ranges::generate(frame, std::ref(random));
            // This may be the end iterator if the message has no multiplexor. It is dereferenced
            // below only for a multiplexed signal.
            const auto multiplexor =
                std::ranges::find_if(message.signals, ofSignal(&CanSignalMultiplexing::isMultiplexor));
            script += "(" + std::to_string(message.canId().number()) + ",'" + quor::toHex(frame) + "',{";
            // Plain signals are in every frame, multiplexed ones only in frames whose multiplexor
            // has their value. The script compares the sets of names too, so a signal too many
            // fails as well as one too few.
            for (const CanSetupSignal& each : message.signals)
                if (!each.multiplexing().isMultiplexed() ||
                    each.multiplexing().matches(uint32_t(valueInFrame(*multiplexor, frame))))
                    script += "'" + each.name().toUtf8() +
                              "':" + quor::shortestText(valueInFrame(each, frame)) + ",";
            script += "}),\n";
        }
    }
    // The data is hex text with two digits per byte, so more than 16 digits means more than 8
    // bytes and thus CAN FD. Random bits can make a float that is nan or inf. The script imports
    // both names to be able to read such values, and doesn't compare them.
    EXPECT_TRUE(runsInPython(script + R"(]
database = load("port.dbc")
assert [ecu.name for ecu in database.ecus if ecu.name != "Vector__XXX"] == ["JW6"]
for id, data, ours in frames:
    frame = next(each for each in database.frames if each.arbitration_id.id == id)
    assert frame.is_fd == (len(data) > 16), id
    theirs = frame.decode(bytes.fromhex(data))
    assert theirs.keys() == ours.keys(), (theirs, ours)
    for name, value in ours.items():
        if not math.isfinite(value): continue
        assert math.isclose(float(theirs[name].phys_value), value, rel_tol=1e-9, abs_tol=1e-9), (name, data)
)"));
}

TEST_F(CanExports, TellWhereAMultiplexorIsThatNobodyReads) {
    import("BO_ 1 F: 8 X\n SG_ Page M : 4|4@1+\n SG_ Left m1 : 8|8@1+\n SG_ Right m2 : 8|8@1+\n");
    // Left and Right still depend on bits 4 to 7 when their multiplexor's channel is gone. The
    // export has to write a signal for these bits, or the file couldn't tell when the two are
    // valid.
    edit([&] { signal("Page").erase(); });
    DatabaseSetup other;
    other.import(exported());
    EXPECT_EQ(other.received(), "Left,Right,Multiplexor");
    EXPECT_EQ(other.signal("Multiplexor").place().bitField(), (quor::CanBitField{4, 4}));
    EXPECT_EQ(other.signal("Right").multiplexing().findMultiplexor(),
              other.signal("Multiplexor").sourceItem());
}

TEST_F(CanExports, TellTheNumbersBehindTexts) {
    import(
        "BO_ 1 F: 8 X\n SG_ Gear : 0|8@1+ (1,-1) [0|0] \"\" X\nVAL_ 1 Gear 0 \"R\" 1 \"N\" 2 \"First\" ;\n");
    const CanTransmitSignal sent = CanTransmitMsg::create(*setup, 0, "Out", CanId(2)).addSignal();
    // The channel's number is sent, not the raw value. Gear has the offset -1, so its raw 0, "R",
    // is sent as -1. VAL_ lines list raw numbers, which is why the same texts have other numbers
    // in the two messages.
    sent.setSourceChannel(setup->findChannelItem("Gear:Value"));
    const std::string text = exported();
    for (const char* const line : {" SG_ Gear : 0|8@1+ (1,-1) ", "VAL_ 1 Gear 0 \"R\" 1 \"N\" 2 \"First\" ;",
                                   "VAL_ 2 Gear -1 \"R\" 0 \"N\" 1 \"First\" ;"})
        EXPECT_NE(text.find(line), text.npos) << line << text;
}

TEST_F(CanExports, NameAllAsDbcFilesMust) {
    // Both names turn into _1_A, as an identifier can't start with a digit or contain spaces or
    // dots. They share the message 0x1A, so the second one becomes _1_A_2.
    addSignal("1 A", 0x1A).timing().setRate(50);
    addSignal("1.A", 0x1A).scaling().setUnits({"a\"b"});
    // DBC files mark an extended id with bit 31, so 0x1234 is written as 2147483648 + 4660 =
    // 2147488308.
    const CanSetupSignal lookup = addSignal("Lookup", CanId::extended(0x1234).bits());
    edit([&] {
        // VAL_ takes whole numbers only, and the entry at 2.7 is expected as 2.
        FunctionString{{{2.7, {}, "Two"}}, {}}.save(
            changeSensorType(*lookup.channelItem(), TID_FUNCTION_STRING).get());
    });
    addSignal("Turn", 0x1C).scaling().setUnits({"rad/s"});
    CanTransmitMsg::create(*setup, 0, "My frame", CanId(0x1B), 6).addSignal();
    const std::string text = exported();
    for (const char* line :
         {"BU_: JW6\n",
          "BO_ 26 Frame_01A: 8 Vector__XXX\n SG_ _1_A : 7|16@0+ (1,0) [0|0] \"\" Vector__XXX\n SG_ _1_A_2 ",
          "BO_ 2147488308 Frame_00001234: 8", "BO_ 27 My_frame: 8 JW6\n",
          " (1,0) [0|0] \"rad/s\" Vector__XXX\n", "BA_ \"DBName\" \"JW6 CAN1\";",
          "BA_DEF_ BO_ \"GenMsgCycleTime\" INT 0 2147483647;",
          "BA_ \"GenMsgCycleTime\" BO_ 26 50;\nBA_ \"GenMsgCycleTime\" BO_ 27 100;",
          R"(BA_ "quor_units" SG_ 26 _1_A_2 "a\"b";)", "VAL_ 2147488308 Lookup 2 \"Two\" ;"})
        EXPECT_NE(text.find(line), std::string::npos) << line;
    // Such a definition would allow no cycle time but 0.
    EXPECT_EQ(text.find("INT 0 0"), std::string::npos);
    // Received messages have no name of their own and are called Frame_ and their id, so these two
    // searches tell the directions apart.
    EXPECT_EQ(exported(Direction::Receive).find("My_frame"), std::string::npos);
    EXPECT_EQ(exported(Direction::Transmit).find("Frame_"), std::string::npos);
}

TEST_F(CanExports, KeepSecretsAndTellFailures) {
    writeProtectedCanFile(pathOf("secret.dbc"), engineDbc);
    ImportDbcModel model;
    model.load(pathOf("secret.dbc"));
    ImportDbc(model, 0, ImportDbcMode::Import, task()).run();
    addSignal("Model", 1, modelCanPort);
    edit([&] { port(modelCanPort).item()->insertValueT<bool>(VID_PROTECTED, true); });
    // Signals from a protected file, a protected port and a port that the display doesn't have all
    // give a file without messages. The line break belongs to the search because attribute lines
    // contain BO_ too.
    for (const uint32_t number : {0, modelCanPort, 9})
        EXPECT_EQ(exported(Direction::All, number).find("\nBO_ "), std::string::npos) << number;

    EXPECT_THROW(exportCanToDbc(pathOf("missing/port.dbc"), *setup, {}), quor::Exception);
    // 1 << 31 is 2147483648, one more than the maximum that the export declares for
    // GenMsgCycleTime. The export has to throw and leave no file behind.
    edit([&] { addSignal("Slow").sourceItem()->insertValueT<uint64_t>(VID_RATE_64, 1ULL << 31); });
    EXPECT_THROW(exportCanToDbc(pathOf("slow.dbc"), *setup, {}), quor::Exception);
    EXPECT_FALSE(quor::pathExists(pathOf("slow.dbc")));
}

TEST_F(CanExports, LetCanmatrixReadTheGpsFrames) {
    DatabaseSetup gps(DISPLAY_KLX_JW7);
    std::string frames = "frames = {";
    for (const CanTransmitMsg& message : addGpsMessages(*gps.setup, 0, "GPS")) {
        std::vector<uint8_t> frame(8);
        for (const CanTransmitSignal& each : message.signals()) {
            const String name = each.dbcIdentifier();
            // Only these two signals are filled in. The bits of the others stay zero.
            if (name != "GPSi_Speed" && name != "GPSi_YearUTC") continue;
            // The signal reads its conversion channel, whose input has the signal's units already.
            const auto conversion = each.item()->getReference(RID_INPUT);
            const double value = name == "GPSi_Speed" ? 100 : 2024;
            // Does by hand what the display does when it sends: the value goes through the
            // conversion and is rounded to the raw bits. Canmatrix then has to get 100 and 2024
            // back by the factor and offset in the file.
            const double sent = ChannelScaling(conversion->getReference(RID_SENSOR).get()).rawToValue(value);
            each.bits().write(frame, uint64_t(std::llround(sent)));
        }
        frames += std::to_string(message.canId().number()) + ":'" + quor::toHex(frame) + "',";
    }
    exportCanToDbc(pathOf("gps.dbc"), *gps.setup, {0, Direction::Transmit});
    EXPECT_TRUE(runsInPython(frames + R"(}
read = {}
for frame in load("gps.dbc").frames:
    read.update(frame.decode(bytes.fromhex(frames[frame.arbitration_id.id])))
speed, year = read["GPSi_Speed"], read["GPSi_YearUTC"]
assert (speed.phys_value, speed.signal.unit, year.phys_value) == (100, "mph", 2024), (speed.phys_value, year.phys_value)
)"));
}

TEST_F(CanExports, ComeBackToTheirChannels) {
    // Both messages have a signal C, so the second channel is named C (1). The ids are parameters
    // so that the same messages can come back with other ids.
    const auto dbc = [](int engine, int gearbox) {
        const std::string counter = " SG_ C : 0|8@1+ (1,0) [0|0] \"\" X\n";
        return "BO_ " + std::to_string(engine) + " E: 8 X\n" + counter +
               " SG_ T : 8|8@1+ (1,0) [0|0] \"degC\" X\nBO_ " + std::to_string(gearbox) + " G: 8 X\n" +
               counter;
    };
    import(dbc(1, 2));
    // After this, the channel's name is no longer the one that the first file gave to the signal.
    edit([&] { signal("T").setName("Engine Oil"); });
    const std::string names = received();
    answer = {Choice::Replace, true};
    // Importing the setup's own export must find the existing channels in both modes, without
    // adding or renaming any.
    for (const ImportDbcMode mode : {ImportDbcMode::Import, ImportDbcMode::Replace}) {
        exportCanToDbc(pathOf("own.dbc"), *setup, {0, Direction::Receive});
        import(quor::readFileBytes(pathOf("own.dbc")), 0, mode);
        EXPECT_EQ(received(), names);
        EXPECT_EQ(signal("C (1)").canId(), CanId(2));
    }
    import(dbc(2, 3));
    EXPECT_EQ(received(), names);
    EXPECT_EQ(signal("Engine Oil").canId(), CanId(2));
    EXPECT_EQ(signal("C (1)").canId(), CanId(3));
}

// ---- Imports into messages that are sent

class CanTxImports : public CanExports {
  protected:
    // Validation marks the rows that this display can't send, and run relies on these marks.
    void load(const std::string& text) {
        model.loadText(text, "test.dbc");
        validateTxSignals(model, *setup);
    }
    void run(Format format, uint32_t portNumber = 0) { CanTxImport{model, portNumber, task(), format}.run(); }
    // The result tests as false if the setup has no message of this name.
    CanTransmitMsg message(const String& name) const { return CanTransmitMsg(setup->findChannelItem(name)); }

    ImportDbcModel model{setup.get()};
};

TEST_F(CanTxImports, SendTheChannelsOfTheirNames) {
    // The channels differ in case only. A signal takes a channel whose name differs in case if it
    // has to, but Oil is preferred to OIL although OIL was added earlier.
    add(ChannelKind::Scalar, "revs");
    add(ChannelKind::Scalar, "OIL");
    add(ChannelKind::Scalar, "Oil");
    load(engineDbc + fdDbc +
         "BA_DEF_ SG_ \"quor_units\" STRING;\nBA_ \"quor_units\" SG_ 291 Boost \"pressure:bar\";");
    EXPECT_EQ(model.findRow("Default Node")->value.checkState, ImportCheckState::Unticked);
    EXPECT_EQ(model.findRow("Left")->value.detail,
              "This signal uses multiplexing or a CAN Tx bit layout unsupported by this display.");
    // Ticking a row that isn't supported must not make the import fail.
    model.setCheckState(*model.findRow("Left"), true);

    // A setup has no settled format until its first import, which then decides it.
    EXPECT_FALSE(settledTxImportFormat(*setup));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { run(Format::Dbc); }));
    EXPECT_EQ(settledTxImportFormat(*setup), Format::Dbc);
    EXPECT_FALSE(message("Wheels1"));
    const CanTransmitMsg engine = message("Engine1");
    EXPECT_EQ(std::tuple(engine.canId(), engine.ratePeriodMs(), engine.signalCount()),
              std::tuple(CanId(291), 20u, 4));
    EXPECT_EQ(engine.signalAt(0).sourceChannelDisplayName() + engine.signalAt(1).sourceChannelDisplayName(),
              "revsOil");
    // The two units are separate: the channel's unit comes from the quor_units attribute, while
    // the sent signal keeps the unit of its SG_ line.
    EXPECT_EQ(engine.signalAt(3).units().toText() + engine.signalAt(3).exportUnits(), "pressure:barkPa");
    EXPECT_TRUE(message("Fast1").isCanFd() && message("Fast1").dlc() == 64);

    // Goes the whole way round: what the new messages would export must have the same bits, type,
    // factor, offset and unit as the rows they came from.
    const auto database = makeCanDatabase(*setup, {0, Direction::Transmit});
    for (const sdb::Message& each : database->networks.front().messages) {
        for (const sdb::Signal& signal : each.signals) {
            const sdb::SignalProperties& told = signal.properties;
            const sdb::Signal& original = *model.findRow(String(told.name))->value.as<sdb::Signal>();
            EXPECT_EQ(told.bitField(), original.properties.bitField()) << told.name;
            EXPECT_EQ(signal.layout().dataType, original.layout().dataType) << told.name;
            EXPECT_EQ(
                std::tie(told.factor, told.offset, told.unit),
                std::tie(original.properties.factor, original.properties.offset, original.properties.unit));
        }
    }
    // The same model can run again for another port. Message names are numbered across the ports,
    // so this one is Engine2.
    run(Format::Dbc, 1);
    EXPECT_EQ(message("Engine2").port(), 1u);
}

TEST_F(CanTxImports, LeaveWhatAnotherImportHasBroughtAndTheUserHasChanged) {
    const std::string text = "BO_ 5 EngineData: 8 ECU\n SG_ Revs : 0|8@1+ (1,0)\n SG_ Oil : 8|8@1+ (1,0)\n";
    load(text);
    run(Format::Dbc);
    const CanTransmitMsg first = message("EngineData1");
    // Changes the id as well as the signal, so the message no longer resembles the one in the
    // file.
    edit([&] {
        first.signalAt(0).setStartBit(32);
        first.signalAt(0).setBitLength(12);
        first.signalAt(0).setScaling({4, 0});
        first.setCanId(CanId(7));
    });
    load(text);
    // The second import must not reset the changed message. It adds EngineData2 with the file's id
    // 5 and both signals instead.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { run(Format::Dbc); }));
    const CanTransmitSignal revs = first.signalAt(0);
    EXPECT_EQ(std::tuple(first.canId(), revs.startBit(), revs.bitLength(), revs.scaling().factor),
              std::tuple(CanId(7), 32, 12, 4.0));
    EXPECT_EQ(std::pair(message("EngineData2").canId(), message("EngineData2").signalCount()),
              std::pair(CanId(5), 2));
}

TEST_F(CanTxImports, RefuseFramesThatTheDisplayDoesntHave) {
    const std::string text =
        "BO_ 7 Fast: 64 ECU\n SG_ Far : 64|8@1+ (1,0) [0|0] \"\" X\n"
        "BO_ 8 Usual: 8 ECU\n SG_ Near : 0|8@1+ (1,0) [0|0] \"\" X\n";
    // Far needs a frame of 64 bytes and is refused with a reason only where CAN FD is missing.
    // Near, in the same file, must stay usable on both displays.
    for (const auto& [display, reason] :
         {std::pair(DISPLAY_JW34, "This signal needs CAN FD, which this display doesn't have."),
          {DISPLAY_JW6, ""}}) {
        const NewSetup car(display);
        ImportDbcModel database{car.setup.get()};
        database.loadText(text, "test.dbc");
        validateTxSignals(database, *car.setup);
        EXPECT_EQ(database.findRow("Far")->value.detail, reason) << display;
        EXPECT_EQ(database.findRow("Far")->value.isRefused, *reason != 0) << display;
        EXPECT_FALSE(database.findRow("Near")->value.isRefused) << display;
    }
}

TEST_F(CanTxImports, NameMessagesSoThatTheyStay) {
    // The underscore comes in as a space. The name must be one that saving and reopening leaves as
    // it is, or the setup would count as modified at once.
    load("BO_ 5 Gear_string: 8 ECU\n SG_ A : 0|8@1+ (1,0) [0|0] \"\" X\n");
    run(Format::Dbc);
    EXPECT_TRUE(message("Gear string1"));
    EXPECT_TRUE(reopensUnmodified(*setup));
}

TEST_F(CanTxImports, KeepTheBitsOfByteAlignedSignals) {
    load(engineDbc);
    // One signal that doesn't fit stops the whole import, and the message lists it by name. Once
    // it is deselected, the other three go in.
    EXPECT_EQ(refusalOf([&] { run(Format::ByteAligned); }),
              "Selected signals cannot be represented in byte-aligned format. Choose DBC format or deselect "
              "those signals.\nGear");
    model.setCheckState(*model.findRow("Gear"), false);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { run(Format::ByteAligned); }));
    ASSERT_EQ(message("Engine1").signalCount(), 3);
    for (const CanTransmitSignal& sent : message("Engine1").signals()) {
        const sdb::Signal& original = *model.findRow(sent.identifier())->value.as<sdb::Signal>();
        // The masks are compared because a byte-aligned signal describes its place in another way.
        // The bits in the frame must still be the same.
        EXPECT_EQ(sent.bits().mask(), original.properties.bitField().mask()) << original.properties.name;
        EXPECT_EQ(sent.dbcDataType(), original.layout().dataType);
    }
    EXPECT_EQ(message("Engine1").signalAt(0).type(), CanTransmitType::UInt16BE);
    // Sixteen bits from bit 3 neither start nor end at the edge of a byte, so there is no such
    // position.
    EXPECT_FALSE(byteAlignedPosition({.startBit = 3, .length = 16, .bigEndian = true}));
}

TEST_F(CanTxImports, LeaveNothingWhenTheyFail) {
    // An identifier can't start with a digit. The signals of engineDbc are fine, yet none of them
    // may be left in the setup when this one fails.
    load(engineDbc + std::string("BO_ 9 Bad: 8 ECU\n SG_ 1st : 0|8@1+\n"));
    EXPECT_TRUE(refusalOf([&] { run(Format::Dbc); }).toUtf8().starts_with("Invalid DBC signal identifier."));
    edit([&] { port(modelCanPort).item()->insertValueT<bool>(VID_PROTECTED, true); });
    // The model still holds the bad identifier, so this message also shows that the port is
    // checked before the signals.
    EXPECT_EQ(refusalOf([&] { run(Format::Dbc, modelCanPort); }),
              "Protected Model IPC signals can only be replaced by importing a JWX Model package.");
}

TEST_F(CanTxImports, SurviveDamage) {
    EXPECT_TRUE(survivesDamage(
        engineDbc,
        [this](const std::string& text) {
            load(text);
            run(Format::Dbc);
            // Takes the import back so that each damaged text meets the same setup. An import that
            // throws skips this, and has nothing to take back.
            history.undo();
        },
        200));
}

} // namespace
