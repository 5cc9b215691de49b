#include "setup/sensors/function_table.h"

#include <gtest/gtest.h>

#include "framework/base/narrow_cast.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

namespace {

class FunctionTableInStore : public testing::Test {
  protected:
    Velmora5::Session session;
    SetupItemAdaptor sensor = SetupItemAdaptor(session.root()).appendItem(TID_FUNCTION);
    FunctionTable table;
};

} // namespace

TEST_F(FunctionTableInStore, KeepsWhatNoDoubleHolds) {
    constexpr uint64_t odd = (uint64_t{1} << 53) + 1;
    table.points = {{odd, 1.0}, {-2, 2.0}};
    table.save(sensor);
    table.load(sensor);
    ASSERT_EQ(table.points.size(), 2u);
    EXPECT_EQ(table.points[0].raw, quor::TaggedNumber(-2));
    EXPECT_EQ(table.points[1].raw.payload, odd);
    EXPECT_EQ(table.realMaximum, quor::TaggedNumber(2.0));

    // An edit replaces the exact form too.
    table.points[1].raw = 5.0;
    table.save(sensor);
    table.load(sensor);
    EXPECT_EQ(table.points[1].raw, quor::TaggedNumber(5.0));
}

TEST_F(FunctionTableInStore, ReadsOldPointsAndReplacesThem) {
    SetupItemAdaptor point = sensor.appendItem(TID_FT_IOPAIR);
    point.insertValueT<uint16_t>(VID_FTI_WORD, 7);
    sensor.appendItem(TID_FT_IOPAIR);
    table.load(sensor);
    EXPECT_EQ(table.points[1].raw, quor::TaggedNumber(7));
    table.points.erase(table.points.begin());
    table.save(sensor);
    ASSERT_EQ(sensor.itemCount(TID_FT_IOPAIR), 1);
    EXPECT_EQ(point.getValueTP<double>(VID_FTI_DOUBLE), 7);
    EXPECT_FALSE(point.hasValue(VID_FTI_WORD));
}

TEST_F(FunctionTableInStore, StaysWhenANewOneIsTooLong) {
    table.points = {{1, 1}};
    table.save(sensor);
    table.points.resize(65536);
    table.interpolate = false;
    EXPECT_THROW(table.save(sensor), quor::narrow_cast_error);
    EXPECT_EQ(sensor.itemCount(TID_FT_IOPAIR), 1);
    EXPECT_TRUE(sensor.getBool(VID_INTERPOLATE, false));
}
