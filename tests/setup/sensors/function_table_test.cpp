/*
 * Checks tables of raw and real numbers: how they are stored, how values are looked up in both
 * directions and how points are exchanged as text. Saving and loading go through a sensor item,
 * where points written in older forms are also understood. Lookups depend on the order of the
 * points and on ranges that have to be updated after the points are set by hand.
 */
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
    // This is 9007199254740993, the first whole number that a double can't hold; it would become
    // 9007199254740992.
    constexpr uint64_t odd = (uint64_t{1} << 53) + 1;
    table.points = {{odd, 1.0}, {-2, 2.0}};
    table.save(sensor);
    table.load(sensor);
    ASSERT_EQ(table.points.size(), 2u);
    // The points were given in the opposite order, so they come back sorted by their raw number.
    EXPECT_EQ(table.points[0].raw, quor::TaggedNumber(-2));
    EXPECT_EQ(table.points[1].raw.payload, odd);
    EXPECT_EQ(table.realMaximum, quor::TaggedNumber(2.0));

    // An edit also replaces the exact integer.
    table.points[1].raw = 5.0;
    table.save(sensor);
    table.load(sensor);
    EXPECT_EQ(table.points[1].raw, quor::TaggedNumber(5.0));
}

TEST_F(FunctionTableInStore, ReadsOldPointsAndReplacesThem) {
    SetupItemAdaptor point = sensor.appendItem(TID_FT_IOPAIR);
    point.insertValueT<uint16_t>(VID_FTI_WORD, 7);
    // An item without any value still loads as a point and sorts before the 7. Erasing the first
    // point therefore leaves the 7, which is saved into the first item in its newer form.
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
    // One point more than can be stored. The save has to fail without leaving a trace, so both the
    // single point and the interpolation flag of the earlier save are checked.
    table.points.resize(65536);
    table.interpolate = false;
    EXPECT_THROW(table.save(sensor), quor::narrow_cast_error);
    EXPECT_EQ(sensor.itemCount(TID_FT_IOPAIR), 1);
    EXPECT_TRUE(sensor.getBool(VID_INTERPOLATE, false));
}

TEST(FunctionTableLookup, FindsNumbersBetweenAndBeyondPoints) {
    FunctionTable table;
    EXPECT_EQ(table.lookup(5), quor::TaggedNumber(0.0));
    EXPECT_EQ(table.reverseLookup(5), quor::TaggedNumber(0));
    table.points = {{0, 0.0}, {10, 100.0}, {20, 50.0}};
    // The points were assigned directly, so the ranges have to be brought up to date before the
    // lookups.
    table.updateRanges();
    // Without interpolation the nearest point counts, and the lower one if both are equally near:
    // 6 gives the 100 at 10, but 5 gives the 0 at 0 and 15 the 100 at 10.
    const struct {
        double raw, real, stepped;
    } cases[] = {{0, 0, 0},     {5, 50, 0}, {6, 60, 100}, {10, 100, 100},
                 {15, 75, 100}, {-5, 0, 0}, {30, 50, 50}};
    for (const auto& each : cases) {
        table.interpolate = true;
        EXPECT_EQ(table.lookup(each.raw), quor::TaggedNumber(each.real)) << each.raw;
        table.interpolate = false;
        EXPECT_EQ(table.lookup(each.raw), quor::TaggedNumber(each.stepped)) << each.raw;
    }
    table.interpolate = true;
    // The real number 75 is reached at 7.5 on the way up and again at 15 on the way down.
    EXPECT_EQ(table.reverseLookup(75.0), quor::TaggedNumber(7.5)) << "the first of two matches";
    // A number above all the reals gives the raw number of the last point, not that of the highest
    // real, which would be 10.
    EXPECT_EQ(table.reverseLookup(200.0), quor::TaggedNumber(20.0));
    table.defaultReal = 7.0;
    EXPECT_EQ(table.lookup(-5), quor::TaggedNumber(7.0));
    table.errorText = "Sensor broken";
    // With an error text, a raw number outside the points has no result at all. Those between the
    // points are looked up as before.
    EXPECT_EQ(table.lookup(30).tag, quor::TaggedNumber::None);
    EXPECT_EQ(table.lookup(5), quor::TaggedNumber(50.0));
}

TEST(FunctionTableLookup, LetsThePointsTellWhatIsOutside) {
    // Only 10 and 20 bound the range here. If the points at 0 and 255 took part, 5 would give 30
    // and 25 about 198.9, instead of the 100 and 200 expected below.
    const int32_t raws[] = {0, 255, 20, 10};
    const float reals[] = {-40, 150, 200, 100};
    FunctionTable table = FunctionTable::fromArrays(raws, reals);
    EXPECT_EQ(table.lowestReal().toDouble(), -40);
    EXPECT_EQ(table.highestReal().toDouble(), 200);
    for (const char* order : {"descending", "ascending"}) {
        EXPECT_EQ(table.lookup(5).toDouble(), 100) << order;
        EXPECT_EQ(table.lookup(12).toDouble(), 120) << order;
        EXPECT_EQ(table.lookup(25).toDouble(), 200) << order;
        // The second round repeats the same lookups with the points sorted by raw number.
        table.sortPoints();
    }
    table.errorText = "Sensor broken";
    EXPECT_EQ(table.lookup(5).tag, quor::TaggedNumber::None);
}

TEST(FunctionTableText, ExchangesPointsWithSpreadsheets) {
    const FunctionTable table = FunctionTable::fromText("Raw\tReal\r\n0\t-1.5\r\n10, 2e3 ignored\n");
    EXPECT_EQ(table.toText(), "Raw\tReal\n0\t-1.5\n10\t2000\n");
    EXPECT_EQ(FunctionTable::fromText("Sensor 1\tOil P2\n0.5\t30").toText(), "Raw\tReal\n0.5\t30\n");
    // Needs all 17 digits to be read back as the same double, so the text mustn't be rounded.
    EXPECT_EQ(FunctionTable::fromText("-2 0.30000000000000004\n.5 1").toText(),
              "Raw\tReal\n-2\t0.30000000000000004\n0.5\t1\n");
    for (const char* text :
         {"V\t\u00b0C\n0,4\t130\n0,6\t110,5", "0,4;130\n0,6; 110,5", "0,4 130\n0,6  110,5"})
        EXPECT_EQ(FunctionTable::fromText(text).toText(), "Raw\tReal\n0.4\t130\n0.6\t110.5\n") << text;
    std::string longest;
    for (int line = 0; line < 65535; ++line) longest += "1\t2\n";
    EXPECT_EQ(FunctionTable::fromText(quor::String(longest)).points.size(), 65535u);
    // One line too many gives no points at all, rather than the first 65535.
    EXPECT_TRUE(FunctionTable::fromText(quor::String(longest + "1\t2")).points.empty());
    // The 0,5 can only be a decimal comma, so 1,250 is read as 1.25 and not as a thousand and
    // more.
    EXPECT_EQ(FunctionTable::fromText("0,5\t1,250\n1,125\t2").toText(), "Raw\tReal\n0.5\t1.25\n1.125\t2\n");
    // One line that can't be read rejects the whole text, so no table is ever filled in part. That
    // includes mixed decimal signs: beside 0.5, the comma in 1,234 could mean either thing.
    for (const char* text : {"", "Raw\tReal", "1 2\n3", "1 2\n3 x", "a\nb\nc\nd\ne\n1 2", "\t0\n1\t10",
                             "0.5\t#DIV/0!\n1\t10", "50%\t1\n60%\t2", "1\t0x10", "nan\t1\n1\t2", "1\tinf",
                             "1\t1e999", "1\t5 bar", "0,5\t1.5", "0.5\t1,234\n4.5\t2,345", "10 000\t2"})
        EXPECT_TRUE(FunctionTable::fromText(text).points.empty()) << text;
}

TEST_F(FunctionTableInStore, KnowsWhenItChangesNothing) {
    // A sensor without points passes raw numbers through, and so counts as unchanged too.
    EXPECT_TRUE(FunctionTable::isIdentity(sensor));
    table.points = {{0, 0.0}, {10, 10.0}};
    table.save(sensor);
    EXPECT_TRUE(FunctionTable::isIdentity(sensor));
    table.points[1].real = 10.5;
    table.save(sensor);
    EXPECT_FALSE(FunctionTable::isIdentity(sensor));
}
