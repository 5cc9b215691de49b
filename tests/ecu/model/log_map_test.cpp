/*
 * Checks how a log map shows, edits, steps and stores the means logged in its cells, and how its
 * target map follows it. Cell and target values come from a stand-alone calibration class that
 * remembers one of each, so a test can set them directly and see what was written. The definition
 * resolves the names of maps and parameters, both for the target_map attribute and for references
 * in XML.
 */
#include "ecu/model/log_map.h"

#include <gtest/gtest.h>

#include "ecu/model/map.h"
#include "ecu/model/parameter.h"
#include "ecu/model/test_definition.h"
#include "framework/log_lines.h"
#include "framework/serial/xml/archive_xml.h"

using namespace quorcom;

namespace {

/// A calibration that has the same cell for all log maps and positions.
class LoggingCalibration : public MemoryCalibration {
  public:
    using MemoryCalibration::MemoryCalibration;

    LogMapCell cell;
    TaggedNumber target;

    std::optional<LogMapCell> getLogMapCell(const LogMap&, int, int) const override { return cell; }
    std::optional<TaggedNumber> getLogMapTarget(const LogMap&, int, int) const override { return target; }
    bool setLogMapCell(const LogMap&, int, int, const LogMapCell& written) override {
        cell = written;
        return true;
    }
    bool setLogMapTarget(const LogMap&, int, int, const TaggedNumber& written) override {
        target = written;
        return true;
    }
};

class LogMaps : public testing::Test {
  protected:
    LogMaps() {
        qin.setCalibration(&calibration);
        addMap("Fuel", 4, 3);
        qin.add<Parameter>("Lambda", DataRef{0x10, 1}).setScaling({.scale = 0.5, .fraction = true});
        // Parameter 0 is Lambda with scale 0.5, so its scaling applies to the cells and targets in
        // the tests below.
        logMap.setSettings({.logParameterIndex = 0});
    }

    Map& addMap(const String& name, uint32_t columns, uint32_t rows) {
        Map& map = qin.add<Map>(name, DataRef{0x100, 1});
        map.axis(0).setSize(columns);
        map.axis(1).setSize(rows);
        return map;
    }

    // Must stay ahead of the two members below, whose initializers already use it.
    Qin qin;
    LoggingCalibration calibration{qin};
    LogMap& logMap = qin.add<LogMap>("Log");
};

} // namespace

TEST_F(LogMaps, ShowCellsThatHaveSamples) {
    EXPECT_EQ(logMap.shape(nullptr), (Dimensions{4, 3}));
    calibration.cell = {7, 2, 0};
    EXPECT_EQ(logMap.readPhysical({1, 1}, nullptr).value, 3.5);
    EXPECT_EQ(logMap.readText({1, 1}, nullptr).value, "3.5");
    // Writing stores 4 / 0.5 as 8 but leaves the cell without samples, so it then reads as empty
    // although it holds a value.
    EXPECT_TRUE(logMap.writeText("4", {1, 1}, 0, nullptr));
    EXPECT_EQ(calibration.cell.value, 8);
    EXPECT_EQ(logMap.readPhysical({1, 1}, nullptr).value.tag, TaggedNumber::None);
    EXPECT_EQ(logMap.readText({1, 1}, nullptr).value, "");
}

TEST_F(LogMaps, StepTheMeanOfACellInTheirParametersType) {
    // Lambda's raw type is a whole number, so 7.5 is first cut to 7 and then stepped. With no
    // parameter set, the value comes back unchanged.
    EXPECT_EQ(logMap.stepRaw(7.5F, 0, {1, 1}, nullptr), 7);
    EXPECT_EQ(logMap.stepRaw(7.5F, 1, {1, 1}, nullptr), 8);
    logMap.setSettings({});
    EXPECT_EQ(logMap.stepRaw(0.1, 1, {1, 1}, nullptr), 0.1);
}

TEST_F(LogMaps, TakeTargetsFromAMapOfTheirShape) {
    const Map& wanted = addMap("Wanted", 4, 3);
    addMap("Narrow", 4, 2);
    const LogMapTarget& target = *qin.find<LogMapTarget>("log");
    EXPECT_TRUE(target.writePhysical(3.0, {1, 2}, 0, nullptr));
    // Without a target map the value goes to the calibration, as 3 / 0.5.
    EXPECT_EQ(calibration.target, 6);

    logMap.setAttribute("target_map", "wanted");
    EXPECT_TRUE(target.writePhysical(9.0, {1, 2}, 0, nullptr));
    EXPECT_EQ(wanted.readRaw({1, 2}, nullptr).value, 9);
    const Qin copy(qin);
    // The target in a copied definition must refer to the copy's own map, not to the one it was
    // copied from.
    EXPECT_EQ(copy.at<LogMapTarget>(0)->targetMap(), copy.at<Map>(1));

    LogLines log;
    logMap.setAttribute("target_map", "Narrow");
    const std::string line = log.lines.at(0);
    EXPECT_TRUE(line.ends_with("LogMapTarget: Target map 'Narrow' axis 1 size does not match log map 'Log'."))
        << line;
    // A map of another shape is not used, so the target held by the calibration shows again: 6 *
    // 0.5 is 3.
    EXPECT_EQ(target.readPhysical({1, 2}, nullptr).value, 3);

    logMap.setAttribute("target_map", "Wanted");
    qin.deleteItems(ItemKind::Map);
    EXPECT_EQ(target.targetMap(), nullptr);
}

TEST_F(LogMaps, TravelAsXmlByNames) {
    qin.add<Parameter>("Water").setOldNames({"Coolant"});
    // Three settings are out of range on purpose. They come out as 0 ms, 100 percent and the
    // bell-shaped filter.
    logMap.setSettings({.logParameterIndex = 0,
                        .removeTimeMs = -5,
                        .tertiary = {1, 0.1, 90},
                        .siteAccuracyPercent = 250,
                        .filterType = LogMapFilter(7)});
    quor::ArchiveXml stored(quor::ArchiveMode::Store);
    logMap.serializeXml(stored);
    // Loads into a new log map of the same definition, where names in the XML are turned back into
    // indices.
    const auto read = [&](const std::string& xml) {
        quor::ArchiveXml archive(quor::ArchiveMode::Load);
        archive.parseBytes(xml);
        LogMap again(&qin);
        again.serializeXml(archive);
        return again;
    };
    const std::string xml = stored.toStdString();
    for (const char* part : {R"(remove_time_ms="0")", R"(site_accuracy_percent="100")",
                             R"(filter_type="Bell Shaped")", R"(secondary_param="" tertiary_param="Water")"})
        EXPECT_NE(xml.find(part), xml.npos) << xml;
    EXPECT_EQ(read(xml).settings(), logMap.settings());
    EXPECT_EQ(read(xml).uuid + read(xml).name(), logMap.uuid + "Log");
    // An unknown map name gives index -1. "coolant" finds parameter 1 through its old name, in
    // spite of the different case.
    EXPECT_EQ(read(R"(<logmap map_base="Gone" log_param="coolant" filter_type="bell shaped"/>)").settings(),
              (LogMap::Settings{
                  .baseMapIndex = -1, .logParameterIndex = 1, .filterType = LogMapFilter::BellShaped}));
}
