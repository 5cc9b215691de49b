#include "logdata/stf/file.h"

#include <fstream>

#include <gmock/gmock.h>

#include "framework/base/exception.h"
#include "logdata/stf/item_fields.h"
#include "logdata/stf/log_keys.h"
#include "logdata/stf/log_store.h"
#include "support/damaged_input.h"
#include "support/thrown_message.h"

using namespace qtr;
using testing::ElementsAre;
using testing::HasSubstr;
using Velmora5::FileReading;

namespace {

using Item = SetupItemAdaptor;

const LogChannelInfo& only(const stf::File& file) {
    EXPECT_EQ(file.sources.size(), 1);
    return *file.sources.at(0)->info;
}

std::vector<uint8_t> bytesOf(const stf::Source& source) {
    std::vector<char> bytes(source.bytes.size());
    source.bytes.read(nullptr, 0, bytes);
    return {bytes.begin(), bytes.end()};
}

std::vector<uint8_t> counting(size_t count) {
    std::vector<uint8_t> bytes(count);
    for (size_t index = 0; index < count; ++index) bytes[index] = uint8_t(index);
    return bytes;
}

} // namespace

// ---- Opening

TEST(StfFile, ReadsSamplesFromTheFileOrFromMemory) {
    LogStore store;
    store.addSource("Speed");
    store.addSource("Speed");
    store.addSource("Oil");
    store.addSamples("speed", counting(100)).insertValueT<int64_t>(VID_RATE_OFFSET_64, 250);
    store.addSamples("SPEED", {1, 2, 3, 4, 5});
    store.addSamples("Speed", {9, 9});
    store.addSamples("Oil", counting(1000));
    for (const FileReading reading : {FileReading::AsNeeded, FileReading::Whole}) {
        stf::File file;
        store.openIn(file, reading);
        EXPECT_TRUE(file.hasData);
        ASSERT_EQ(file.sources.size(), 3);
        EXPECT_EQ(bytesOf(*file.sources[0]), counting(100));
        EXPECT_EQ(file.sources[0]->startTime, qtr::LogTime(250'000'000));
        EXPECT_EQ(file.sources[0]->info->sampleCount, 50);
        EXPECT_EQ(bytesOf(*file.sources[1]), (std::vector<uint8_t>{1, 2, 3, 4, 5}));
        EXPECT_EQ(file.sources[1]->sampleCount(), 2);
        EXPECT_EQ(file.sources[2]->sampleCount(), 100) << "10 s have room for 100 samples";
        EXPECT_EQ(file.totalSamples(), 152);

        file.moveToRam();
        EXPECT_TRUE(file.sources[0]->bytes.inMemory());
        EXPECT_EQ(bytesOf(*file.sources[0]), counting(100));
        EXPECT_EQ(file.sources[2]->sampleCount(), 100);
    }
}

TEST(StfFile, RefusesWhatIsNoLog) {
    stf::File file;
    const auto reasonForStore = [&](const LogStore& store) {
        return messageThrownBy([&] { store.openIn(file); });
    };
    EXPECT_THAT(messageThrownBy([&] { file.open("/nowhere/at/all.stf", FileReading::Whole); }),
                HasSubstr("Error"));
    EXPECT_EQ(reasonForStore(LogStore(EQUIP_EXTERNAL)), "Invalid log file format.");
    EXPECT_EQ(reasonForStore(LogStore(EQUIP_QLD_LOGGER)), "Invalid log file format.");
    EXPECT_EQ(reasonForStore(LogStore(EQUIP_XQ2, 0)), "Zero run time");
    EXPECT_EQ(file.loggerType, EQUIP_XQ2);

    LogStore newer;
    Item list = newer.root.appendItem(TID_ACL);
    list.insertValueT<uint16_t>(VID_MIN_API_VERSION, 1);
    EXPECT_THAT(reasonForStore(newer), HasSubstr("more recent version"));
    EXPECT_FALSE(file.session().handle());
    list.insertValueT<uint16_t>(VID_MIN_API_VERSION, 0);
    EXPECT_EQ(reasonForStore(newer), "");
}

TEST(StfFile, OpensEncipheredLogs) {
    // Existing files need these keys.
    const stf::LogKeys keys;
    EXPECT_EQ(keys.passPhrase, "FBFE01BAF4D898F424037000AF25CC57C8702C6A");
    EXPECT_EQ(keys.calibrationKey, "{13EA0FAB-1379-4BE8-9912-50F94617DD45}");

    LogStore store;
    store.addSource("Speed");
    const std::string path = (store.folder.path / "secret.stf").string();
    const VM5_FileOption options[] = {
        {VM5_OPTION_PASSWORD, uint32_t(keys.passPhrase.size()), keys.passPhrase.data()},
        {VM5_OPTION_ENCIPHER, 1, nullptr}};
    const VM5_FileOptions list{2, options};
    ASSERT_EQ(store.session.save({.flags = VM5_FILE_NAME, .source = path.c_str(), .options = &list}), 0);
    stf::File file;
    file.open(path, FileReading::Whole);
    EXPECT_TRUE(file.isEnciphered());
    EXPECT_EQ(only(file).name, "Speed");
    store.openIn(file);
    EXPECT_FALSE(file.isEnciphered());
}

TEST(StfFile, SurvivesDamage) {
    LogStore store;
    Item source = store.addSource("Speed");
    Item times = LogStore::add(store.log, TID_CHANNEL, "Times");
    times.insertValueT<uint8_t>(VID_BYTE_LENGTH, 3);
    times.appendItem(TID_DATA).insertData(std::string(30, '1'));
    source.createReference(RID_TIME_INDEX, VID_NAME, times);
    const Item output = store.addOutput("Speed", source);
    store.addOutput("Twice", output);
    LogStore::add(store.log, TID_MATHS, "Sum").setUtf8(VID_LONG_VARSTR, "'Speed' + 1");
    LogStore::add(store.log, TID_SCALAR, "Gain");
    store.addSamples("Speed", counting(60));
    const std::vector<char> sound = store.session.toBytes();
    const std::string path = (store.folder.path / "damaged.stf").string();
    EXPECT_TRUE(survivesDamage({sound.data(), sound.size()}, [&](const std::string& bytes) {
        std::ofstream(path, std::ios::binary) << bytes;
        stf::File file;
        file.open(path, FileReading::AsNeeded);
        std::vector<LogTime> stamps(20);
        for (const auto& source : file.sources) {
            bytesOf(*source);
            if (source->timeSource) source->timeSource->readTimes(3, stamps);
        }
    }));
}

// ---- Inputs

TEST(StfFile, TellsByLoggerAndValuesWhereAnInputComesFrom) {
    struct Case {
        uint16_t logger;
        uint16_t inputType;
        std::optional<uint16_t> canCode;
        uint32_t type;
        int32_t canId;
        bool isCan;
        uint8_t bus;
    };
    const Case cases[] = {
        {EQUIP_XQ1, 7, {}, 1, -1, false, 0},           {EQUIP_XQ1, 7, 0x1A40, 0, 0xD2, true, 0},
        {EQUIP_XQ2, 2, 0x1A40, 2, 0xD2, true, 1},      {EQUIP_XQ2, 3, 0x1A40, 3, 0xD2, false, 0},
        {EQUIP_TRIXQ3, 3, 0x1A40, 3, 0xD2, false, 0},  {EQUIP_XQ99L1, 1, 0x1A40, 1, 0xD2, true, 0},
        {EQUIP_XQ99L1, 4, 0x1A47, 4, 0x1A47, true, 0}, {EQUIP_XQ97, 4, 0x1A40, 4, 0xD2, true, 0},
        {EQUIP_XQ99, 1, 0x1A47, 1, 0x1A47, false, 0},
    };
    for (const Case& expected : cases) {
        SCOPED_TRACE(testing::Message() << expected.logger << ", type " << expected.inputType);
        LogStore store(expected.logger);
        Item source = store.addSource("Input");
        source.insertValueT<uint16_t>(VID_INPUT_TYPE, expected.inputType);
        if (expected.canCode) source.insertValueT<uint16_t>(VID_CANCODE, *expected.canCode);
        stf::File file;
        store.openIn(file);
        const LoggerInput& input = only(file).input;
        EXPECT_EQ(std::tuple(input.type, input.canId, input.isCan, input.canBus),
                  std::tuple(expected.type, expected.canId, expected.isCan, expected.bus));

        // Writing the item again changes nothing.
        const Item item = file.sources[0]->item(file.session());
        const uint64_t before = VM5_getValueHash(item.storeItem(), VID_CANCODE);
        stf::ItemFields fields = stf::ItemFields::writing(item);
        stf::sourceFields(fields, *file.sources[0]->info, file.loggerType);
        EXPECT_EQ(VM5_getValueHash(item.storeItem(), VID_CANCODE), before);
    }
}

TEST(StfFile, FindsTheInputsOfDisplaysByTheirItems) {
    LogStore store(EQUIP_FZ10);
    Item bus = store.root.appendItem(EQUIP_EXTERNAL);
    const auto add = [](const Item& parent, uint16_t tid, const char* name) {
        Item item = LogStore::add(parent, tid, name);
        item.insertValueT<uint8_t>(VID_ABS_RATE, 4);
        return item;
    };
    add(store.log, TID_UBLOX_GPS_SOURCE, "GPS");
    add(store.log, TID_A2D, "Analogue");
    add(store.log, TID_DUDAZ_CAN_SOURCE, "Second").insertValueT<uint8_t>(VID_CAN_PORT, 1);
    add(bus, TID_SOURCE, "Plain");
    Item received = add(bus, TID_SOURCE, "Received");
    received.insertValueT<uint32_t>(VID_EXT_CAN_OUTPUT, 0x123 << 3);
    Item part = add(received, TID_MULTIPLEX, "Part");
    add(part, TID_MULTIPLEX, "Too deep");
    stf::File file;
    store.openIn(file);
    std::vector<std::string> found;
    for (const auto& source : file.sources)
        found.push_back(source->info->name.toUtf8() + " " + std::to_string(source->info->input.type));
    EXPECT_THAT(found, ElementsAre("Plain 5", "Received 3", "Part 0", "Analogue 1", "Second 7", "GPS 8"));
    EXPECT_EQ(file.sources[1]->info->input.canId, 0x123 | 1 << 29);
    EXPECT_EQ(file.sources[1]->info->rate(), LogRate::fromMilliseconds(20)) << "its item has the rate";
}

TEST(StfFile, KnowsRequestsToAnEcu) {
    LogStore store(EQUIP_XQ2);
    Item source = store.addSource("Map");
    source.insertValueT<uint16_t>(VID_CANCODE, 0x20);
    Item request = source.appendItem(TID_CCP_TX);
    request.insertValueT<uint32_t>(VID_EXT_CAN_CODE, 0x700 << 3);
    request.insertValueT<uint32_t>(VID_ADDRESS_32, 0xABCD);
    request.insertValueT<uint16_t>(VID_IDNUM, 3);
    stf::File file;
    store.openIn(file);
    const LoggerInput& input = only(file).input;
    EXPECT_TRUE(input.isCcp && !input.isCan);
    EXPECT_EQ(input.canId, 1);
    EXPECT_EQ(std::tuple(input.request.canId, input.request.address, input.request.channel),
              std::tuple(0x700 | 1 << 29, 0xABCDu, 3));
}

TEST(StfFile, TellsHowRawSamplesLieInTheFile) {
    using quor::TaggedNumber;
    struct Case {
        const char* what;
        std::function<void(Item& source, Item& record)> describe;
        RawType type;
        uint32_t size;
        bool isBigEndian;
    };
    const Case cases[] = {
        {"nothing", [](Item&, Item&) {}, TaggedNumber::UInt16, 2, true},
        {"gain", [](Item&, Item& record) { record.insertValueT<uint8_t>(VID_GAIN, 1); }, TaggedNumber::UInt8,
         1, true},
        {"type of the record", [](Item&, Item& record) { record.insertValueT<uint8_t>(VID_DATA_TYPE, 5); },
         TaggedNumber::Int32, 4, false},
        {"both types",
         [](Item& source, Item& record) {
             record.insertValueT<uint8_t>(VID_DATA_TYPE, 5);
             source.insertValueT<uint8_t>(VID_DATA_TYPE, 8);
         },
         TaggedNumber::Int16, 2, true},
        {"byte mask", [](Item& source, Item&) { source.insertValueT<uint32_t>(VID_BYTE_MASK, 0x0F); },
         packedRawType(2), 2, false},
        {"float",
         [](Item& source, Item&) {
             source.insertValueT<uint8_t>(VID_BYTE_LENGTH, 4);
             source.insertValueT<uint8_t>(VID_CAN_DBC_DATA_TYPE, 2);
         },
         TaggedNumber::Float, 4, true},
        {"too long",
         [](Item& source, Item&) {
             source.insertValueT<uint8_t>(VID_BYTE_LENGTH, 9);
             source.insertValueT<uint32_t>(VID_BYTE_MASK, 1);
         },
         packedRawType(9), 0, false},
    };
    for (const Case& expected : cases) {
        SCOPED_TRACE(expected.what);
        LogStore store;
        Item source = store.addSource("Input"), record = store.log.getItem(TID_XQ99RECTAB, 0);
        expected.describe(source, record);
        store.addSamples("Input", counting(36));
        stf::File file;
        store.openIn(file);
        const LogChannelInfo& info = only(file);
        EXPECT_EQ(std::tuple(info.layout.rawType, info.layout.rawSize, info.isBigEndian),
                  std::tuple(expected.type, expected.size, expected.isBigEndian));
        EXPECT_EQ(info.sampleCount, expected.size == 0 ? 0 : 36 / expected.size);
    }
}

// ---- Times

TEST(StfFile, SharesTheTimesOfIrregularSamples) {
    LogStore store;
    Item times = LogStore::add(store.log, TID_CHANNEL, "Times");
    times.insertValueT<uint8_t>(VID_BYTE_LENGTH, 3);
    Item base = times.appendItem(TID_TIME_BASE);
    base.insertValueT<int64_t>(VID_DIVISOR_64, 1000);
    base.insertValueT<int64_t>(VID_OFFSET_64, 5);
    const char stamps[] = {10, 0, 0, 20, 0, 0, 0, 1, 0}; // 10, 20 and 256
    times.appendItem(TID_DATA).insertData(stamps);
    for (const char* const name : {"Lap", "Beacon"}) {
        Item source = LogStore::add(store.log, TID_ZERO_SOURCE, name);
        source.createReference(RID_TIME_INDEX, VID_NAME, times);
        store.addSamples(name, counting(20));
    }
    stf::File file;
    store.openIn(file);
    ASSERT_EQ(file.timeSources.size(), 1);
    const stf::TimeSource& shared = *file.timeSources[0];
    EXPECT_EQ(file.sources[0]->timeSource, file.sources[1]->timeSource);
    EXPECT_EQ(file.sources[0]->sampleCount(), 3) << "seven of the ten samples have no time";

    constexpr LogTime ms = 1'000'000;
    std::vector<LogTime> found(5);
    shared.readTimes(0, found);
    EXPECT_THAT(found, ElementsAre(5010 * ms, 5020 * ms, 5256 * ms, 5256 * ms, 5256 * ms));
    EXPECT_EQ(shared.timeAt(99), 5256 * ms);
    const std::pair<LogTime, uint64_t> searches[] = {{0, 0},    {5010, 0}, {5019, 0},
                                                     {5020, 1}, {5255, 1}, {9999, 2}};
    for (const auto& [time, index] : searches) EXPECT_EQ(shared.indexAt(time * ms), index) << time;
}

TEST(StfFile, TellsWhatIsWrongWithTimes) {
    struct Case {
        uint8_t length;
        uint32_t kind;
        int64_t divisor;
        const char* message;
    };
    const Case cases[] = {{4, 1, 1, "Unsupported time index type"},
                          {9, 0, 1, "Raw sample size cannot exceed 64bits for time channels"},
                          {0, 0, 1, "TimeSource: Invalid sample size"},
                          {4, 0, 0, "Invalid time base"}};
    for (const Case& wrong : cases) {
        LogStore store;
        Item times = LogStore::add(store.log, TID_CHANNEL, "Times");
        times.insertValueT<uint8_t>(VID_BYTE_LENGTH, wrong.length);
        times.insertValueT<uint32_t>(VID_TIME_INDEX_TYPE, wrong.kind);
        times.appendItem(TID_TIME_BASE).insertValueT<int64_t>(VID_DIVISOR_64, wrong.divisor);
        times.appendItem(TID_DATA).insertData(std::string(36, '1'));
        LogStore::add(store.log, TID_ZERO_SOURCE, "Lap").createReference(RID_TIME_INDEX, VID_NAME, times);
        store.addSamples("Lap", counting(20));
        stf::File file;
        store.openIn(file);
        EXPECT_EQ(only(file).message, wrong.message);
        EXPECT_EQ(file.sources[0]->sampleCount(), 0);
        EXPECT_EQ(file.timeSources.at(0)->indexAt(5), std::nullopt);
        EXPECT_EQ(file.timeSources[0]->timeAt(5), 0);
    }
}

// ---- Outputs

TEST(StfFile, LinksOutputsToWhatFeedsThem) {
    LogStore store;
    Item source = store.addSource("Raw");
    Item gain = LogStore::add(store.log, TID_SCALAR, "Gain");
    gain.insertValueT<double>(VID_MIN, 9);
    gain.insertValueT<double>(VID_MAX, 1);
    Item last = store.addOutput("Last", {});
    Item middle = store.addOutput("Middle", {});
    const Item first = store.addOutput("First", source);
    last.createReference(RID_INPUT, VID_NAME, middle);
    middle.createReference(RID_INPUT, VID_NAME, first);
    middle.createReference(RID_SENSOR, VID_NAME, gain);
    Item one = store.addOutput("One", {}), other = store.addOutput("Other", one);
    one.createReference(RID_INPUT, VID_NAME, other);
    store.addSamples("Raw", counting(10));
    stf::File file;
    store.openIn(file);
    const auto output = [&](const char* name) -> const stf::Output& {
        return *file.findOutput(quor::String(name));
    };
    EXPECT_EQ(output("Last").info->source(), output("Middle").info);
    EXPECT_EQ(output("Last").info->rootSource(), file.sources[0]->info);
    EXPECT_EQ(output("Last").info->sampleCount, 5);
    EXPECT_EQ(output("Last").info->rate(), LogRate::fromMilliseconds(100));
    EXPECT_TRUE(output("First").info->isRaw);
    EXPECT_FALSE(output("Middle").info->isRaw || output("Last").info->isRaw);
    EXPECT_EQ(std::pair(output("Middle").info->minimum, output("Middle").info->maximum), std::pair(1.0, 9.0));
    EXPECT_NE(!output("One").upstream(), !output("Other").upstream()) << "only one of the links is cut";
    EXPECT_EQ(file.getMathInfo()->channels.size(), 5);
}

TEST(StfFile, CutsEndlessChains) {
    LogStore store;
    Item before = store.addSource("Raw");
    for (int number = 0; number < 5000; ++number)
        before = store.addOutput("Output " + std::to_string(number), before);
    stf::File file;
    store.openIn(file);
    EXPECT_TRUE(file.findOutput(quor::String("Output 50"))->upstream());
    EXPECT_GE(std::ranges::count(file.outputs, nullptr,
                                 [](const auto& output) { return output->upstream().get(); }),
              1);
    EXPECT_EQ(file.outputs.back()->info->rate().kind, LogRateKind::Off);
}

TEST(StfFile, NamesTheInputsOfComputedOutputs) {
    LogStore store;
    const Item rpm = store.addSource("RPM"), gear = store.addSource("Driver's gear");
    Item maths = LogStore::add(store.log, TID_MATHS, "Formula");
    maths.setUtf8(VID_MATH_FUNCTION, "$0 * 2 + $1 + $x + $7");
    Item output = store.addOutput("Result", rpm);
    output.createReference(RID_INPUT + 1, VID_NAME, gear);
    output.createReference(RID_SENSOR, VID_NAME, maths);
    output.insertValueT<double>(VID_MIN, 10);
    output.insertValueT<double>(VID_MAX, 5);
    stf::File file;
    store.openIn(file);
    const LogChannelInfo& info = *file.outputs.at(0)->info;
    EXPECT_EQ(info.script, "'RPM' * 2 + 'Driver\\'s gear' + $x + ''");
    EXPECT_TRUE(info.hasOwnData && info.autoRange && !info.source());
    EXPECT_EQ(std::pair(info.minimum, info.maximum), std::pair(5.0, 10.0));
}

TEST(StfFile, WritesWhatItHasRead) {
    LogStore store;
    Item output = store.addOutput("Gear", store.addSource("Raw"));
    output.setUtf8(VID_UNITS, "pressure:kPa");
    output.setUtf8(VID_FORMAT, "%.2f");
    output.insertValueT<uint16_t>(VID_OUTPUT, 77);
    output.insertValueT<uint8_t>(VID_CAN_DBC_LENGTH, 5);
    output.insertValueT<uint8_t>(VID_CAN_DBC_START_BIT, 3);
    output.insertValueT<uint8_t>(VID_CAN_DBC_DATA_TYPE, 0);
    output.insertValueT<uint8_t>(VID_LITTLE_ENDIAN, 0);
    Item hidden = store.addOutput("Hidden", {});
    hidden.insertValueT<uint8_t>(VID_PROTECTED_CAN_DBC_LENGTH, 9);
    stf::File file;
    store.openIn(file);
    for (const auto& channel : file.outputs) {
        const Item item = channel->item(file.session());
        stf::ItemFields fields = stf::ItemFields::writing(item);
        stf::outputFields(fields, *channel->info);
        LogChannelInfo again;
        stf::ItemFields reading = stf::ItemFields::reading(item);
        stf::outputFields(reading, again);
        EXPECT_EQ(again.guid, channel->info->guid);
        EXPECT_EQ(again.sourceUnits, channel->info->sourceUnits);
        EXPECT_EQ(std::pair(again.layout.bitlength, again.layout.endian),
                  std::pair(channel->info->layout.bitlength, channel->info->layout.endian));
    }
    const Item gear = file.outputs[0]->item(file.session()), secret = file.outputs[1]->item(file.session());
    EXPECT_EQ(gear.getValueTP<uint16_t>(VID_OUTPUT), 77);
    EXPECT_EQ(secret.getValueTP<uint8_t>(VID_PROTECTED_CAN_DBC_LENGTH), 9);
    EXPECT_FALSE(secret.hasValue(VID_CAN_DBC_LENGTH)) << "it is protected";
}

// ---- Options

TEST(StfFile, KeepsTheOptionsOfItsLogger) {
    stf::LoggerOptions xq1;
    xq1.optionFlag = xq1.listensOnly = true;
    xq1.buses[1] = {.timing0 = 7, .timing1 = 8, .isLittleEndian = true};
    xq1.canOutputId = 0x123 | 1 << 29;
    xq1.bridgeLow = 3;
    xq1.bridgeHigh = 200;
    stf::LoggerOptions xq99;
    xq99.buses[1] = {.timing0 = 1, .rateCode = 4, .identifier = 99};
    xq99.areOptionsOn = false;
    xq99.optionFlags = {true, false, true, false, false, true};
    for (const auto& [logger, options] : {std::pair(EQUIP_XQ3, xq1), std::pair(EQUIP_XQ99L2, xq99)}) {
        LogStore store(logger);
        stf::LoggerOptions written = options;
        stf::ItemFields fields = stf::ItemFields::writing(store.log);
        stf::optionFields(fields, written, logger);
        stf::File file;
        store.openIn(file);
        EXPECT_TRUE(file.options == options) << logger;
    }
}

TEST(StfFile, KnowsNoTelemetryOfLogsThatTellNone) {
    const LogStore store(EQUIP_XQ1);
    stf::File file;
    store.openIn(file);
    EXPECT_EQ(std::pair(file.options.telemetryBaud, int(file.options.settingC)), std::pair(0u, 0));
    EXPECT_EQ(file.options.beaconMask, 5000);
}

TEST(StfFile, FindsTheChannelsOfLightRules) {
    LogStore store(EQUIP_XQ2);
    const Item oil = store.addSource("Oil");
    store.addOutput("Water", {});
    Item rule = store.log.appendItem(TID_LIGHTS);
    rule.setItemCount(TID_GROUP, 2);
    rule.getItem(TID_GROUP, 0).createReference(RID_INPUT, VID_NAME, oil);
    rule.getItem(TID_GROUP, 0).insertValueT<uint8_t>(VID_LOGIC, 2);
    rule.getItem(TID_GROUP, 1).setUtf8(VID_NAME, "Water");
    Item trigger = store.log.appendItem(TID_ZERO_TRIGGER);
    trigger.insertValueT<uint8_t>(VID_CHAN_INDEX, 255);
    trigger.insertValueT<double>(VID_DOUBLE, 2.5);
    stf::File file;
    store.openIn(file);
    const stf::LightRule& found = file.options.twoLightRules[0];
    EXPECT_TRUE(found.isInUse && !file.options.twoLightRules[1].isInUse);
    EXPECT_EQ(found.logic, 2);
    EXPECT_EQ(found.first.channel, file.sources[0]->info);
    EXPECT_EQ(found.second.channel, file.outputs[0]->info);
    EXPECT_EQ(file.options.zeroTrigger.channel->name, "XQ2 BEACON");
    EXPECT_EQ(file.options.zeroTrigger.threshold, 2.5);
}

// ---- Edits

TEST(StfFile, RemovesChannelsWithTheirItems) {
    LogStore store;
    const Item first = store.addSource("First"), second = store.addSource("Second");
    store.addOutput("One", first);
    store.addOutput("Two", second);
    store.addSamples("First", counting(4));
    store.addSamples("Second", counting(6));
    stf::File file;
    store.openIn(file, FileReading::Whole);
    const auto gone = file.sources[0]->info;
    file.removeSource(*gone);
    ASSERT_EQ(file.sources.size(), 1);
    EXPECT_EQ(Item(file.sources[0]->item(file.session())).getString(VID_NAME), "Second")
        << "the neighbour has moved up";
    EXPECT_FALSE(file.outputs[0]->upstream() || file.outputs[0]->info->source());
    EXPECT_EQ(file.outputs[1]->source(), file.sources[0].get());
    const Item log = file.logItem();
    EXPECT_EQ(std::pair(log.itemCount(TID_SOURCE), log.itemCount(TID_DATA)),
              std::pair(uint16_t(1), uint16_t(1)));

    const auto before = file.getMathInfo();
    EXPECT_EQ(file.getMathInfo(), before);
    file.removeOutput(*file.outputs[0]->info);
    EXPECT_EQ(log.itemCount(TID_OUTPUT), 1);
    EXPECT_EQ(file.getMathInfo()->channels.size(), 1);
    file.clearData();
    EXPECT_FALSE(log.hasValue(VID_RUNTIME) || log.itemCount(TID_DATA) != 0 ||
                 file.sources[0]->sampleCount() != 0);
}

TEST(StfFile, BuildsASetupFromNothing) {
    stf::File file;
    file.setLoggerType(EQUIP_XQ3);
    EXPECT_EQ(file.beaconChannel->name, "XQ3 BEACON");
    file.makeLogItem();
    const auto source = std::make_shared<LogChannelInfo>(), output = std::make_shared<LogChannelInfo>();
    file.addSource(source);
    file.addOutput(output);
    const quor::RCPtr<LogSensorInfo> sensor = new LogSensorInfo;
    sensor->tid = TID_RATIONAL;
    file.addSensor(sensor);
    const Item log = file.logItem();
    EXPECT_EQ(file.channelOfInfo(*output)->item(file.session()), log.getItem(TID_OUTPUT, 0).storeItem());
    EXPECT_EQ(file.channelOfItem(log.getItem(TID_SOURCE, 0).storeItem())->info, source);
    EXPECT_EQ(log.itemCount(TID_RATIONAL), 1);
    file.setLoggerType(EQUIP_XQ2);
    EXPECT_EQ(VM5_getTid(file.logItem(), nullptr), EQUIP_XQ2);
}
