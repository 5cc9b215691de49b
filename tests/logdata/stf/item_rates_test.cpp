/*
 * Checks how sample rates are read from and written to an item of the store, which can hold a rate
 * as a short code, as microseconds or as a 64-bit count of a given unit. The tests work on one
 * output item, whose values pile up from step to step.
 */
#include "logdata/stf/item_rates.h"

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"

using namespace qtr;
using quor::Rational;

namespace {

struct ItemRates : testing::Test {
    Velmora5::Session session;
    SetupItemAdaptor item = SetupItemAdaptor(session.root()).appendItem(TID_OUTPUT);
    const Rational milliseconds{1, 1000};
};

} // namespace

TEST_F(ItemRates, AreReadFromTheFirstValueThatTellsThem) {
    EXPECT_EQ(stf::readRate(item, milliseconds), LogRate());
    item.insertValueT<uint8_t>(VID_ABS_RATE, 17);
    EXPECT_EQ(stf::readRate(item, milliseconds), LogRate());
    item.insertValueT<uint8_t>(VID_ABS_RATE, 4);
    EXPECT_EQ(stf::readRate(item, milliseconds), LogRate::fromMilliseconds(20));
    item.insertValueT<int32_t>(VID_RATE_MICROSEC, 333);
    EXPECT_EQ(stf::readRate(item, milliseconds), LogRate::fromMicroseconds(333));
    // A negative period throws instead of falling back to code 4, which the item still has.
    item.insertValueT<int32_t>(VID_RATE_MICROSEC, -4);
    EXPECT_THROW(stf::readRate(item, milliseconds), quor::Exception);
    item.insertValueT<int64_t>(VID_RATE_64, 7);
    // The 64-bit count wins over the -4 that is still there: 7 units of 1/3 s are 7/3 s. A unit
    // with a zero denominator gives a period of 0.
    EXPECT_EQ(stf::readRate(item, {1, 3}), LogRate::fromPeriod({7, 3}));
    EXPECT_EQ(periodNs(stf::readRate(item, {1, 0})), 0);
}

TEST_F(ItemRates, ReadBackAsTheyWereWritten) {
    const Rational units[] = {milliseconds, {1, 10'000}, {1, 4'000}};
    const LogRate rates[] = {LogRate::fromMilliseconds(20),  LogRate::fromPeriod({1, 1000}),
                             LogRate::fromPeriod({3600, 1}), // too many microseconds for int32
                             {LogRateKind::Variable},        {LogRateKind::Undefined},
                             {LogRateKind::Constant},        {}};
    for (const Rational& unit : units) {
        for (const LogRate& rate : rates) {
            // Each rate overwrites the previous one in the same item, so a value that writeRate
            // left behind would spoil the next result.
            stf::writeRate(item, rate, unit);
            const LogRate read = stf::readRate(item, unit);
            EXPECT_EQ(read.kind, rate.kind) << rate.text() << " in " << unit.denominator;
            EXPECT_EQ(periodNs(read), periodNs(rate)) << rate.text() << " in " << unit.denominator;
        }
    }
}

TEST_F(ItemRates, TellOlderProgramsWhatTheseUnderstand) {
    stf::writeRate(item, LogRate::fromPeriod({1, 50}), milliseconds);
    EXPECT_EQ(item.getValueTP<uint8_t>(VID_ABS_RATE), 4);
    EXPECT_EQ(item.getValueTP<int32_t>(VID_RATE_MICROSEC), 20'000);
    EXPECT_FALSE(item.hasValue(VID_RATE_64));
    // 1/3 s has no short code, so the 4 from before must go, and the microseconds are cut to
    // 333'333.
    stf::writeRate(item, LogRate::fromPeriod({1, 3}), milliseconds);
    EXPECT_FALSE(item.hasValue(VID_ABS_RATE));
    EXPECT_EQ(item.getValueTP<int32_t>(VID_RATE_MICROSEC), 333'333);
    // A rate that can't be stored throws and leaves the earlier microseconds in place.
    EXPECT_THROW(stf::writeRate(item, {LogRateKind::Burst}, milliseconds), quor::Exception);
    EXPECT_EQ(item.getValueTP<int32_t>(VID_RATE_MICROSEC), 333'333);
}
