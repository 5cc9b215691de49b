#include "ecu/model/axis.h"

#include <random>

#include <gtest/gtest.h>

#include "ecu/model/log_map.h"
#include "ecu/model/map.h"
#include "ecu/model/notification_service.h"
#include "ecu/model/parameter.h"
#include "ecu/model/parameter_table.h"
#include "ecu/model/region.h"
#include "ecu/model/table.h"
#include "ecu/model/test_definition.h"
#include "support/thrown_message.h"

using namespace quorcom;

namespace {

class CountingCalibration : public MemoryCalibration {
  public:
    using MemoryCalibration::MemoryCalibration;

    mutable int reads = 0;

    Reading<EcuRaw> readRaw(const DataRef& range) const override {
        ++reads;
        return MemoryCalibration::readRaw(range);
    }
};

class Axes : public testing::Test, protected TestDefinition {
  protected:
    Table& addTable(const String& name, Axis::Settings settings, uint32_t address = 0x2000) {
        Table& table = qin.add<Table>(name, DataRef{address, 1});
        table.axis().setSettings(std::move(settings));
        return table;
    }
    Option& addOptionOf(int value) {
        Option& option = addOption(TaggedNumber::Int16);
        option.writePhysical(value, {}, 0, nullptr);
        return option;
    }
    static std::vector<double> valuesOf(const MetaObject& object) {
        std::vector<double> values;
        for (uint32_t index = 0; index < object.elementCount(nullptr); ++index)
            values.push_back(object.readPhysical({index}, nullptr).value.toDouble());
        return values;
    }
};

/// Adds three items of each kind, which refer to each other at random.
void addTangledItems(TestDefinition& test, unsigned seed) {
    std::minstd_rand random(seed);
    const auto index = [&] { return int(random() % 5) - 1; };
    const auto tangle = [&](Axis& axis) {
        axis.setSettings({uint32_t(Axis::bitSet | (random() & 0xF00)), uint32_t(random() % 4),
                          double(index()), double(index()), uint32_t(random() % 3), index(), index(), index(),
                          index()});
    };
    Qin& qin = test.qin;
    qin.add<Region>().set(0x40, {0}, {}, "", 0);
    for (uint32_t address = 0; address < 0x40; ++address) test.calibration.put(address, {uint8_t(index())});
    for (const char* const name : {"A", "B", "C"}) {
        qin.add<Enumeration>().entries = {{"A", index()}, {"B", index()}, {"C", index()}};
        test.addUserScalar(name, 1).setSettings({{2, index()}, {1, index()}, true, {}, index()});
        Table& table = qin.add<Table>(name);
        Map& map = qin.add<Map>(name);
        table.differenceDeposits = index() < 1;
        for (ComType* const object :
             std::array<ComType*, 4>{&table, &map, &qin.add<Option>(name), &qin.add<Parameter>(name)}) {
            object->setStorage({{uint32_t(random() % 0x30), uint32_t(random() % 4)}, index() < 1});
            object->setUserScalarIndex(index());
            object->setEnumerationIndex(index() - 1);
            object->setDynamicNameOption(index());
            object->setComCode(index() < 0);
        }
        ParameterTable& cells = qin.add<ParameterTable>(name);
        for (Axis* const axis : {&table.axis(), &map.axis(0), &map.axis(1), &cells.axis}) tangle(*axis);
        cells.setParameterIndexes({int16_t(index()), int16_t(index())});
        LogMap& logMap = qin.add<LogMap>(name);
        logMap.setSettings({index(), index()});
        logMap.setAttribute("target_map", name);
    }
}

void askEverything(const MetaObject& object) {
    Dimensions last;
    for (const uint32_t size : object.shape(nullptr)) last.append(size - 1);
    object.writeText(object.readText(last, nullptr).value, last, 0, nullptr);
    object.step(object.readPhysical(last, nullptr).value, 1, last, nullptr);
    object.rawRange(last, nullptr);
    object.widestText(object.decimals(nullptr), nullptr);
    object.displayName(nullptr);
    object.displayUnits(nullptr);
    object.hasVariableSize(nullptr);
    object.comCodeTargetFor(last, nullptr);
}

using Values = std::vector<double>;

} // namespace

TEST_F(Axes, ComputeBreakpointsAndScaleThemOnce) {
    addOptionOf(20);
    addOptionOf(4);
    addUserScalar("Half", 0.5, 100);
    const std::pair<Axis::Settings, Values> cases[] = {
        {{.start = 10, .step = 0}, {10, 11, 12}},
        {{.axisFlags = 0x0F00, .start = 10, .step = 2.5}, {10, 12.5, 15}},
        {{.start = 0, .step = 2, .userScalarIndex = 0}, {100, 101, 102}},
        {{.axisFlags = 1, .start = 0, .step = 1}, {20, 24, 28}},
        {{.axisFlags = 1, .start = 0, .step = 1, .userScalarIndex = 0}, {110, 112, 114}},
        {{.axisFlags = 0x1400, .start = 7, .step = 1}, {7, 11, 15}},
        {{.axisFlags = 0x1200, .start = 0, .step = 6, .userScalarIndex = 0}, {110, 113, 116}},
        {{.axisFlags = 1, .start = 50, .step = 60}, {0, 1, 2}},
        {{.userScalarIndex = 0, .explicitValues = {2, 8, 20}}, {101, 104, 110}},
    };
    for (auto [settings, expected] : cases) {
        settings.size = 3;
        EXPECT_EQ(valuesOf(addTable("", settings).axis()), expected);
    }
}

TEST_F(Axes, WriteToTheirOptions) {
    const Option &start = addOptionOf(20), &step = addOptionOf(4);
    addUserScalar("Half", 0.5, 100);
    Axis& axis =
        addTable("", {.axisFlags = 1, .size = 3, .start = 0, .step = 1, .userScalarIndex = 0}).axis();
    EXPECT_TRUE(axis.writeText("120", {2}, 0, nullptr));
    EXPECT_EQ(step.readRaw({}, nullptr).value, 10);
    EXPECT_TRUE(axis.writePhysical(90.0, {0}, 0, nullptr));
    EXPECT_EQ(start.readRaw({}, nullptr).value, -20);
    EXPECT_EQ(valuesOf(axis), (Values{90, 95, 100}));
    axis.setSettings({.size = 3});
    EXPECT_FALSE(axis.isWritable(nullptr) || axis.writePhysical(1, {1}, 0, nullptr));
}

TEST_F(Axes, ShowTheirValues) {
    Axis& axis = addTable("", {.size = 4, .start = 10, .step = 2.5}).axis();
    EXPECT_EQ(axis.range({}, false, nullptr).maximum, 20);
    EXPECT_EQ(axis.readText({1}, nullptr).value, "12.5");
    EXPECT_EQ(axis.widestText(2, nullptr), "17.50");
    EXPECT_EQ(axis.decimals(nullptr), 1);
    axis.setSettings({.size = 4, .start = -1000, .step = 300});
    EXPECT_EQ(axis.widestText(2, nullptr), "-1000");
    axis.setSettings({.size = 4, .step = 100, .formatterString = "X"});
    EXPECT_EQ(axis.readText({1}, nullptr).value, ValueFormatter("X").format(uint16_t(100)));
}

TEST_F(Axes, FollowTheTableAndTheInputThatOptionsName) {
    const Parameter &load = qin.add<Parameter>("load"), &speed = qin.add<Parameter>("Speed");
    addTable("Load", {.size = 3, .tableOrParameterIndex = 0});
    addTable("Other", {.size = 2, .tableOrParameterIndex = 1}, 0x2003);
    calibration.put(0x2000, {1, 5, 9, 30, 40});
    Option& choice = addOptionOf(0);
    enumerate(choice, {{"load", 0}, {"Other", 1}, {"Speed", 2}});
    Axis& axis = addTable("", {.axisFlags = Axis::tableMode, .size = 20, .tableOptionIndex = 0}).axis();
    EXPECT_EQ(valuesOf(axis), (Values{1, 5, 9}));
    EXPECT_EQ(axis.name(), "Load");
    EXPECT_EQ(axis.dimensionInput(0, nullptr), &load);
    choice.writeRaw(1, {}, 0, nullptr);
    EXPECT_EQ(valuesOf(axis), (Values{30, 40}));
    EXPECT_EQ(axis.name(), "Other: Speed");
    choice.writeRaw(2, {}, 0, nullptr);
    EXPECT_EQ(axis.breakpointTable(nullptr), nullptr);
    axis.setChannelOptionIndex(0);
    EXPECT_EQ(axis.inputParameter(nullptr), &speed);

    const Qin copy(qin);
    EXPECT_EQ(copy.at<Table>(2)->axis().channelOption(), copy.at<Option>(0));
}

TEST_F(Axes, EndWhereTheirMemoryEnds) {
    Option& size = addOptionOf(-1);
    qin.add<Region>().set(0x100, {0x2000}, {}, "Main", 0);
    const Axis::Settings variable{.axisFlags = 0x1100, .size = 0};
    EXPECT_EQ(addTable("", {.axisFlags = 0x1100, .size = 0, .allocatedSize = 12}).elementCount(nullptr), 12U);
    EXPECT_EQ(addTable("", variable, 0x20F0).elementCount(nullptr), 16U);
    EXPECT_LE(addTable("", variable, 0x9000).elementCount(nullptr), 0x100000U);
    Map& map = qin.add<Map>("Map", DataRef{0x2000, 2});
    map.axis(0).setSettings(variable);
    map.axis(1).setSize(4);
    EXPECT_EQ(map.shape(nullptr), (Dimensions{32, 4}));
    map.axis(1).setSettings(variable);
    EXPECT_EQ(map.dataSize(nullptr), 0x100U);
    EXPECT_EQ(map.clone()->dataSize(nullptr), 0x100U);
    size.writeRaw(3, {}, 0, nullptr);
    EXPECT_EQ(map.dataReference({2, 1}, nullptr).address, 0x200EU);
}

TEST_F(Axes, OfAStaticLayoutLeaveGapsThatBelongToTheMap) {
    Map& map = qin.add<Map>("Map");
    map.setStorage({.dataRef = {0x2000, 2}, .hasStaticLayout = true});
    for (const int index : {0, 1}) map.axis(index).setSettings({.size = 4, .allocatedSize = 8});
    const DataRef last = map.dataReference({3, 3}, nullptr);
    EXPECT_EQ(map.dataRange(nullptr).endKey(), last.endKey());
    EXPECT_EQ(qin.objectsAt(last).size(), 1U);
    NotificationService service;
    NotificationReceiver receiver;
    receiver.setService(&service);
    receiver.watch(map);
    EXPECT_EQ(service.collect(std::array{last}).size(), 1U);
}

TEST_F(Axes, ThatGrowOrShrinkAreFoundWhereTheyAreNow) {
    const Option& size = addOptionOf(2);
    addTable("", {.axisFlags = 0x1100, .size = 0, .allocatedSize = 12}, 0x2000);
    for (const uint32_t points : {2U, 8U, 3U}) {
        size.writeRaw(points, {}, 0, nullptr);
        EXPECT_EQ(qin.objectsAt({0x2000 + points - 1, 1}).size(), 1U) << points;
        EXPECT_EQ(qin.objectsAt({0x2000 + points, 1}).size(), 0U) << points;
    }
}

TEST_F(Axes, WhoseTableAnOptionNamesAreFoundWhereTheyAreNow) {
    addTable("Short", {.size = 2});
    addTable("Long", {.size = 5});
    Option& choice = addOptionOf(0);
    enumerate(choice, {{"Short", 0}, {"Long", 1}});
    const Axis::Settings named{.axisFlags = Axis::tableMode, .size = 20, .tableOptionIndex = 0};
    Table& table = addTable("", named, 0x3000);
    for (const int chosen : {0, 1, 0}) {
        choice.writeRaw(chosen, {}, 0, nullptr);
        EXPECT_EQ(table.elementCount(nullptr), chosen == 0 ? 2U : 5U);
        EXPECT_EQ(qin.objectsAt({0x3004, 1}).size(), chosen == 0 ? 0U : 1U);
    }
}

TEST_F(Axes, MayLeadInACircle) {
    const Table& first = addTable("A", {.axisFlags = Axis::tableMode, .size = 2, .tableOrParameterIndex = 1});
    addTable("B", {.axisFlags = Axis::tableMode, .size = 3, .tableOrParameterIndex = 0});
    calibration.put(0x2000, {4, 6});
    EXPECT_FALSE(first.hasVariableSize(nullptr));
    EXPECT_EQ(valuesOf(first.axis()), (Values{4, 6}));
}

TEST_F(Axes, MakeATableConvertAsItsInputDoes) {
    qin.add<Parameter>("Speed", DataRef{0x10, 2}).setScaling({.scale = 2.0});
    Option& choice = addOptionOf(0);
    choice.setName("Choice");
    enumerate(choice, {{"Speed", 0}});
    addOptionOf(0).setName("Choice");
    Table &points = addTable("Points", {.size = 1}), &plain = addTable("Plain", {.size = 1});
    Map& map = qin.add<Map>();
    map.axis(1).setSettings({.axisFlags = Axis::tableMode, .size = 1, .tableOrParameterIndex = 0});
    calibration.put(0x2000, {3});
    for (Table* const table : {&points, &plain}) {
        table->setAttribute("axis_x_param_cc", "Choice");
        table->resetConversionCache();
    }
    EXPECT_EQ(valuesOf(points), Values{0x600});
    EXPECT_EQ(valuesOf(plain), Values{3});
    points.setAttribute("invert_lookup", "no");
    plain.setAttribute("invert_lookup", "maybe");
    EXPECT_EQ(valuesOf(points), Values{3});
    EXPECT_EQ(valuesOf(plain), Values{0x600});
    EXPECT_EQ(map.getDependency(3 + 7, nullptr), &points);
    EXPECT_EQ(map.getDependency(3 + 14, nullptr), nullptr);
}

TEST_F(Axes, TablesOfDifferencesAreWrittenAndReadInOnePass) {
    constexpr uint32_t size = 2000;
    CountingCalibration counting(qin);
    qin.setCalibration(&counting);
    Table& table = addTable("", {.size = size});
    table.differenceDeposits = true;
    Values expected;
    for (uint32_t index = 0; index < size; ++index)
        ASSERT_TRUE(table.writePhysical(expected.emplace_back(5 + 3 * index), {index}, 0, nullptr));
    EXPECT_EQ(valuesOf(table), expected);
    EXPECT_LE(counting.reads, int(4 * size));
    EXPECT_EQ(counting.get(0x2000, 3), (std::vector<uint8_t>{5, 3, 3}));

    table.writeRaw(4, {1}, 0, nullptr);
    EXPECT_EQ(table.readPhysical({3}, nullptr).value, 15);
    counting.put(0x2000, {6});
    table.writeRaw(3, {9}, 0, nullptr);
    EXPECT_EQ(table.readPhysical({3}, nullptr).value, 16);
}

TEST_F(Axes, OfParametersHaveOneInEachCell) {
    Parameter& oil = qin.add<Parameter>("Oil", DataRef{0x10, 1});
    oil.setScaling({.scale = 2.0});
    ParameterTable& table = qin.add<ParameterTable>();
    table.setParameterIndexes({-1, 0, 99});
    EXPECT_TRUE(table.writeText("14", {1}, 0, nullptr));
    EXPECT_EQ(oil.readRaw({}, nullptr).value, 7);
    EXPECT_EQ(table.readText({1}, nullptr).value, "14");
    EXPECT_EQ(table.readRaw({2}, nullptr).value.tag, TaggedNumber::None);
    EXPECT_FALSE(table.writePhysical(1, {0}, 0, nullptr));
    EXPECT_EQ(table.range({2}, false, nullptr).maximum, 1);
    EXPECT_EQ(table.getDependency(3, nullptr), &oil);
    const Qin copy(qin);
    EXPECT_EQ(copy.at<ParameterTable>(0)->parameterFor({1}), copy.at<Parameter>(0));
}

TEST(TangledDefinitions, AnswerEveryQuestion) {
    for (unsigned seed = 1; seed <= 100; ++seed) {
        SCOPED_TRACE(seed);
        TestDefinition test;
        addTangledItems(test, seed);
        NotificationService service;
        NotificationReceiver receiver;
        receiver.setService(&service);
        for (const QinItem* const item : test.qin.objects()) {
            receiver.watch(*item);
            ASSERT_NO_THROW(askEverything(*item));
            for (uint32_t index = 0; index < item->dimensionCount(nullptr); ++index)
                ASSERT_NO_THROW(askEverything(*item->dimension(index, nullptr)));
        }
    }
}

TEST(AxisTerms, ThatAnOptionTellsCannotBeFixed) {
    Axis axis;
    axis.setFixedStart(100);
    axis.setFixedStep(50);
    EXPECT_EQ(axis.axisValueAt(2, nullptr), 200);
    axis.setSettings({.axisFlags = Axis::bitSet | Axis::startFromOption});
    axis.setFixedStep(2);
    EXPECT_EQ(messageThrownBy<quor::Exception>([&] { axis.setFixedStart(1); }),
              "Cannot set fixed start on Axis that uses a start option");
    axis.setSettings({.axisFlags = Axis::optionsMode});
    EXPECT_EQ(messageThrownBy<quor::Exception>([&] { axis.setFixedStep(1); }),
              "Cannot set fixed offset on Axis that uses a offset option");
}
