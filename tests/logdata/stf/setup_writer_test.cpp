/*
 * Checks that the setup of a log survives being read into a File, changed and written back to its
 * store. Typically a test builds a log with StoredLog, saves it to a temporary folder, opens it,
 * changes fields of the File, and calls writeSetup() or saveAs(). It then looks at the items in
 * the File's own session, or opens the saved file and compares. Changed fields reach the items
 * only through the writing functions, so log() is of use after one of those. describe() turns a
 * File into a text, so that two can be compared at once.
 */
#include "logdata/stf/setup_writer.h"

#include <fstream>
#include <sstream>

#include <gmock/gmock.h>

#include "framework/base/exception.h"
#include "framework/services/files.h"
#include "framework/services/work_progress.h"
#include "logdata/files/range_export.h"
#include "logdata/stf/file.h"
#include "logdata/stf/stored_log.h"
#include "support/damaged_input.h"
#include "support/temporary_folder.h"

using namespace qtr;
using testing::ElementsAre;
using testing::HasSubstr;
using Velmora5::FileReading;

namespace {

void write(std::ostream& out, const stf::LoggerCondition& condition) {
    out << " [" << (condition.channel ? condition.channel->name.toUtf8() : "-") << ' '
        << int(condition.comparator) << ' ' << condition.threshold << ']';
}

/// Returns a text with most of what a user sees in a log.
std::string describe(const stf::File& file) {
    std::ostringstream out;
    out << file.loggerType << ' ' << file.runTimeMs << '\n';
    for (const auto& source : file.sources) {
        const LogChannelInfo& info = *source->info;
        // The samples go into the text as a hash, so that logs with other samples differ without
        // all their bytes being printed.
        std::string samples(source->bytes.size(), '\0');
        source->bytes.read(nullptr, 0, samples);
        out << info.name.toUtf8() << ' ' << info.input.type << ' ' << info.input.canId << ' '
            << int(info.input.canBus) << info.input.isCan << info.input.isCcp << info.input.isXcp
            << info.input.hasFirstMark << ' ' << info.ownRate.text().toUtf8() << ' ' << info.layout.rawType
            << ' ' << info.isBigEndian << ' ' << source->startTime << ' ' << std::hash<std::string>()(samples)
            << '\n';
    }
    for (const auto& output : file.outputs) {
        const LogChannelInfo& info = *output->info;
        // The sensor and the upstream are given by name, since two Files hold different objects
        // and their pointers would differ.
        out << info.name.toUtf8() << ' ' << info.guid.toStdString() << ' '
            << info.sourceUnits.toText().toUtf8() << ' ' << info.format.toUtf8() << ' '
            << int(info.layout.bitstart) << ' ' << int(info.layout.bitlength) << ' ' << info.script.toUtf8()
            << ' ' << (info.sensor() ? info.sensor()->name.toUtf8() : "-") << ' '
            << (output->upstream() ? output->upstream()->info->name.toUtf8() : "-") << '\n';
    }
    for (const auto& channel : file.maths.channels)
        out << channel->name.toUtf8() << " = " << channel->script.toUtf8() << '\n';
    const stf::LoggerOptions& options = file.options;
    out << options.optionFlag << options.areOptionsOn << ' ' << int(options.settingA) << ' '
        << int(options.settingB) << ' ' << int(options.settingC) << ' ' << int(options.settingD) << ' '
        << options.canOutputId << ' ' << options.beaconMask << ' ' << options.buses[0].identifier << ' '
        << int(options.buses[1].timing0);
    write(out, options.zeroTrigger);
    const auto writeRule = [&](const stf::LightRule& rule) {
        out << '\n' << rule.isInUse << ' ' << rule.logic;
        write(out, rule.first);
        write(out, rule.second);
    };
    for (const stf::LightRule& rule : options.twoLightRules) writeRule(rule);
    for (const stf::LightRule& rule : options.lightRules) writeRule(rule);
    out << "\nlaps by " << int(file.lapStartCode());
    for (const LogMarker& marker : file.markers())
        out << ' ' << marker.time << ' ' << int(marker.beacon) << marker.isEnabled;
    return out.str();
}

void addCondition(SetupItemAdaptor item, const SetupItemAdaptor& output, double threshold) {
    item.insertValueT<uint8_t>(VID_COMPARATOR, 2);
    item.insertValueT<double>(VID_DOUBLE, threshold);
    item.createReference(1, VID_NAME, output);
}

/// Adds channels and settings of every kind.
void fill(StoredLog& stored) {
    // The counts fit the rates: 1000 samples at 10'000 µs, 100 at 100'000 and 30 at 333'333 each
    // last about 10 s, the run time that NotesAreSavedWithoutTheRest expects. Map's 100 samples at
    // 20'000 end after 2 s.
    const auto speed = stored.record<uint16_t>("Speed", 10'000, countTo<uint16_t>(1000));
    const auto gear = stored.record<int8_t>("Gear", StoredLog::variable, {1, 2, 3, 4});
    stored.stamp({gear}, {0, 2500, 3000, 9999});
    SetupItemAdaptor can = stored.record<float>("Oil", 100'000, countTo<float>(100));
    can.insertValueT<uint16_t>(VID_CANCODE, 0x1A40);
    can.insertValueT<uint16_t>(VID_INPUT_TYPE, 0);
    SetupItemAdaptor analogue = stored.record<uint32_t>("Lambda", 333'333, countTo<uint32_t>(30));
    analogue.insertValueT<uint16_t>(VID_INPUT_TYPE, 4);
    SetupItemAdaptor request = stored.record<uint8_t>("Map", 20'000, countTo<uint8_t>(100));
    SetupItemAdaptor ccp = request.appendItem(TID_CCP_TX);
    // Extended identifiers have 29 bits and are stored in the upper bits of the 32, hence the
    // shift by 3.
    ccp.insertValueT<uint32_t>(VID_EXT_CAN_CODE, 0x12345678u << 3);
    ccp.insertValueT<uint32_t>(VID_ADDRESS_32, 0xFFEE0000);

    SetupItemAdaptor scalar = stored.append(TID_SCALAR, "km/h of pulses");
    scalar.setString(VID_UNITS, "km/h");
    SetupItemAdaptor flag = stored.show("Pit flag", speed);
    flag.setString(VID_FORMAT, "%.1f");
    flag.insertValueT<uint8_t>(VID_CAN_DBC_LENGTH, 3);
    flag.insertValueT<uint8_t>(VID_CAN_DBC_START_BIT, 4);
    flag.createReference(65, VID_NAME, scalar);
    SetupItemAdaptor maths = stored.append(TID_MATHS, "Twice");
    maths.setString(VID_LONG_VARSTR, "'Speed' * 2");

    addCondition(stored.log.appendItem(TID_ZERO_TRIGGER), flag, 2.5);
    SetupItemAdaptor light = stored.log.appendItem(TID_LIGHTS);
    addCondition(light.appendItem(TID_GROUP), flag, 100);
    addCondition(light.appendItem(TID_GROUP), stored.log.getItem(TID_OUTPUT, 0), 7);
    light.getItem(TID_GROUP, 0).insertValueT<uint8_t>(VID_LOGIC, 2);
    for (const uint8_t code : {2, 40, 50}) {
        SetupItemAdaptor mark = stored.log.appendItem(TID_LAPMARK);
        mark.insertValueT<uint8_t>(VID_LMCODE, code);
        mark.insertValueT<uint32_t>(VID_RUNTIME, code * 100u);
    }
}

class SetupWriterTest : public testing::Test {
  protected:
    quor::String path(const char* name) const { return (folder.path / name).string(); }
    quor::String save(const StoredLog& stored, const char* name = "logger.stf") const {
        EXPECT_EQ(stored.session.saveFile(path(name)), 0u);
        return path(name);
    }
    void open(const quor::String& name) { file.open(name, FileReading::AsNeeded); }
    SetupItemAdaptor log() { return file.logItem(); }

    // Must stay above file: members are destroyed in reverse order, so the File, which reads from
    // the folder as needed, goes before the folder does.
    const TemporaryFolder folder;
    stf::File file;
};

} // namespace

TEST_F(SetupWriterTest, LogsOfAllLoggersOpenAgainAsTheyWere) {
    for (uint16_t type = 1; type < 33; ++type) {
        if (type == EQUIP_EXTERNAL) continue;
        StoredLog stored(type);
        fill(stored);
        open(save(stored));
        const std::string before = describe(file);
        // Without this, a log that couldn't be read would pass, as two empty descriptions are
        // equal.
        ASSERT_THAT(before, HasSubstr("Oil")) << type;
        stf::saveAs(file, path("again.stf"));

        stf::File again;
        again.open(path("again.stf"), FileReading::Whole);
        EXPECT_EQ(describe(again), before) << type;
        // The type of a logger is also the identifier of its log item, so this hashes the whole
        // log. Writing a setup that nobody has changed must leave the items as they were, or the
        // hash would differ.
        const uint64_t hash = VM5_getTreeHashForTid(again.session().root(), type);
        stf::writeSetup(again);
        EXPECT_EQ(VM5_getTreeHashForTid(again.session().root(), type), hash) << type << " is written anew";
    }
}

TEST_F(SetupWriterTest, WhatNewerProgramsHaveAddedStays) {
    StoredLog stored;
    fill(stored);
    // The value is put on the first item of six kinds and must still be 45 after writing, which
    // means that the writer has to update items in place rather than make them anew from the
    // fields of the File.
    for (const uint16_t tid : {TID_SOURCE, TID_XQ99RECTAB, TID_OUTPUT, TID_SCALAR, TID_MATHS, TID_LIGHTS})
        stored.log.getItem(tid, 0).insertValueT<int64_t>(VID_MULTIPLIER_64, 45);
    open(save(stored));
    stf::writeSetup(file);
    for (const uint16_t tid : {TID_SOURCE, TID_XQ99RECTAB, TID_OUTPUT, TID_SCALAR, TID_MATHS, TID_LIGHTS})
        EXPECT_EQ(log().getItem(tid, 0).getValueOr<int64_t>(VID_MULTIPLIER_64, 0), 45) << tid;
}

TEST_F(SetupWriterTest, IdentifiersAndFlagsStayAsTheirLoggerHasThem) {
    StoredLog stored(EQUIP_XQ99L2);
    SetupItemAdaptor source = stored.record<uint16_t>("Oil", 10'000, {1});
    source.insertValueT<uint16_t>(VID_CANCODE, 0); // the extended identifier is used
    source.insertValueT<uint32_t>(VID_EXT_CAN_CODE, 0x12345678u << 3);
    stored.log.insertValueT<uint32_t>(VID_LOGGER_OPTION_BITS, 0x1'0043);
    stored.log.insertValueT<uint8_t>(VID_ABS_RATE, 0x55);
    open(save(stored));
    // Bit 29, just above the identifier's 29 bits, marks it as extended in the File. Writing has
    // to take the mark off again and shift the rest back by 3.
    EXPECT_EQ(file.sources[0]->info->input.canId, 0x12345678 | 1 << 29);
    // Clearing the options takes away bits 0 and 1 only: 0x1'0043 becomes 0x1'0040, and the other
    // bits stay.
    file.options.optionFlags = {};
    stf::writeSetup(file);
    EXPECT_EQ(log().getItem(TID_SOURCE, 0).getInteger(VID_EXT_CAN_CODE), 0x12345678u << 3);
    EXPECT_EQ(log().getInteger(VID_LOGGER_OPTION_BITS), 0x1'0040u);
    EXPECT_EQ(log().getInteger(VID_ABS_RATE), 0x55u);
}

TEST_F(SetupWriterTest, WhatCantBeReadStays) {
    StoredLog stored;
    fill(stored);
    SetupItemAdaptor flag = stored.log.findChild(TID_OUTPUT, "Pit flag"),
                     oil = stored.log.findChild(TID_OUTPUT, "Oil");
    flag.insertValueT<int32_t>(VID_RATE_MICROSEC, -77); // invalid
    SetupItemAdaptor unknown = stored.append(TID_GROUP, "Sensor of a newer program");
    // The link leads to a group, not to a scalar or a maths item as elsewhere. The File can't read
    // it as a sensor, and the writer mustn't take that for a sensor that was removed.
    oil.createReference(65, VID_NAME, unknown);
    open(save(stored));
    EXPECT_FALSE(file.findOutput("Pit flag")->info->message.empty());
    stf::writeSetup(file);
    flag = log().findChild(TID_OUTPUT, "Pit flag");
    EXPECT_EQ(flag.getValueOr<int32_t>(VID_RATE_MICROSEC, 0), -77);
    EXPECT_EQ(flag.getReference(65).getString(VID_NAME), "km/h of pulses");
    EXPECT_EQ(log().findChild(TID_OUTPUT, "Oil").getReference(65).getString(VID_NAME),
              "Sensor of a newer program");
}

TEST_F(SetupWriterTest, DamagedLogsAreSavedAndCut) {
    StoredLog stored(EQUIP_XQ99);
    fill(stored);
    const std::vector<char> bytes = stored.session.toBytes();
    EXPECT_TRUE(survivesDamage(
        {bytes.data(), bytes.size()},
        [&](const std::string& damaged) {
            // The temporary stream is closed at the end of this statement, so that open() finds
            // all of the damaged bytes.
            std::ofstream(folder.path / "damaged.stf") << damaged;
            open(path("damaged.stf"));
            stf::saveAs(file, path("saved.stf"));
            quor::WorkProgress progress;
            // The range ends at 5 s, halfway through the log. The channels are an output with a
            // bit field, one with stamped samples and a maths channel, so that the cut meets each
            // of these kinds.
            stf::exportRange(file,
                             {.path = path("cut.stf"),
                              .channels = {"Pit flag", "Gear", "Twice"},
                              .range = {1, 5'000'000'000}},
                             progress);
        },
        300));
}

TEST_F(SetupWriterTest, EditsAreFoundAgain) {
    StoredLog stored;
    fill(stored);
    open(save(stored));
    stf::Source& speed = *file.sources[0];
    speed.info->name = "Wheel speed";
    speed.info->ownRate = LogRate::fromMilliseconds(10);
    // One link is removed and another made to the same sensor. Comparing pointers below shows that
    // Oil leads to the File's own sensor, not to a copy.
    file.findOutput("Pit flag")->info->setSensor(nullptr);
    file.findOutput("Oil")->info->setSensor(file.sensors[0]);
    file.sensors[0]->comment = "Left wheel";
    file.maths.channels[0]->script = "'Speed' * 3";
    const auto added = std::make_shared<LogChannelInfo>();
    added->name = "Half";
    added->script = "'Speed' / 2";
    file.addMathChannel(added);
    stf::saveAs(file, path("edited.stf"));

    open(path("edited.stf"));
    EXPECT_EQ(file.sources[0]->info->name, "Wheel speed");
    EXPECT_EQ(file.findOutput("Speed")->upstream(), file.sources[0]);
    EXPECT_EQ(file.findOutput("Pit flag")->info->sensor(), nullptr);
    EXPECT_EQ(file.findOutput("Oil")->info->sensor(), file.sensors[0]);
    EXPECT_EQ(file.sensors[0]->comment, "Left wheel");
    EXPECT_EQ(file.maths.channels[0]->script, "'Speed' * 3");
    EXPECT_EQ(file.maths.channels[1]->script, "'Speed' / 2");
}

TEST_F(SetupWriterTest, RenamedChannelsKeepSamplesAndLinks) {
    StoredLog stored;
    // These outputs come before Speed, so their links lead to an item further on in the log.
    SetupItemAdaptor slip = stored.append(TID_OUTPUT, "Slip"), twice = stored.append(TID_OUTPUT, "Twice"),
                     formula = stored.append(TID_MATHS, "Formula");
    stored.record<uint16_t>("Speed", 10'000, {1, 2, 3});
    const SetupItemAdaptor speed = stored.log.findChild(TID_OUTPUT, "Speed");
    // $0 stands for the channel behind the output's reference 1, so the script that is read has
    // that channel's name, in quotes, in its place.
    formula.setUtf8(VID_MATH_FUNCTION, "$0 * 2");
    for (SetupItemAdaptor* const output : {&slip, &twice}) output->createReference(1, VID_NAME, speed);
    twice.createReference(65, VID_NAME, formula);
    open(save(stored));
    // Source and output get different names, so that a link to the wrong one of them would show.
    file.sources[0]->info->name = "Wheel";
    file.findOutput("Speed")->info->name = "Wheel speed";
    file.sensors[0]->name = "Double";
    stf::saveAs(file, path("renamed.stf"));

    open(path("renamed.stf"));
    EXPECT_EQ(file.sources[0]->sampleCount(), 3u);
    EXPECT_EQ(file.findOutput("Slip")->source(), file.sources[0].get());
    EXPECT_EQ(file.findOutput("Twice")->info->script, "'Wheel speed' * 2");
}

TEST_F(SetupWriterTest, LoggersLearnWhatALightRuleCompares) {
    // The gain of the channel's sensor determines which byte of a sample is compared.
    const std::tuple<int, int, int, int, int> rules[] = {
        // logic, both comparators, the sensor's gain, the expected code
        {0, 1, 1, 0, 0},
        {2, 2, 1, 0, 5},
        {2, 2, 1, 9, 69},
        {0, 1, 2, 1, 34},
        {1, 2, 2, 9, 67}};
    // The expected codes add up from parts: 1 if the first comparator is 2, 2 if the second is, 4
    // for logic 2, and 32 or 64 for a gain of 1 or 9. The third rule thus gives 1 + 4 + 64 = 69.
    for (const auto& [logic, first, second, gain, code] : rules) {
        StoredLog stored(EQUIP_XQ3);
        fill(stored);
        open(save(stored));
        const auto plain = file.findOutput("Oil")->info, wheel = file.findOutput("Speed")->info;
        wheel->ensureSensor().gain = int8_t(gain);
        wheel->sensor()->bitmask = 0xF0;
        file.options.twoLightRules[0] = {
            .isInUse = true,
            .first = {.channel = plain, .comparator = uint8_t(first), .threshold = 1},
            .logic = logic,
            .second = {.channel = wheel, .comparator = uint8_t(second), .threshold = 2}};
        stf::writeSetup(file);
        EXPECT_EQ(log().getItem(TID_LIGHTS, 0).getInteger(VID_LOGIC), uint64_t(code));
        EXPECT_EQ(log().getItem(TID_LIGHTS, 0).getItem(TID_GROUP, 1).getInteger(VID_BITMASK_64), 0xF0u);
    }
}

TEST_F(SetupWriterTest, LightRulesComeAndGo) {
    StoredLog stored;
    for (int rule = 0; rule < 3; ++rule) stored.log.appendItem(TID_LIGHTS);
    open(save(stored));
    auto& [first, second] = file.options.twoLightRules;
    // The log starts with three items. With both rules on, the surplus one goes; with only the
    // second on, none is left, as rules are stored up to the first that is off.
    for (const auto& [isFirstOn, isSecondOn, count] :
         {std::tuple(true, true, 2), {true, false, 1}, {false, true, 0}}) {
        first.isInUse = isFirstOn;
        second.isInUse = isSecondOn;
        stf::writeSetup(file);
        EXPECT_EQ(log().itemCount(TID_LIGHTS), count);
    }
}

TEST_F(SetupWriterTest, ConditionsNameTheirChannelAsTheLoggerKnowsIt) {
    const auto codes = [&](uint16_t type) {
        StoredLog stored(type);
        for (const uint16_t input : {0, 1, 0, 2, 1, 0}) {
            SetupItemAdaptor source = stored.record<uint16_t>(
                "In " + std::to_string(stored.log.itemCount(TID_SOURCE)), 10'000, {1, 2});
            source.insertValueT<uint16_t>(VID_INPUT_TYPE, input);
            // All inputs of type 0 have the same code, so only their order can tell them apart.
            if (input == 0) source.insertValueT<uint16_t>(VID_CANCODE, 32);
        }
        open(save(stored));
        std::vector<int> found;
        for (const auto& output : file.outputs) {
            file.options.zeroTrigger = {.channel = output->info, .comparator = 1, .threshold = 3};
            stf::writeSetup(file);
            found.push_back(int(log().getItem(TID_ZERO_TRIGGER, 0).getInteger(VID_CHAN_INDEX)));
        }
        file.options.zeroTrigger.channel = file.beaconChannel;
        stf::writeSetup(file);
        found.push_back(int(log().getItem(TID_ZERO_TRIGGER, 0).getInteger(VID_CHAN_INDEX)));
        return found;
    };
    // Inputs of type 0 count from 1 on both loggers. XQ2 numbers type 1 from 217 and gives the
    // input of type 2 a 4, while XQ1 counts all the others together from 0x80. The fourth input,
    // of type 2, is thus 4 on one and 0x81 on the other. The last code, 255, is that of the beacon
    // channel.
    EXPECT_THAT(codes(EQUIP_XQ2), ElementsAre(1, 217, 2, 4, 218, 3, 255));
    EXPECT_THAT(codes(EQUIP_XQ1), ElementsAre(1, 0x80, 2, 0x81, 0x82, 3, 255));
}

TEST_F(SetupWriterTest, ZeroTriggersWithoutAThresholdArentMade) {
    StoredLog stored;
    stored.record<uint16_t>("Speed", 10'000, {1});
    open(save(stored));
    // A threshold that isn't a number keeps the trigger from being stored, even with a channel and
    // a comparator set.
    file.options.zeroTrigger = {.channel = file.outputs[0]->info, .comparator = 1, .threshold = std::nan("")};
    stf::writeSetup(file);
    EXPECT_EQ(log().itemCount(TID_ZERO_TRIGGER), 0);
    file.options.zeroTrigger.threshold = 5;
    stf::writeSetup(file);
    EXPECT_EQ(log().getItem(TID_ZERO_TRIGGER, 0).getString(VID_NAME), "Speed");
    file.options.zeroTrigger.channel = nullptr;
    stf::writeSetup(file);
    EXPECT_FALSE(log().getItem(TID_ZERO_TRIGGER, 0).hasValue(VID_NAME));
}

TEST_F(SetupWriterTest, SettingsInCanCodesStayHoweverOftenTheyAreSaved) {
    StoredLog stored(EQUIP_XQ99);
    SetupItemAdaptor beacon = stored.record<uint16_t>("Beacon", 10'000, {1});
    beacon.insertValueT<uint16_t>(VID_INPUT_TYPE, 4);
    beacon.insertValueT<uint16_t>(VID_CANCODE, 0xABCD);
    open(save(stored));
    // The upper five bits of the code hold setting A: 0xABCD >> 11 is 21.
    EXPECT_EQ(file.options.settingA, 0xABCD >> 11);
    // Each round reads what the last one wrote, so a setting that was shifted or added twice would
    // show by the end.
    for (int run = 0; run < 3; ++run) {
        stf::saveAs(file, path("again.stf"));
        open(path("again.stf"));
    }
    EXPECT_EQ(log().getItem(TID_SOURCE, 0).getInteger(VID_CANCODE), 0xABCDu);
    file.options.settingA = 1;
    file.options.settingC = 2;
    stf::writeSetup(file);
    // Setting A gives 1 << 11 = 0x800 and setting C gives 2 << 4 = 0x20, while the lowest four
    // bits, 0xD, stay: together 0x82D.
    EXPECT_EQ(log().getItem(TID_SOURCE, 0).getInteger(VID_CANCODE), 0x082Du);
}

TEST_F(SetupWriterTest, WithoutSamplesInputsAreRecordedAsOftenAsTheirFastestOutput) {
    StoredLog stored;
    SetupItemAdaptor source = stored.append(TID_SOURCE, "Speed");
    stored.show("Speed", source).insertValueT<uint8_t>(VID_ABS_RATE, 9);
    stored.show("Slip", source).insertValueT<uint8_t>(VID_ABS_RATE, 3);
    // The log is copied from store to store without a file, and so readSetup() has to be called by
    // hand, after the copy.
    file.reset();
    ASSERT_EQ(VM5_copyContents(stored.session.root(), file.session().root()), 0u);
    file.readSetup();
    stf::writeSetup(file);
    // The shorter of the two outputs' periods goes into both the source and its record.
    EXPECT_EQ(log().getItem(TID_SOURCE, 0).getInteger(VID_RATE_MICROSEC), 10'000u);
    EXPECT_EQ(log().getItem(TID_XQ99RECTAB, 0).getInteger(VID_RATE_MICROSEC), 10'000u);
}

TEST_F(SetupWriterTest, NotesAreSavedWithoutTheRest) {
    StoredLog stored;
    fill(stored);
    open(save(stored));
    EXPECT_EQ(file.notes.value("notes/main/log/run_time"), "00:10.000");
    EXPECT_EQ(file.notes.value("notes/main/logger/type"), "XQ1");
    file.freeNotes = "Rain";
    file.notes.setValue("notes/main/details/driver", "Ann");
    file.findOutput("Oil")->info->name = "Oil pressure";
    stf::saveNotes(file, path("noted.stf"));

    open(path("noted.stf"));
    EXPECT_EQ(file.freeNotes, "Rain");
    EXPECT_EQ(file.notes.value("notes/main/details/driver"), "Ann");
    EXPECT_TRUE(file.findOutput("Oil"));
    // The store would cut longer notes, and then they couldn't be read at all.
    file.freeNotes = std::string(65'534, 'x');
    EXPECT_THROW(stf::saveNotes(file, path("noted.stf")), quor::Exception);
    // The short notes are put back, so that the long field alone can be the reason for the next
    // exception.
    file.freeNotes = "Rain";
    file.notes.setValue("notes/main/details/other", std::string(70'000, 'x'));
    EXPECT_THROW(stf::saveNotes(file, path("noted.stf")), quor::Exception);
    file.close();
    EXPECT_THROW(stf::saveNotes(file, path("noted.stf")), quor::Exception);
    // Three failed attempts have left the file as it was first saved.
    open(path("noted.stf"));
    EXPECT_EQ(file.notes.value("notes/main/details/driver"), "Ann");
}

TEST_F(SetupWriterTest, EncipheredLogsStayEnciphered) {
    StoredLog stored;
    fill(stored);
    open(save(stored));
    // Looks for the name of an output among the raw bytes. A file that can't be opened gives
    // false, too, so the plain log is checked first and the enciphered ones are opened as well.
    const auto isReadable = [&](const char* name) {
        std::ifstream in(folder.path / name);
        return std::string(std::istreambuf_iterator(in), {}).find("Pit flag") != std::string::npos;
    };
    stf::saveAs(file, path("plain.stf"));
    EXPECT_TRUE(isReadable("plain.stf"));
    file.setEnciphered(true);
    stf::saveAs(file, path("secret.stf"));
    // The setting isn't made again after opening: the File must take it from the log, or
    // secret2.stf would be readable.
    open(path("secret.stf"));
    stf::saveAs(file, path("secret2.stf"));
    EXPECT_FALSE(isReadable("secret.stf") || isReadable("secret2.stf"));
    stf::File copy;
    copy.open(path("secret2.stf"), FileReading::Whole);
    EXPECT_EQ(describe(copy), describe(file));
    stf::File setup;
    stf::extractSetup(copy, setup);
    EXPECT_TRUE(setup.isEnciphered());
}

TEST_F(SetupWriterTest, LogsThatCantBeSavedStay) {
    StoredLog stored;
    fill(stored);
    open(save(stored));
    // The folder doesn't exist. After the failure the File must still belong to logger.stf.
    EXPECT_THROW(stf::saveAs(file, path("nowhere/log.stf")), quor::Exception);
    EXPECT_EQ(file.path(), path("logger.stf"));
    stf::saveAs(file, path("logger.stf")); // replaces the file that it reads
    // Saving again shows that the File can still read its samples after its own file was replaced.
    stf::saveAs(file, path("logger.stf"));
    const std::string before = describe(file);
    open(path("logger.stf"));
    EXPECT_EQ(describe(file), before);
}

TEST_F(SetupWriterTest, ExtractedSetupsHaveNoSamples) {
    StoredLog stored;
    fill(stored);
    // The region lies beside the log, below the root. Its 100 bytes aren't samples, so they have
    // to be in the extracted setup.
    Velmora5::appendItem(stored.session.root(), TID_REGION);
    VM5_allocData(Velmora5::getItemAt(stored.session.root(), TID_REGION, 0), 100);
    open(save(stored));
    stf::File setup;
    stf::extractSetup(file, setup);
    EXPECT_EQ(setup.sources.size(), file.sources.size());
    EXPECT_EQ(setup.totalSamples(), 0u);
    EXPECT_EQ(setup.runTimeMs, 0u);
    EXPECT_EQ(SetupItemAdaptor(setup.logItem()).itemCount(TID_DATA), 0);
    EXPECT_EQ(SetupItemAdaptor(setup.session().root()).getItem(TID_REGION, 0).getInteger(VID_DATA_SIZE),
              100u);
    EXPECT_EQ(setup.notes.value("notes/main/log/total_samples"), "0");
    EXPECT_NE(file.totalSamples(), 0u);
}
