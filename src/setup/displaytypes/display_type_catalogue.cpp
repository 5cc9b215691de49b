/*
 * Fills in a DisplayTypeInfo with the name, screen size and features of a display.
 * describeDisplayType finds the id in the descriptions table and calls the function beside it,
 * which writes to the object through the small helpers at the top. Some functions first call
 * another one as their base and then overwrite or extend what it has set, so the order of the
 * calls within them matters. A field that a description doesn't mention keeps the value it had
 * before. Features that depend on the firmware go through require, the others are set directly.
 */
#include "setup/displaytypes/display_type_catalogue.h"

#include <algorithm>
#include <cstdlib>
#include <initializer_list>

// A value marked "chosen" is likely, but hasn't been confirmed on a display.

namespace {

using Type = DisplayTypeInfo;

// A description with a base calls this after the base, so that its own name replaces the inherited
// one.
void setModel(Type& type, const char* name, const char* shortDescription) {
    type.name = name;
    type.shortDescription = shortDescription;
}

void setScreens(Type& type, uint32_t width, uint32_t height, uint32_t count) {
    type.width = width;
    type.height = height;
    type.nScreens = count;
}

// Sets the size of each of the two memories for images. Images then have four bytes for each pixel.
void setImageMemory(Type& type, uint32_t bytes) {
    type.has16BitColour = false;
    type.firstMemorySize = bytes;
    type.secondMemorySize = bytes;
    // Needs the screen size, so setScreens has to run first, and a later change of the size
    // wouldn't update the count. The division rounds down: 512 MiB at 800 x 480 is 536870912 /
    // 1536000, which gives 349 buffers.
    type.frameBufferCount = bytes / (type.width * type.height * 4);
}

// Without arguments the size is set to 0 x 0, which stands for a picture that has no fixed size.
void addCamera(Type& type, uint16_t width = 0, uint16_t height = 0) {
    type.cameraGauge = true;
    type.cameraWidth = width;
    type.cameraHeight = height;
    type.hasCameraDisplayModes = true; // chosen
    type.hasCameraMirroring = true;    // chosen
}

// Takes pointers to bool members, so a misspelt name or a FirmwareGate in the list doesn't
// compile. Flags that aren't in the list keep their values, so several calls add up, also across a
// base and the descriptions built on it.
void enable(Type& type, std::initializer_list<bool Type::*> features) {
    for (const auto feature : features) type.*feature = true;
}

// Writes false whatever the flag held before. To switch off something that a base has enabled, the
// call has to come after that of the base.
void disable(Type& type, std::initializer_list<bool Type::*> features) {
    for (const auto feature : features) type.*feature = false;
}

// Gives all listed gates the same condition. The conditions differ between displays even for the
// same gate: alternateGraphics has ">=25?34" for the MVK4, ">=25?30" for the HVX2 and ">=15?30"
// for the steering wheels. A condition can't simply be copied from one description to another.
void require(Type& type, const char* firmwareVersions, std::initializer_list<FirmwareGate Type::*> gates) {
    for (const auto gate : gates) (type.*gate).setVersions(firmwareVersions);
}

void jw24(Type& type) {
    setModel(type, "JW24", "Driver / Co-Driver Display");
    setScreens(type, 640, 480, 16);
    type.nSpeeds = 4;
    enable(type, {&Type::hasCoDriver, &Type::hasTextMessage, &Type::hasBitGauge, &Type::hasMenu,
                  &Type::hasOdometer, &Type::hasLapTime});
}

void jw25(Type& type) {
    setModel(type, "JW25", "Driver / Co-Driver Display");
    setScreens(type, 320, 240, 16);
    type.nSpeeds = 4;
    enable(type, {&Type::hasCoDriver, &Type::hasTextMessage, &Type::hasPageSelectA2D,
                  &Type::hasPageSelectLegacyCAN, &Type::hasBitGauge, &Type::hasMenu, &Type::hasOdometer,
                  &Type::hasButtonSourceCAN, &Type::hasLapTime});
}

void mvk4(Type& type) {
    setModel(type, "MVK4", "Driver Dash Display");
    setScreens(type, 480, 272, 100);
    type.nSpeeds = 2;
    // This list is separate from the name that setModel sets, as one display type can cover
    // several models.
    type.modelNames = {"MVK4", "MVK4v3"};
    enable(type, {&Type::hasCoDriver, &Type::hasTextMessage, &Type::hasBrightnessInput,
                  &Type::hasZeroBasedPageSelect, &Type::hasArcGauge, &Type::hasBitGauge, &Type::hasMenu,
                  &Type::hasOdometer, &Type::hasLogging, &Type::hasLapTime});
    type.hasLogicChannelLatch = true;
    require(type, ">=25?34", {&Type::alternateGraphics});
    require(type, ">=25?37", {&Type::pcbSerialNumber});
    require(type, ">=25?37", {&Type::hasRestrictSetupToSerialNumber}); // chosen
}

void jw34(Type& type) {
    setModel(type, "JW34", "Driver / Co-Driver Display");
    setScreens(type, 800, 480, 100);
    type.nSpeeds = 4;
    type.nCAN = 2;
    // The JW35 has the same three numbers, but sets them itself. A change here doesn't reach it.
    type.thermocoupleAnalogue = 12;
    type.internalTempAnalogue = 13;
    type.batteryAnalogue = 14;
    enable(type,
           {&Type::hasCoDriver, &Type::hasTextMessage, &Type::may_support_vector_fonts,
            &Type::hasPageSelectA2D, &Type::hasPageSelectLegacyCAN, &Type::hasZeroBasedPageSelect,
            &Type::hasBitGauge, &Type::hasMenu, &Type::hasGifSupport, &Type::hasDirectColourDriveOnTextGauges,
            &Type::hasOdometer, &Type::hasButtonSourceCAN, &Type::hasEthernetStatusFlag, &Type::hasLogging});
}

void jw35(Type& type) {
    setModel(type, "JW35", "Driver / Co-Driver Display");
    setScreens(type, 640, 480, 24);
    type.nSpeeds = 4;
    type.thermocoupleAnalogue = 12;
    type.internalTempAnalogue = 13;
    type.batteryAnalogue = 14;
    enable(type, {&Type::hasCoDriver, &Type::hasTextMessage, &Type::hasPageSelectLegacyCAN,
                  &Type::hasZeroBasedPageSelect, &Type::hasBitGauge, &Type::hasMenu, &Type::hasOdometer,
                  &Type::hasButtonSourceCAN, &Type::hasLogging, &Type::hasLapTime});
    type.hasLogicChannelLatch = true;
}

// The WZN8, WZN8D and WZN8E have similar descriptions, but none is the base of another, so a
// change to one has to be repeated where it applies. They differ in details: the WZN8E, for
// example, leaves hasConfigurableEvents as it was, while the other two switch it off.
void wzn8(Type& type) {
    setModel(type, "WZN8", "Display Module");
    setScreens(type, 480, 272, 100);
    type.nSpeeds = 2;
    enable(type, {&Type::hasNoCANScreen, &Type::keepsFontTables, &Type::hasBrightnessInput,
                  &Type::hasZeroBasedPageSelect, &Type::hasBitGauge, &Type::hasMenu});
    disable(type, {&Type::hasCanTerminationResistor, &Type::hasCanRequest, &Type::hasConfigurableEvents});
}

void wzn8d(Type& type) {
    setModel(type, "WZN8D", "Display Module");
    setScreens(type, 480, 272, 100);
    enable(type, {&Type::hasNoCANScreen, &Type::hasBrightnessInput});
    disable(type, {&Type::hasCanTerminationResistor, &Type::hasCanRequest, &Type::hasConfigurableEvents});
}

void klxJw7(Type& type) {
    setModel(type, "KLX JW7", "Dash Display");
    setScreens(type, 800, 480, 6);
    type.nCAN = 2;
    type.modelNames = {"KLX_JW"};
    enable(type, {&Type::hasNightMode, &Type::hasArcGauge, &Type::hasOdometer, &Type::hasUbloxGPS,
                  &Type::hasCANAddressMask, &Type::hasObdiiMode, &Type::hasDudazCAN, &Type::hasLogging,
                  &Type::hasLapTime, &Type::usesLegacySimulatorButtonMessages});
    disable(type, {&Type::hasEditableScreenSelector, &Type::hasConfigurableEvents,
                   &Type::hasPerScreenTimerTriggers});
    type.hasLogicChannelLatch = true;
    type.countdownTriggers = {0, 1, 2, 17};
}

// Also the base of pellowJw1 and hkvx1. Whatever changes here, such as the number of CAN ports or
// the size of the camera picture, changes for these two displays as well.
void jw32(Type& type) {
    setModel(type, "JW32", "Driver / Co-Driver Display");
    setScreens(type, 800, 480, 100);
    type.nCAN = 2;
    enable(type,
           {&Type::hasCoDriver, &Type::hasTextMessage, &Type::may_support_vector_fonts,
            &Type::hasPageSelectA2D, &Type::hasPageSelectLegacyCAN, &Type::hasZeroBasedPageSelect,
            &Type::hasBitGauge, &Type::hasMenu, &Type::hasGifSupport, &Type::hasDirectColourDriveOnTextGauges,
            &Type::hasOdometer, &Type::hasButtonSourceCAN, &Type::hasLapTime});
    addCamera(type, 720, 480); // chosen
}

void fz10(Type& type) {
    setModel(type, "FZ10", "Driver Display Logger");
    setScreens(type, 640, 480, 16);
    enable(type, {&Type::hasTextMessage, &Type::hasZeroBasedPageSelect, &Type::hasBitGauge, &Type::hasMenu,
                  &Type::hasOdometer, &Type::hasLapTime});
}

void jw23(Type& type) {
    setModel(type, "JW23", "Dash Display");
    setScreens(type, 640, 480, 16);
    enable(type, {&Type::hasTextMessage, &Type::hasBitGauge, &Type::hasMenu, &Type::hasOdometer});
}

void hvx1(Type& type) {
    setModel(type, "HVX1", "Driver Display");
    setScreens(type, 480, 320, 100);
    type.rawSetupTypeIndex = 1;
    enable(type, {&Type::hasBrightnessInput, &Type::hasZeroBasedPageSelect, &Type::hasBitGauge,
                  &Type::hasMenu, &Type::hasExportRawSetup});
    disable(type, {&Type::hasGraphGauge});
}

void wzn8e(Type& type) {
    setModel(type, "WZN8E", "Display Module");
    setScreens(type, 480, 272, 100);
    enable(type,
           {&Type::hasCoDriver, &Type::hasNoCANScreen, &Type::keepsFontTables, &Type::hasBrightnessInput});
    disable(type, {&Type::hasCanTerminationResistor, &Type::hasCanRequest});
}

void pellowJw1(Type& type) {
    // Starts from the complete JW32, including its camera. The lines below replace the name and
    // add logging. If this call came last, it would put the name of the JW32 back.
    jw32(type);
    setModel(type, "Pellow JW1", "Dash Display");
    type.modelNames = {"JW1"};
    enable(type, {&Type::hasLogging});
}

void hkvx1(Type& type) {
    jw32(type);
    setModel(type, "HKVX1", "Driver / Co-Driver Display");
    type.rawSetupTypeIndex = 1;
    enable(type, {&Type::hasBrightnessInput, &Type::hasExportRawSetup});
}

// Repeats the values of hvx1 instead of using it as a base, so a change that is meant for both
// displays has to be made twice. Beyond the HVX1, this one has direct colour drive on text gauges,
// the latch of logic channels and the gate for alternate graphics.
void hvx2(Type& type) {
    setModel(type, "HVX2", "Driver Display");
    setScreens(type, 480, 320, 100);
    type.rawSetupTypeIndex = 1;
    enable(type, {&Type::hasBrightnessInput, &Type::hasZeroBasedPageSelect, &Type::hasBitGauge,
                  &Type::hasMenu, &Type::hasDirectColourDriveOnTextGauges, &Type::hasExportRawSetup});
    disable(type, {&Type::hasGraphGauge});
    type.hasLogicChannelLatch = true;
    require(type, ">=25?30", {&Type::alternateGraphics});
}

void hkvx4(Type& type) {
    setModel(type, "HKVX4", "Driver / Co-Driver Display");
    setScreens(type, 1280, 720, 100);
    type.nCAN = 2;
    // The internal temperature has number 1 here, not 13 as on the JW34 and JW35. Numbers for the
    // thermocouple and the battery aren't set for this display.
    type.internalTempAnalogue = 1;
    type.internalTemperatureScale = {1, 0};
    type.displayInformationTypes = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
    enable(type,
           {&Type::hasCoDriver, &Type::hasTextMessage, &Type::may_support_vector_fonts,
            &Type::hasBrightnessInput, &Type::hasZeroBasedPageSelect, &Type::hasArcGauge, &Type::hasBitGauge,
            &Type::hasMenu, &Type::hasFileExplorerGauge, &Type::hasGifSupport, &Type::hasGifRepeatCount,
            &Type::hasDirectColourDriveOnTextGauges, &Type::hasOdometer, &Type::hasButtonSourceCAN,
            &Type::hasUsbState, &Type::hasSDCardState, &Type::hasAudioControl, &Type::hasLapTime});
    type.hasLogicChannelLatch = true;
    type.roundTachoSmoothPosition = true;
    type.smoothPosition = true;
}

void mvk35(Type& type) {
    setModel(type, "MVK35", "Compact Display");
    setScreens(type, 320, 480, 100);
    enable(type,
           {&Type::hasBrightnessInput, &Type::hasZeroBasedPageSelect, &Type::hasBitGauge, &Type::hasMenu});
    disable(type, {&Type::hasGraphGauge});
    type.hasLogicChannelLatch = true;
}

void mvk35Landscape(Type& type) {
    // Takes all features from the portrait version, then swaps the sides of the screen from 320 x
    // 480 to 480 x 320. Both calls below have to follow this one, or the portrait values would
    // win.
    mvk35(type);
    setModel(type, "MVK35_L", "Compact Display (Landscape)");
    setScreens(type, 480, 320, 100);
}

// Sets the common features of the displays in steering wheels.
void wheel43(Type& type) {
    // No name is set here, so each description that uses this base has to call setModel itself.
    setScreens(type, 800, 480, 100);
    enable(type,
           {&Type::hasCoDriver, &Type::hasTextMessage, &Type::hasBrightnessInput, &Type::hasArcGauge,
            &Type::hasBitGauge, &Type::hasMenu, &Type::hasOdometer, &Type::hasLogging, &Type::hasLapTime});
    type.hasLogicChannelLatch = true;
    require(type, ">=15?30", {&Type::alternateGraphics});
    require(type, ">=15?37", {&Type::pcbSerialNumber});
    require(type, ">=15?37", {&Type::hasRestrictSetupToSerialNumber}); // chosen
}

void qhw43(Type& type) {
    wheel43(type);
    setModel(type, "QHW-43", "QUOR / Harvan Wheel");
    type.variableLEDBrightnessRID = 2;
    require(type, ">=15?39", {&Type::beaconTimeout});
}

// Sets the common features of the displays with the hardware of the JW6.
void jw6Family(Type& type) {
    // The size has to be known before the image memory is set in the next line. All displays built
    // on this base keep 800 x 480, so the number of frame buffers stays right for them. One with
    // another size would have to call setImageMemory again.
    setScreens(type, 800, 480, 100);
    setImageMemory(type, 512u << 20);
    type.variableLEDBrightnessRID = 2;
    enable(type, {&Type::may_support_vector_fonts, &Type::hasBrightnessInput,
                  &Type::hasSelectablePageNumbering, &Type::hasArcGauge, &Type::hasBitGauge,
                  &Type::hasDirectColourDriveOnTextGauges, &Type::hasIndexedColourTable, &Type::hasCANFD});
    type.smoothPosition = true;
    type.roundTachoSmoothPosition = true;
    // This and antiAliasingOptions are firmware gates too, but are set to true without a version.
    // The JW6 and WZN-700GT leave them like this, while wzn700 gives them a condition afterwards.
    type.performanceHud = true;
    type.antiAliasingOptions = true;
    require(type, ">=01?30", {&Type::flip});
    require(
        type, ">=01?33",
        {&Type::alphaTransparency, &Type::limiterHideThresholds, &Type::colourController,
         &Type::transparentMask, &Type::barFillGradient, &Type::barBackgroundGradient,
         &Type::transparentBackground, &Type::gaugeVisibilityInput, &Type::markerShape, &Type::shapeAngle});
    require(type, ">=01?34",
            {&Type::furtherTransparentBackground, &Type::roundTachoColourController,
             &Type::roundTachoGradients, &Type::needleFillGradient, &Type::shapeFill});
}

void jw6(Type& type) {
    // Brings in the screen, the image memory and the gates with their versions. The lines below
    // add what the JW6 has beyond the WZN-700 displays, which share this base, such as the third
    // CAN port, logging and the model processor.
    jw6Family(type);
    setModel(type, "JW6", "QUOR Dash Display");
    type.nSpeeds = 4;
    type.nCAN = 3;
    type.modelNames = {"JW6", "JW6-43"};
    type.canPortNames = {{2, "Model IPC"}};
    enable(type, {&Type::hasCoDriver, &Type::hasTextMessage, &Type::hasZeroBasedPageSelect, &Type::hasMenu,
                  &Type::hasGifSupport, &Type::hasGifRepeatCount, &Type::hasOdometer, &Type::hasEthernet,
                  &Type::hasLogging, &Type::hasLapTime, &Type::hasModelProcessor});
    enable(type, {&Type::hasXcp}); // chosen
    disable(type, {&Type::hasFirmwareDependentPageSelect});
    type.hasLogicChannelLatch = true;
    require(type, ">=02?00", {&Type::canTransmitDbc, &Type::sensorSupplyControl});
}

void wzn700Family(Type& type) {
    // Second of two layers: jw6Family describes the hardware, and this function adds what the
    // WZN-700 and WZN-700GT have in common. A change here reaches only these two, a change in
    // jw6Family reaches the JW6 as well.
    jw6Family(type);
    enable(type, {&Type::hasNoCANScreen});
    enable(type, {&Type::hasCanStatusTxId}); // chosen
    disable(type, {&Type::hasCanTerminationResistor, &Type::hasCanRequest});
    // These three are gates that are set without a version. The WZN-700GT keeps them so, and
    // wzn700 gives each of them a condition.
    type.monitorUsedCanChannels = true;
    type.monitorAnyCanMessage = true;
    type.configurableNoCanTimeout = true;
}

void wzn700(Type& type) {
    wzn700Family(type);
    setModel(type, "WZN-700", "Display Module");
    disable(type, {&Type::hasGraphGauge, &Type::hasConfigurableEvents});
    type.reservedCanIds = {{ledColoursCanId, ledColoursCanId}}; // chosen
    // Only the presence of the environment variable counts, not its value, so even "0" turns the
    // feature on. It is read again each time the type is described.
    type.hasCanTransmit = std::getenv("QVN_ENABLE_WZN700_CAN_TX_UI") != nullptr;
    // Has to come after wzn700Family. In the opposite order, the plain true from the bases would
    // be assigned last, on top of these conditions.
    require(type, ">=01?22", {&Type::monitorUsedCanChannels, &Type::monitorAnyCanMessage});
    require(type, ">=01?30",
            {&Type::configurableNoCanTimeout, &Type::performanceHud, &Type::antiAliasingOptions});
}

void wzn700Gt(Type& type) {
    // Unlike the WZN-700, this display doesn't switch off hasGraphGauge and hasConfigurableEvents,
    // and it gives no versions for the gates that the two bases have set to true.
    wzn700Family(type);
    setModel(type, "WZN-700GT", "Display Module");
    type.nCAN = 2;
    enable(type, {&Type::hasCoDriver, &Type::hasMenu, &Type::hasGifSupport, &Type::hasGifRepeatCount,
                  &Type::hasOdometer, &Type::hasEthernet});
    type.hasLogicChannelLatch = true;
    require(type, ">=01?34", {&Type::canTransmitDbc});
}

void wzn510(Type& type) {
    setModel(type, "WZN-510", "Display Module");
    setScreens(type, 1920, 720, 100);
    type.nCAN = 2;
    type.variableLEDBrightnessRID = 2;
    // 2 GiB at 1920 x 720 is 2147483648 / 5529600, which gives 388 frame buffers. The suffix u is
    // needed because 2 GiB is more than a signed 32-bit int can hold.
    setImageMemory(type, 2u << 30);
    enable(type, {&Type::hasCoDriver, &Type::hasNoCANScreen, &Type::may_support_vector_fonts,
                  &Type::hasBrightnessInput, &Type::hasArcGauge, &Type::hasBitGauge, &Type::hasGifSupport,
                  &Type::hasGifRepeatCount, &Type::hasDirectColourDriveOnTextGauges, &Type::hasOdometer,
                  &Type::hasButtonSourceCAN, &Type::hasEthernet, &Type::hasSDCardState, &Type::hasCANFD,
                  &Type::hasLapTime});
    disable(type, {&Type::hasCanTerminationResistor, &Type::hasCanRequest});
    type.hasLogicChannelLatch = true;
    addCamera(type); // chosen: the picture has no fixed size
    type.roundTachoSmoothPosition = true;
    type.smoothPosition = true;
    // Many of these gates also appear in jw6Family, but with other versions: markerShape has
    // ">=01?33" there and ">=03?32" here. This is why the display lists its gates itself instead
    // of sharing them. Some gates from there, such as alphaTransparency, aren't set here at all.
    require(type, ">=03?32",
            {&Type::markerShape, &Type::shapeAngle, &Type::limiterMirrorsLeds, &Type::gaugeVisibilityInput});
    require(type, ">=03?33", {&Type::onScreenLeds});
    require(type, ">=03?40", {&Type::osVersion});
    require(
        type, ">=03?41",
        {&Type::antiAliasingOptions, &Type::colourController, &Type::transparentMask, &Type::barFillGradient,
         &Type::barBackgroundGradient, &Type::transparentBackground, &Type::flip});
    require(type, ">=03?42",
            {&Type::logicChannelLatchTimeout, &Type::furtherTransparentBackground,
             &Type::roundTachoColourController, &Type::roundTachoGradients, &Type::needleFillGradient});
    require(type, ">=03?43", {&Type::shapeFill});
}

void hfrw43(Type& type) {
    wheel43(type);
    setModel(type, "HFRW-43", "Harvan France Wheel");
    // Apart from the name, this value is what sets the wheel apart from the QHW-43, which has 2.
    // It also has no condition for beaconTimeout.
    type.variableLEDBrightnessRID = 10;
}

void ovxLandscape(Type& type) {
    setModel(type, "OVX-L", "Orrin Display Unit (Landscape)");
    setScreens(type, 480, 320, 100);
    type.rawSetupTypeIndex = 1;
    enable(type, {&Type::hasCoDriver, &Type::hasBrightnessInput, &Type::hasZeroBasedPageSelect,
                  &Type::hasBitGauge, &Type::hasMenu, &Type::hasDirectColourDriveOnTextGauges,
                  &Type::hasOdometer, &Type::hasLapTime, &Type::hasExportRawSetup});
    disable(type, {&Type::hasGraphGauge});
    type.hasLogicChannelLatch = true;
    // Set without a version, unlike on the HVX2, where the same gate has a condition.
    type.alternateGraphics = true;
}

void ovxPortrait(Type& type) {
    // Uses the landscape version as its base, so its features are edited there. Only the name and
    // the swapped screen size are its own.
    ovxLandscape(type);
    setModel(type, "OVX-P", "Orrin Display Unit (Portrait)");
    setScreens(type, 320, 480, 100);
}

void testDisplay(Type& type) {
    setModel(type, "TEST", "");
    setScreens(type, 800, 480, 2);
    type.nCAN = 2;
    enable(type, {&Type::hasBitGauge, &Type::hasMenu});
}

// Connects each id with its function. A new display needs a function above and a row here; without
// the row, describeDisplayType would leave its object unchanged. The order of the rows doesn't
// matter as long as each id appears once. If an id appeared twice, both functions would run, and
// the later row would overwrite values of the earlier one.
constexpr struct {
    uint16_t id;
    void (*describe)(Type& type);
} descriptions[] = {
    {DISPLAY_JW24, jw24},
    {DISPLAY_JW25, jw25},
    {DISPLAY_MVK4, mvk4},
    {DISPLAY_JW34, jw34},
    {DISPLAY_JW35, jw35},
    {DISPLAY_WZN8, wzn8},
    {DISPLAY_WZN8D, wzn8d},
    {DISPLAY_KLX_JW7, klxJw7},
    {DISPLAY_JW32, jw32},
    {DISPLAY_FZ10, fz10},
    {DISPLAY_JW23, jw23},
    {DISPLAY_HVX1, hvx1},
    {DISPLAY_WZN8E, wzn8e},
    {DISPLAY_PELLOW_JW1, pellowJw1},
    {DISPLAY_HKVX1, hkvx1},
    {DISPLAY_HVX2, hvx2},
    {DISPLAY_HKVX4, hkvx4},
    {DISPLAY_MVK35, mvk35},
    {DISPLAY_MVK35_L, mvk35Landscape},
    {DISPLAY_QHW_43, qhw43},
    {DISPLAY_JW6, jw6},
    {DISPLAY_WZN_700, wzn700},
    {DISPLAY_WZN_700GT, wzn700Gt},
    {DISPLAY_WZN_510, wzn510},
    {DISPLAY_HFRW_43, hfrw43},
    {DISPLAY_OVX_L, ovxLandscape},
    {DISPLAY_OVX_P, ovxPortrait},
    {DISPLAY_TEST, testDisplay},
};

} // namespace

// The caller has to set type.id before, as it selects the description. None of the functions
// changes the id. For an id that isn't in the table, nothing is written, and the object keeps the
// values with which it came.
void describeDisplayType(DisplayTypeInfo& type) {
    for (const auto& [id, describe] : descriptions)
        if (id == type.id) describe(type);
}

uint16_t lastDisplayType() {
    uint16_t last = 0;
    // Leaves out the test display, so its id doesn't count even if it is the highest. A new row in
    // the table is taken into account without a change here.
    for (const auto& description : descriptions)
        if (description.id != DISPLAY_TEST) last = std::max(last, description.id);
    return last;
}
