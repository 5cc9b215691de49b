/*
 * Checks the table of display types: which features, gauges and sensors each type offers, from
 * which firmware on, and how types are found by id, name or file. Most features are plain values,
 * while a firmware gate is asked with a version. Many expectations list exact ids, so a type that
 * gains or loses a feature by accident, for example through the type it starts from, makes a test
 * fail.
 */
#include "setup/displaytypes/display_type_info.h"

#include <gtest/gtest.h>

#include "setup/displaytypes/display_type_table.h"

namespace {

using Gauges = std::vector<uint16_t>;

// Gives one letter for each version in the order given, so "ny" means that the feature starts with
// the second version.
std::string gateAnswers(const FirmwareGate& gate, std::initializer_list<const char*> versions) {
    std::string answers;
    for (const char* const version : versions) answers += gate.isAvailable(version) ? 'y' : 'n';
    return answers;
}

} // namespace

TEST(DisplayTypeInfo, TypesWithoutDisplaysHaveTheDefaults) {
    const DisplayTypeInfo& unknown = displayTypeInfo(DISPLAY_UNKNOWN);
    EXPECT_EQ(unknown.name, "UNKNOWN");
    EXPECT_EQ(unknown.nScreens, 16u);
    // These ids have no entry of their own. They get the values of the unknown type but keep the
    // id they were asked with, so the answer can't simply be the unknown type itself.
    for (const uint16_t id : {25, 29, 65534}) {
        const DisplayTypeInfo& type = displayTypeInfo(id);
        EXPECT_EQ(type.id, id);
        EXPECT_EQ(type.modelNames, unknown.modelNames);
        EXPECT_EQ(type.supportedGaugeTypes, unknown.supportedGaugeTypes);
        EXPECT_EQ(type.supportedSensorTypes, unknown.supportedSensorTypes);
        EXPECT_FALSE(type.leds);
    }
}

TEST(DisplayTypeInfo, TypesThatStartFromOthersKeepWhatTheyDoNotChange) {
    const DisplayTypeInfo& pellow = displayTypeInfo(DISPLAY_PELLOW_JW1);
    EXPECT_EQ(pellow.name, "Pellow JW1");
    EXPECT_EQ(pellow.shortDescription.text(), "Dash Display");
    EXPECT_TRUE(pellow.hasLogging);
    EXPECT_TRUE(pellow.hasPageSelectA2D);
    EXPECT_EQ(pellow.nCAN, 2);
    EXPECT_TRUE(pellow.cameraGauge.canBeAvailable());

    // The portrait type has its own height and no graph gauge.
    const DisplayTypeInfo& portrait = displayTypeInfo(DISPLAY_OVX_P);
    EXPECT_EQ(portrait.height, 480u);
    EXPECT_TRUE(portrait.hasExportRawSetup);
    EXPECT_FALSE(portrait.hasGraphGauge);
}

TEST(DisplayTypeInfo, GaugesAreOfferedInTheirOrder) {
    // The lists are vectors, so the order counts as well as the contents: a gauge at another
    // position fails the test.
    EXPECT_EQ(displayTypeInfo(DISPLAY_JW24).supportedGaugeTypes,
              (Gauges{5, 6, 7, 28, 9, 12, 13, 4, 3, 2, 1, 14, 8, 15, 23, 11, 16, 10, 38, 39, 31, 25}));
    EXPECT_EQ(
        displayTypeInfo(DISPLAY_WZN_510).supportedGaugeTypes,
        (Gauges{5, 6, 7, 28, 42, 9, 35, 34, 12, 13, 4, 3, 2, 1, 14, 8, 45, 15, 23, 11, 16, 10, 38, 39, 41}));
    EXPECT_EQ(
        displayTypeInfo(DISPLAY_HKVX4).supportedGaugeTypes,
        (Gauges{5, 6, 7, 28, 42, 9, 35, 12, 13, 4, 3, 2, 1, 14, 8, 15, 23, 11, 16, 10, 38, 39, 31, 40, 25}));
}

TEST(DisplayTypeInfo, SensorsFollowTheFeaturesOfTheDisplay) {
    const DisplayTypeInfo& klx = displayTypeInfo(DISPLAY_KLX_JW7);
    EXPECT_EQ(klx.supportedChannelTypes.size(), 12u);
    EXPECT_TRUE(klx.supportsSensor(TID_FUEL));
    EXPECT_FALSE(klx.supportsSensor(TID_TXT_MSG_SSR));

    const DisplayTypeInfo& module = displayTypeInfo(DISPLAY_WZN_700);
    // This is a set, so unlike the gauges above the order of the types doesn't matter.
    EXPECT_EQ(module.supportedChannelTypes,
              (std::set<uint16_t>{101, 120, 123, 125, 126, 131, 192, 242, 252}));
    EXPECT_TRUE(module.supportsSensor(TID_INDEXED_COLOUR_LUT));
    // A default filter type is given even where the display offers no choice of filter types.
    EXPECT_EQ(module.defaultFilterType, TID_LIMIT_FILTER);
    EXPECT_FALSE(module.hasFilterTypes);

    EXPECT_TRUE(displayTypeInfo(DISPLAY_JW6).supportsSensor(TID_CAN_TRANSMIT));
    EXPECT_FALSE(displayTypeInfo(DISPLAY_JW32).supportsSensor(TID_CAN_TRANSMIT));
    EXPECT_TRUE(displayTypeInfo(DISPLAY_JW32).hasFilterTypes);
}

TEST(DisplayTypeInfo, GatesFollowTheFirmware) {
    const DisplayTypeInfo& jw6 = displayTypeInfo(DISPLAY_JW6);
    EXPECT_EQ(gateAnswers(jw6.canTransmitDbc, {"01.99", "02.00"}), "ny");
    // The character between the two numbers is ignored: 01V33 passes the gate that starts at
    // 01.33. 02.00 passes too, because the first number is compared before the second.
    EXPECT_EQ(gateAnswers(jw6.alphaTransparency, {"01.32", "01V33", "02.00"}), "nyy");
    EXPECT_FALSE(jw6.cameraGauge.canBeAvailable());
    // The texts for the user put a placeholder between the numbers, as any character may stand
    // there. A gate without a limit reads as All.
    EXPECT_EQ(jw6.alphaTransparency.description(), "Supported by firmware versions:\n01x33+");
    EXPECT_EQ(jw6.smoothPosition.description(), "Supported by firmware versions:\nAll");

    const DisplayTypeInfo& gt = displayTypeInfo(DISPLAY_WZN_700GT);
    EXPECT_EQ(gateAnswers(gt.canTransmitDbc, {"01.33", "01.34"}), "ny");
    EXPECT_EQ(gt.colourController.requiredVersions(), ">=01?33");
    // All firmware has this feature. The gate's versions are only shown to the user.
    EXPECT_TRUE(displayTypeInfo(DISPLAY_WZN_700).performanceHud.isAvailable("01.00"));

    const DisplayTypeInfo& wide = displayTypeInfo(DISPLAY_WZN_510);
    // The same version can pass one gate of a display and fail another, so each feature has to be
    // asked separately.
    EXPECT_TRUE(wide.osVersion.isAvailable("03.40"));
    EXPECT_FALSE(wide.logicChannelLatchTimeout.isAvailable("03.40"));
}

TEST(DisplayTypeInfo, FeaturesReachTheDisplaysThatHaveThem) {
    using Type = DisplayTypeInfo;
    // Each case names all types that have the feature, not just examples. A type that gains it
    // must be added here, in ascending order, because the loop below collects the ids that way.
    // The lambdas capture nothing, which lets them be stored as plain function pointers.
    const struct {
        const char* feature;
        bool (*isTrueOf)(const Type&);
        std::vector<uint16_t> types;
    } cases[] = {
        {"general settings", [](const Type& type) { return type.hasGeneralSettings; }, {21, 22, 23, 24}},
        {"true colour", [](const Type& type) { return !type.has16BitColour; }, {21, 22, 23, 24}},
        {"XCP", [](const Type& type) { return type.hasXcp; }, {21}},
        {"status frame", [](const Type& type) { return type.hasCanStatusTxId; }, {22, 23}},
        {"reserved ids", [](const Type& type) { return !type.reservedCanIds.empty(); }, {22}},
        {"no input filter", [](const Type& type) { return !type.hasGaugeInputFilter; }, {7, 22}},
        {"serial numbers",
         [](const Type& type) { return type.hasRestrictSetupToSerialNumber.canBeAvailable(); },
         {3, 20, 26}},
        {"camera size",
         [](const Type& type) { return type.cameraWidth == 720 && type.cameraHeight == 480; },
         {9, 14, 15}},
        {"camera modes",
         [](const Type& type) { return type.hasCameraDisplayModes && type.hasCameraMirroring; },
         {9, 14, 15, 24}},
    };
    for (const auto& [feature, isTrueOf, types] : cases) {
        std::vector<uint16_t> found;
        // Visits every id of the range, also those without a display, so the default values are
        // tested as well. Ids above DISPLAY_OVX_P are not reached.
        for (uint16_t id = DISPLAY_UNKNOWN; id <= DISPLAY_OVX_P; ++id)
            if (isTrueOf(displayTypeInfo(id))) found.push_back(id);
        EXPECT_EQ(found, types) << feature;
    }
    EXPECT_EQ(gateAnswers(displayTypeInfo(DISPLAY_MVK4).hasRestrictSetupToSerialNumber, {"25.36", "25.37"}),
              "ny");
}

TEST(DisplayTypeInfo, CanPortsAreCountedFromOneAndMayHaveNames) {
    const DisplayTypeInfo& jw6 = displayTypeInfo(DISPLAY_JW6);
    EXPECT_EQ(jw6.canPortText(0), "Port 1");
    // The argument counts from zero but the text from one, so index 2 is Port 3. A port with a
    // name shows it in parentheses.
    EXPECT_EQ(jw6.canPortText(2), "Port 3 (Model IPC)");
    EXPECT_TRUE(jw6.hasCanPortName(2));
}

TEST(DisplayTypeTable, FindsTypesByNamesAndFiles) {
    EXPECT_EQ(findDisplayTypeById(DISPLAY_KLX_JW7)->name, "KLX JW7");
    // The id has a constant but no table entry, which gives null here and not the default type
    // that displayTypeInfo returns.
    EXPECT_EQ(findDisplayTypeById(DISPLAY_WZN8D), nullptr);
    // Blanks and tabs around the name are ignored.
    EXPECT_EQ(findDisplayTypeByName(" mvk35 \t")->id, DISPLAY_MVK35);
    EXPECT_EQ(findDisplayTypeByName("MVK4v3"), nullptr);
    EXPECT_EQ(findDisplayTypeByExtension("JW6-43")->id, DISPLAY_JW6);
    // An extension may have nothing in common with the name of its type, so neither can be derived
    // from the other.
    EXPECT_EQ(findDisplayTypeByExtension("ux5cf")->name, "OSTREL");
    EXPECT_EQ(findDisplayTypeByExtension(""), nullptr);

    // The type comes from the file name alone, so the dot in the folder setups.jw24 must not
    // count. It may be the last ending or stand before the general one. Longer endings have to be
    // matched whole: mvk35_l isn't MVK35, and wzn700gt isn't the WZN 700.
    const struct {
        const char* path;
        uint16_t type;
    } files[] = {
        {"/setups/monza.jw24.qvn", DISPLAY_JW24},  {"monza.jw24", DISPLAY_JW24},
        {"monza.hvx1.hvx", DISPLAY_HVX1},          {"monza.mvk35_l.qvn", DISPLAY_MVK35_L},
        {"monza.wzn700gt.qvn", DISPLAY_WZN_700GT}, {"monza.txt", DISPLAY_UNKNOWN},
        {"/setups.jw24/monza", DISPLAY_UNKNOWN},   {"monza.qvn", DISPLAY_UNKNOWN},
    };
    for (const auto& [path, type] : files) EXPECT_EQ(displayTypeOfFile(path), type) << path;

    // The extension of each type leads back to this type.
    for (const DisplayTypeTableEntry& entry : displayTypeTable())
        EXPECT_EQ(displayTypeOfFile("monza." + setupExtension(entry.id)), entry.id) << entry.name;
    // The extension comes without a leading dot, so callers put one in front, as the loop above
    // does.
    EXPECT_EQ(setupExtension(DISPLAY_JW24), "jw24.qvn");
    // A type without a table entry has no ending of its own and gets only the general one, from
    // which the type can't be told again.
    EXPECT_EQ(setupExtension(DISPLAY_WZN8D), "qvn");
    EXPECT_EQ(packageExtension(DISPLAY_HVX1), "hvx1.qvnp");
}
