/*
 * Checks the import of OBDII parameters into a CAN port, from reading a scan log or database file
 * to the channels that result. A test fills the shared model with a scan or a database, may change
 * its ticks, and then calls run(), which applies the ticked rows to port 0. Model and setup both
 * outlive a run, so a further run() is a repeated import that meets the channels of the one
 * before. Results are read back from the setup by channel name, and several tests require that a
 * run forms a single undo step.
 */
#include "can/database/import_obdii.h"

#include "can/database/can_database_file.h"
#include "can/database/database_setup.h"
#include "can/database/obdii_samples.h"
#include "can/database/protected_can_file.h"
#include "can/receive/dudaz_z800.h"
#include "framework/base/resources.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_sensors.h"
#include "support/damaged_input.h"

using quor::CanId;
using quor::String;

namespace {

class ObdiiImports : public testing::Test, protected DatabaseSetup {
  protected:
    ObdiiImports() : DatabaseSetup(DISPLAY_KLX_JW7) {}

    // The port index counts from 0, so 0 selects the row "Port 1". If it is left out, the model
    // decides which port starts out ticked.
    void loadScanLog(const String& path, std::optional<uint32_t> selectedPort = {}) {
        model.showScan(readObdiiScanLog(path), loadBuiltInObdiiDefinitions(), selectedPort);
    }
    bool run(std::optional<CanId> typed = {}) {
        // Each run gets a new importer, while definitions and ticks stay in `model`. Calling run()
        // again therefore repeats the import of whatever was loaded last.
        ImportObdii importer(model, 0, task(), resolver());
        // Takes the place of the user's answer. An empty `typed` acts as a cancelled question,
        // after which run() returns false.
        importer.requestCanId = [&](const String& name) {
            askedUnits += name + ";";
            return typed;
        };
        return importer.run();
    }
    /// Returns the labels of all rows. Those of unticked rows begin with "-".
    std::string tree() const {
        std::string rows;
        // The walk starts behind the root, whose own label is left out, and meets children
        // directly after their parent. Only the state Unticked earns a "-", so a row in any other
        // state looks like a ticked one.
        for (const auto* node = model.root()->next(); node; node = node->next())
            rows += (node->value.checkState == ImportCheckState::Unticked ? "-" : "") +
                    node->value.label.toUtf8() + ";";
        return rows;
    }

    ImportObdiiModel model;
    String askedUnits;
    // Covers two ECUs that share PID 0x0C, a port without ECUs and an ECU with an extended
    // identifier. PID 0x20 only asks which further PIDs are supported, so it must not become a
    // row; neither must 0xFE.
    const std::vector<ObdiiPort> car{
        {500,
         {scannedEcu(CanId(0x7E8), {0x05, 0x0C, 0x20, 0x21, 0xFE}), scannedEcu(CanId(0x7E9), {0x0C, 0x0D})}},
        {0, {}},
        {250, {scannedEcu(CanId::extended(0x18DAF110), {0x11})}}};
};

TEST_F(ObdiiImports, ReadOptionsOutOfMessageNames) {
    // Bit 31 marks an extended identifier in DBC files and isn't part of the PID, so 0x8001F40C
    // leaves 0x1F40C. The mode after "M" is read as hexadecimal, the size after "L" as decimal.
    EXPECT_EQ(parseObdiiMessageName("Speed_OBDXX_M22__X1_L12_H", 0x8001F40C),
              (ObdiiPidInfo{true, 0x22, 12, 0x1F40C, "Speed"}));
    // Without the "_OBDXX" part the name stays whole, suffix included, the mode is 1 and the PID
    // is the low byte: 0xC0D gives 0x0D.
    EXPECT_EQ(parseObdiiMessageName("Speed_H", 0xC0D), (ObdiiPidInfo{true, 1, 0, 0x0D, "Speed_H"}));
    // PIDs are padded to 2, 4 or 8 digits: "7F", "0123" and "00012345", joined here without
    // separators.
    EXPECT_EQ(formatPid(0x7F) + formatPid(0x123) + formatPid(0x12345), "7F012300012345");
}

TEST_F(ObdiiImports, OfferWhatTheLastScanFound) {
    const std::string older = scanLogOf({{500, {scannedEcu(CanId(0x7EA), {1})}}}, "01v01");
    // The car's scan is the last complete one. Neither the filler before it nor the cut-off log
    // after it may hide it or bring back the older scan.
    loadScanLog(write("log", older + std::string(2048, 'x') + scanLogOf(car) + older.substr(0, 2047)));
    EXPECT_EQ(
        tree(),
        "Port 1: 500 kHz;ECU ID 0x7E8;05 CoolantTemperature;0C EngineSpeed;21 DistanceWithMalfunctionLamp;"
        "ECU ID 0x7E9;0C EngineSpeed;0D VehicleSpeed;Port 2: No ECUs Found;"
        "-Port 3: 250 kHz;-ECU ID 0x18DAF110;-11 ThrottlePosition;");
    // Index 1 asks for a second port, which this log doesn't have, so nothing starts out ticked.
    loadScanLog(write("log", older), 1);
    EXPECT_EQ(tree(), "-Port 1: 500 kHz;-ECU ID 0x7EA;-01 MonitorStatus;");

    // The cut, zeroed and overfull logs are refused as malformed. The last two get messages of
    // their own, for an unknown version and for a scan without any PIDs.
    const std::pair<std::string, const char*> refused[] = {
        {older.substr(0, 2047), "OBDII log file is not valid."},
        {std::string(4096, '\0'), "OBDII log file is not valid."},
        {scanLogOf({{500, std::vector<ObdiiEcu>(99)}}), "OBDII log file is not valid."},
        {scanLogOf(car, "02v00"), "Unknown OBDII log version."},
        {scanLogOf({{500, {}}}), "No ECUs with PIDs found in log."}};
    for (const auto& [bytes, reason] : refused)
        EXPECT_EQ(refusalOf([&] { loadScanLog(write("log", bytes)); }), reason);
    EXPECT_TRUE(survivesDamage(scanLogOf(car),
                               [&](const std::string& bytes) { readObdiiScanLog(write("log", bytes)); }));
}

TEST_F(ObdiiImports, ReplaceWhatThePortReceives) {
    import(engineDbc);
    edit([&] { DudazZ800(*setup, 0).setDataSet(1, CanId(1520)); });
    loadScanLog(write("log", scanLogOf(car)), 0);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { run(); }));
    // Both ECUs report EngineSpeed, so the second one's gets the suffix "_E2". VehicleSpeed is
    // ticked for one ECU only and keeps its plain name.
    EXPECT_EQ(received(),
              "CoolantTemperature,EngineSpeed,DistanceWithMalfunctionLamp,EngineSpeed_E2,VehicleSpeed");
    EXPECT_EQ(std::tuple(signal("EngineSpeed_E2").canId(), signal("EngineSpeed_E2").obdii().pid()),
              std::tuple(CanId(0x7E9), 0x0C));
    EXPECT_TRUE(port().isObdiiMode() && port().bitRate() == 500000 && !port().isTerminationEnabled());
    EXPECT_FALSE(port().item()->hasValue(VID_SINGLE_OBDII_ECU));
    EXPECT_FALSE(setup->findChannelItem("Diag_TP_ERR_Z800_P1"));
    // A single-frame answer: 4 bytes follow, 0x41 is mode 1 plus 0x40, then come the PID and two
    // data bytes. 0x1AF8 is 6904, and a quarter of that is 1726 rpm.
    const uint8_t answerFrame[] = {4, 0x41, 0x0C, 0x1A, 0xF8, 0, 0, 0};
    EXPECT_EQ(double(signal("EngineSpeed").place().bitField().read(answerFrame)) *
                  signal("EngineSpeed").scaling().multiplier(),
              1726);

    // Unticking an ECU's row takes its parameters along. EngineSpeed now comes from 0x7E9 alone,
    // so it needs no suffix, and the port gets the value for a single ECU.
    model.setCheckState(*model.findRow("ECU ID 0x7E8"), false);
    run();
    EXPECT_EQ(received(), "EngineSpeed,VehicleSpeed");
    EXPECT_TRUE(port().item()->hasValue(VID_SINGLE_OBDII_ECU));
    EXPECT_TRUE(asked.empty());
    EXPECT_EQ(refusalOfObdiiPort(*setup, 0), "");
    // Just one port at a time can be in OBDII mode. The one that is already in it, index 0, isn't
    // refused.
    EXPECT_TRUE(refusalOfObdiiPort(*setup, 1).Contains(
        String("Port 1 is currently in OBDII mode and must be set to normal mode before Port 2")));
}

TEST_F(ObdiiImports, KeepWhatTheUserChoseForTheSameParameters) {
    loadScanLog(write("log", scanLogOf(car)), 0);
    run();
    edit([&] {
        for (const char* const name : {"EngineSpeed", "VehicleSpeed"}) {
            signal(name).sourceItem()->insertValueT<uint8_t>(VID_ABS_RATE, 3);
            signal(name).obdii().setRate(ObdiiRate::Fast);
            changeSensorType(*signal(name).scaling().filters().addFilter(), TID_AVERAGE);
        }
    });
    const size_t channelCount = getChannelItems(*setup).size();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { run(); }));
    EXPECT_EQ(getChannelItems(*setup).size(), channelCount);
    EXPECT_EQ(signal("EngineSpeed").sourceItem()->getInteger(VID_ABS_RATE), 3u);
    EXPECT_EQ(signal("EngineSpeed").obdii().rate(), ObdiiRate::Fast);
    EXPECT_EQ(signal("EngineSpeed").scaling().filterText(), "Average Since Reset");

    // A renamed channel must still be recognised by its parameter, not by its name. The second
    // round would fail if the first one lost what the channel is recognised by.
    signal("EngineSpeed").setName("Revs");
    for (int round = 0; round < 2; ++round) {
        run();
        EXPECT_EQ(signal("Revs").scaling().filterText(), "Average Since Reset");
        EXPECT_EQ(getChannelItems(*setup).size(), channelCount);
    }

    model.setCheckState(*model.findRow("0D VehicleSpeed"), false);
    run();
    EXPECT_EQ(getChannelItems(*setup).size(), channelCount - 3) << "its filter has gone too";
}

/// Older versions stored the parameter's name alone.
TEST_F(ObdiiImports, FindTheParametersOfOlderSetups) {
    // The first pass finds the ECUs at their old identifiers, the second at 0x7EA and 0x7EB, where
    // only parameter names and the order of the ECUs can help. Each pass ends by undoing
    // everything, so both start from the same setup.
    for (const uint32_t unit : {0x7E8, 0x7EA}) {
        loadScanLog(write("log", scanLogOf(car)), 0);
        run();
        signal("EngineSpeed").setName("Revs");
        signal("EngineSpeed_E2").setName("Other Revs");
        edit([&] {
            for (const CanSetupSignal& each : port().signals())
                if (const auto source = each.sourceItem(); source->hasValue(VID_IDENTIFIER))
                    source->setString(VID_IDENTIFIER, source->getString(VID_IDENTIFIER).AfterLast('.'));
        });
        const std::string before = received();
        loadScanLog(write("log", scanLogOf({{500,
                                             {scannedEcu(CanId(unit), {0x05, 0x0C, 0x20, 0x21, 0xFE}),
                                              scannedEcu(CanId(unit + 1), {0x0C, 0x0D})}}})),
                    0);
        for (int round = 0; round < 2; ++round) {
            run();
            EXPECT_EQ(received(), before) << unit;
            EXPECT_EQ(signal("Other Revs").canId(), CanId(unit + 1));
        }
        while (history.canUndo()) history.undo();
    }
}

/// The user has given a channel the name of a parameter that only later files have.
TEST_F(ObdiiImports, LeaveAChannelItsParameterWhenItsFormerOneIsBack) {
    // Hides the fixture's import() and goes through the OBDII importer instead. The ECU address
    // 2024 is 0x7E8, so run() needs no typed identifier.
    const auto import = [this](const std::string& text) {
        model.loadDatabase(
            readCanDatabaseFile(write("car.obdbc", text + "BA_DEF_ BU_ \"ECU_ADDRESS\" INT 0 0;\n"
                                                          "BA_ \"ECU_ADDRESS\" BU_ Engine 2024;\n")));
        run();
    };
    const std::string speed = "BO_ 12 Speed: 8 Engine\n SG_ Speed : 24|8@1+ (1,0) [0|0] \"\" X\n",
                      revs = "BO_ 13 Revs: 8 Engine\n SG_ Revs : 24|8@1+ (1,0) [0|0] \"\" X\n";
    import(speed);
    signal("Speed").setName("Revs");
    // With only PID 13 in the file, the channel called "Revs" changes from PID 12 to 13. When PID
    // 12 returns, it must become a new channel "Speed" instead of taking "Revs" back.
    for (const std::string& text : {revs, speed + revs}) {
        import(text);
        EXPECT_EQ(signal("Revs").obdii().pid(), 13);
    }
    EXPECT_EQ(received(), "Revs,Speed");
}

TEST_F(ObdiiImports, AskForTheIdentifiersThatADatabaseLacks) {
    model.loadDatabase(readCanDatabaseFile(write("car.obdbc", obdiiDbc)));
    EXPECT_EQ(tree(), "OBDII;ECU ;Other;Engine;Pace;Revs;");
    // Without an answer the import stops before it changes anything. Only the unit "ECU " is asked
    // about, once per run, hence two entries in askedUnits after both runs.
    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_FALSE(run()); }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { run(CanId(0x7E8)); }));
    EXPECT_EQ(askedUnits, "ECU ;ECU ;");
    EXPECT_EQ(received(), "Other,Pace_E2,Revs");
    EXPECT_EQ(signal("Other").canId(), CanId(0x7E8));
    const CanSetupSignal revs = signal("Revs");
    EXPECT_EQ(std::tuple(revs.canId(), revs.obdii().mode(), revs.obdii().pid(), revs.obdii().size()),
              std::tuple(CanId::extended(0x18DAF110), 0x22, 0xF40C, 2));
    EXPECT_TRUE(setup->findChannelItem("MultiFrameMultiplexF40C")->getBool(VID_HIDDEN, false));
    EXPECT_EQ(port().bitRate(), 250000u);

    // The same definitions from a protected file must give channels that hide their layout.
    writeProtectedCanFile(pathOf("car.klxobd"), obdiiDbc);
    model.loadDatabase(readCanDatabaseFile(pathOf("car.klxobd")));
    run(CanId(0x7E8));
    EXPECT_TRUE(asked.empty());
    EXPECT_TRUE(signal("Revs").hidesLayout());
}

TEST_F(ObdiiImports, GiveTheFirstByteOfWhatIsNotDefined) {
    auto definitions = std::make_unique<ImportDbcModel>();
    // None of these messages has a signal. 65548 is 0x1000C and, being mode 0x22, isn't PID 0x0C
    // either, so the scanned PIDs are left without a usable definition.
    definitions->loadText("BO_ 65548 Long_OBDXX_M22: 8 A\nBO_ 1024 Hidden: 8 A\nBO_ 13 Behind: 8 A\n", "odd");
    model.showScan(car, std::move(definitions), 0);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { run(); }));
    // Equal counts show that no source was left behind without a signal.
    EXPECT_EQ(getCanPortItem(*setup, 0)->itemCount(TID_SOURCE), port().signals().size());
    // The fallback reads 8 bits at offset 24, the first data byte after length, mode and PID.
    const CanSetupSignal raw = signal("PID 0C_E2_raw");
    EXPECT_EQ(std::tuple(raw.canId(), raw.place().bitOffset(), raw.place().bitLength(), raw.obdii().pid()),
              std::tuple(CanId(0x7E9), 24, 8, 12));
    EXPECT_EQ(raw.sourceItem()->getInteger(VID_CANMASK), 8u);
}

TEST_F(ObdiiImports, BringDefinitionsThatAllCanBeReceived) {
    ObdiiEcu all{CanId(0x7E8)};
    // Sets all mask bits, so the ECU claims to support every PID and the built-in definitions are
    // imported as a whole.
    all.pidMask.fill(0xFF);
    loadScanLog(write("log", scanLogOf({{500, {all}}})));
    run();
    EXPECT_TRUE(asked.empty());
    EXPECT_GT(port().signals().size(), 120u);
    for (const CanSetupSignal& each : port().signals()) {
        if (each.isPredefined()) continue;
        EXPECT_TRUE(each.place().bitField().fitsIn(7) && each.place().dbcStartBit() >= 24)
            << each.name().toUtf8();
        EXPECT_FALSE(each.name().Contains(String("("))) << each.name().toUtf8();
        EXPECT_TRUE(each.scaling().units().isEmpty() ||
                    setup->getUnitSystem()->effective().lookupUnit(each.scaling().units()))
            << each.name().toUtf8();
    }
    write("pids.dbc", *quor::loadResource("obdii/OBDII_PIDs.obdiidefs"));
    // Has a separate DBC reader decode sample answers, padded to 8 bytes. The third byte picks the
    // frame, and unpacking into `read,` fails unless that frame holds exactly one signal. For PID
    // 05, 0x7B is 123, and less 40 that gives 83.
    EXPECT_TRUE(runsInPython(R"(
frames = {frame.arbitration_id.id: frame for frame in load("pids.dbc", "utf8").frames}
for answer, value in {"04410C1AF8": 1726, "0341057B": 83, "03410D32": 50, "034111FF": 100, "044142317A": 12.666}.items():
    data = bytes.fromhex(answer.ljust(16, "0"))
    read, = frames[data[2]].decode(data).values()
    assert math.isclose(read.phys_value, value), answer
)"));
}

} // namespace
