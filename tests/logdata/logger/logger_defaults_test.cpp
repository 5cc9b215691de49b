/*
 * Checks which inputs, options and rates are proposed for a new logger of each type, and how the
 * groups and channels of an ECU's logger follow from its calibration and definition. The ECU tests
 * fill the definition with log codes and parameters, call start(), and after that use log() to
 * store in the calibration which bytes a code records. defaults() derives everything anew at each
 * call, so a test can change the definition between calls.
 */
#include "logdata/logger/logger_defaults.h"

#include <cstring>

#include "ecu/calibration/test_calibration.h"
#include "logdata/logger/log_rate_model.h"
#include "setup/store/ids.h"

using namespace qtr;
using namespace quorcom;
using testing::ElementsAre;

namespace {

std::vector<std::string> namesOf(const std::vector<std::shared_ptr<LogChannelInfo>>& channels) {
    std::vector<std::string> names;
    for (const auto& channel : channels) names.push_back(channel->name.toUtf8());
    return names;
}

class EcuLoggerDefaults : public testing::Test, protected TestCalibration {
  protected:
    void addLogCode(const char* name) {
        Option& option = qin->add<Option>(name);
        // Each log code gets four bytes of its own, placed by its index, so that setting one
        // leaves the others alone.
        option.setStorage({.dataRef = {uint32_t(4 * option.index()), 4}});
        option.setComCode(true);
    }
    void log(const char* name, const DataRef& block) {
        set(name, TaggedNumber(block.toComCode().to32(), TaggedNumber::ComCode32));
    }
    void addParameter(const char* name, const EcuObject::Storage& storage) {
        qin->add<Parameter>(name).setStorage(storage);
    }
    LoggerDefaults defaults() const {
        return LoggerDefaults::of(EQUIP_ECU_LOGGER, calibration.get(), qin.get());
    }

    /// Returns the value that a channel reads from a sample of its group.
    static double rawValue(const LogChannelInfo& channel, const Bytes& sample) {
        const RawSampleLayout layout = channel.rawSampleLayout();
        EXPECT_EQ(layout.stride, sample.size());
        // Bytes that aren't copied stay zero. Records copy just the channel's own bytes, while
        // other types copy the whole sample, which must then fit into the 8 bytes of the word.
        uint64_t word = 0;
        std::memcpy(&word, sample.data() + layout.byteOffset,
                    layout.decodeType == recordRawType ? layout.byteLength : layout.stride);
        return layout.toNumber(TaggedNumber(layout.decode(word), TaggedNumber::UInt64)).toDouble();
    }
};

} // namespace

TEST(LoggerDefaults, HaveTheInputsOfTheirType) {
    const struct {
        uint16_t type;
        size_t count;
        const char* last;
        int secondTiming;
    } cases[] = {{EQUIP_XQ1, 28, "Serial 28", 0},
                 {EQUIP_XQ2, 38, "Internal 10", 0x45},
                 {EQUIP_TRIXQ3, 38, "Internal 10", 0x45},
                 {EQUIP_HN90, 127, "Internal 127", 0}};
    for (const auto& [type, count, last, secondTiming] : cases) {
        const LoggerDefaults defaults = LoggerDefaults::of(type);
        ASSERT_EQ(defaults.channels.size(), count);
        EXPECT_EQ(defaults.channels.back()->name, last);
        // Inputs of EQUIP_HN90 are numbered from 0, so "Internal 127" is number 126. The other
        // types here have no number, which is -1.
        EXPECT_EQ(defaults.channels.back()->input.loggerChannel, type == EQUIP_HN90 ? 126 : -1);
        EXPECT_EQ(defaults.options.buses[1].timing0, secondTiming);
        EXPECT_EQ(defaults.options.settingC, type == EQUIP_HN90 ? 0 : 11);
    }
    EXPECT_EQ(LoggerDefaults::of(EQUIP_FZ10).loggerType, EQUIP_JW24);
    EXPECT_TRUE(LoggerDefaults::of(EQUIP_XQ99).channels.empty());
    // This type can't do without a calibration and a definition.
    EXPECT_THROW(LoggerDefaults::of(EQUIP_ECU_LOGGER), quor::InternalException);
}

TEST(LoggerDefaults, OfferRatesFromAMillisecondToFiveMinutes) {
    const LogRateModel rates;
    ASSERT_EQ(rates.rowCount(), 17);
    EXPECT_EQ(rates.getText({4, 0}), "50 Hz");
    EXPECT_EQ(periodNs(rates.rows().back()), 300 * nanosecondsPerSecond);
}

TEST_F(EcuLoggerDefaults, NameTheirGroupsAsTheDefinitionSays) {
    // Upper and lower case don't matter in these names. "3a" isn't a number and 99999999999
    // doesn't fit into 32 bits; neither gets a group.
    for (const char* name :
         {"log code 6", "Log Code 9", "log code 3a", "log code 15", "log code 99999999999"})
        addLogCode(name);
    start();
    // A value of LOG_TYPE goes before a list called linear_log, which counts only when there is no
    // such value. Values are compared with their case, so "Linear" gives the same as "normal".
    // Some types count anew under each name: with "normal", code 9 becomes Slow 2 and code 15 Slow
    // 8.
    const std::pair<std::vector<quor::StringList>, std::vector<std::string>> cases[] = {
        {{}, {"ECU Slow 6", "ECU Slow 9", "ECU Slow 15"}},
        {{{"LOG_TYPE"}, {"linear_log"}}, {"ECU Log 6", "ECU Log 9", "ECU Log 15"}},
        {{{"LOG_TYPE", "linear"}}, {"ECU Log 6", "ECU Log 9", "ECU Log 15"}},
        {{{"LOG_TYPE", "normal"}, {"linear_log"}}, {"ECU Fast 6", "ECU Slow 2", "ECU Slow 8"}},
        {{{"LOG_TYPE", "v0.06"}}, {"ECU Fast 6", "ECU Medium 3", "ECU Slow 1"}},
        {{{"LOG_TYPE", "RZ80_00v01"}}, {"ECU Fast 6", "ECU Fast 9", "ECU Fast 15"}},
        {{{"LOG_TYPE", "Linear"}}, {"ECU Fast 6", "ECU Slow 2", "ECU Slow 8"}},
    };
    for (const auto& [lists, names] : cases) {
        qin->namedLists = lists;
        EXPECT_EQ(namesOf(defaults().ecuGroups), names);
    }
    EXPECT_THROW(LoggerDefaults::of(EQUIP_ECU_LOGGER, calibration.get()), quor::InternalException);
}

TEST_F(EcuLoggerDefaults, GiveEachParameterItsOwnBytes) {
    for (const char* name : {"log code 1", "log code 2", "log code 3"}) addLogCode(name);
    addParameter("Before", {.dataRef = {0x100, 2}});
    addParameter("Little", {.dataRef = {0x102, 2}, .isSigned = true, .endianMode = quor::ByteOrder::Little});
    addParameter("Behind", {.dataRef = {0x104, 2}});
    // Has the address of "Little" but differs in the third member of its DataRef, so no group
    // covers it.
    addParameter("Elsewhere", {.dataRef = {0x102, 2, 1}});
    addParameter("Unlogged", {.dataRef = {0x105, 1}});
    addParameter("Float", {.dataRef = {0x20A, 4}, .isFloating = true});
    start();
    log("log code 1", {0x101, 4});
    // Lies within the first group too, and "Little" must go to just one of them, the first.
    log("log code 2", {0x102, 2});
    log("log code 3", {0x200, 16});

    const LoggerDefaults made = defaults();
    ASSERT_THAT(namesOf(made.channels), ElementsAre("Before", "Little", "Behind", "Float"));
    EXPECT_EQ(made.channels[1]->input.loggingGroup.lock(), made.ecuGroups[0]);
    EXPECT_EQ(made.channels[1]->sensor()->tid, TID_SCALAR);
    const Bytes block{0x12, 0xFE, 0xFF, 0x34};
    // The block starts at 0x101, so it holds only the low byte of "Before" and, at its end, only
    // the high byte of "Behind"; the missing halves count as zero. "Little" is complete: FE FF in
    // little-endian order is 0xFFFE, or -2 when signed.
    EXPECT_EQ(rawValue(*made.channels[0], block), 0x12);
    EXPECT_EQ(rawValue(*made.channels[1], block), -2);
    EXPECT_EQ(rawValue(*made.channels[2], block), 0x3400);
    // Address 0x20A is 10 bytes into the block at 0x200, where 3F C0 00 00 is the float 1.5.
    EXPECT_EQ(rawValue(*made.channels[3], {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 0x3F, 0xC0, 0, 0, 15, 16}), 1.5);
}
