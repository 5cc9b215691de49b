#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "framework/base/can_id.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_outputs.h"
#include "setup/displaytypes/firmware_gate.h"
#include "setup/displaytypes/led_layout.h"
#include "setup/displaytypes/predefined_channel_names.h"
#include "setup/displaytypes/scaled_analogue.h"
#include "setup/store/ids.h"

/// The features of a type of display. The editors offer only what the setup's display can do. Features that
/// depend on the installed firmware have a gate instead of a flag.
struct DisplayTypeInfo {
    struct CanIdRange {
        quor::CanId first;
        quor::CanId last;
    };

    uint16_t id = DISPLAY_UNKNOWN;
    std::string name = "UNKNOWN"; ///< the model's name
    quor::TranslatedText shortDescription;
    std::vector<std::string> modelNames; ///< the names that displays of this type report for themselves
    uint32_t rawSetupTypeIndex = 0;      ///< a number that raw setups for this type contain

    // Screens
    uint32_t width = 320; ///< in pixels
    uint32_t height = 240;
    uint32_t nScreens = 16;
    uint32_t frameBufferCount = 2;
    uint32_t firstMemorySize = 2 << 20; ///< in bytes; the display has two memories for images
    uint32_t secondMemorySize = 24 << 20;
    bool has16BitColour = true;  ///< images have two bytes for each pixel (RGB565) instead of four
    bool hasCoDriver = false;    ///< has screens for a co-driver, with trips and countdowns
    bool hasNoCANScreen = false; ///< has a screen for missing CAN data, and the page "Monitored Channels"
    bool hasEditableScreenSelector = true;
    bool requiresBackgroundColour = false;
    bool may_support_vector_fonts = false;
    bool keepsFontTables = false; ///< setups for this display keep the tables of bitmap fonts
    bool hasNightMode = false;
    bool hasBrightnessInput = false;

    // The inputs that can select the page. Page 1 is selected by the value 1, or by 0 with
    // `hasZeroBasedPageSelect`.
    bool hasPageSelectA2D = false;
    bool hasPageSelectLegacyCAN = false;
    bool hasZeroBasedPageSelect = false;
    bool hasFirmwareDependentPageSelect = true;
    /// The user can choose whether 0 or 1 selects page 1.
    bool hasSelectablePageNumbering = false;

    // Gauges
    bool hasGraphGauge = true;
    bool hasArcGauge = false;
    bool hasBitGauge = false;
    bool hasMenu = false;
    bool hasTextMessage = false;
    bool hasFileExplorerGauge = false;
    bool hasGifSupport = false;
    bool hasGifRepeatCount = false;
    bool hasDirectColourDriveOnTextGauges = false;
    bool hasIndexedColourTable = false;
    bool hasGaugeInputFilter = false;

    // The picture of a `cameraGauge`
    uint16_t cameraWidth = 0; ///< in pixels; 0 if the picture has no fixed size
    uint16_t cameraHeight = 0;
    bool hasCameraDisplayModes = false; ///< the picture can be scaled and cropped
    bool hasCameraMirroring = false;

    // Inputs, outputs and links
    uint32_t nSpeeds = 0; ///< the number of inputs for wheel speeds
    bool hasOdometer = false;
    bool hasButtonSourceCAN = false;
    bool hasUbloxGPS = false; ///< has a GPS receiver, and can also transmit its position
    bool hasEthernet = false; ///< also has a network status
    bool hasEthernetStatusFlag = false;
    bool hasUsbState = false;
    bool hasSDCardState = false;
    bool hasAudioControl = false;
    std::vector<uint16_t> displayInformationTypes; ///< states with a channel, such as the USB state

    // CAN
    uint16_t nCAN = 1; ///< the number of ports, including virtual ones
    /// The names of virtual ports, which lead to a processor inside the display.
    std::map<uint32_t, quor::TranslatedText> canPortNames;
    bool hasCANFD = false;
    bool hasCanTerminationResistor = true;
    bool hasCanRequest = true;
    bool hasCanTransmit = true;
    uint16_t maximumCanTransmitRate = 100; ///< in hertz
    bool hasCANAddressMask = false;
    bool hasXcp = false;
    bool hasCanStatusTxId = false; ///< the user can choose the identifier of the display's status frame
    bool hasObdiiMode = false;
    bool hasDudazCAN = false;
    std::vector<CanIdRange> reservedCanIds; ///< only the display's own channels may receive these

    // Logging, timing and events
    bool hasLogging = false;
    bool hasLapTime = false;
    bool hasConfigurableEvents = true;
    bool hasPerScreenTimerTriggers = true;
    std::set<uint8_t> triggerButtons = {1, 2, 4, 5}; ///< the buttons that can be chosen for triggers
    std::set<uint8_t> triggerKinds = {0, 1, 2};      ///< the ways to press them: click, long click or hold
    std::set<uint8_t> actionButtons = {1, 2, 4, 5};  ///< the buttons that can have an action of their own
    std::set<uint8_t> actionKinds = {0, 1, 2, 4};
    std::set<uint8_t> stopwatchTriggers = {0, 1, 2, 17, 19}; ///< what events can do with a stopwatch
    std::set<uint8_t> countdownTriggers = {0, 1, 2, 3, 4, 17};
    std::set<uint8_t> performanceTimerTriggers = {2};

    // Setups
    uint32_t setupNameLength = 8;    ///< the greatest length of a name; 0 if setups have no names
    bool hasGeneralSettings = false; ///< has the page for `antiAliasingOptions` and `performanceHud`
    bool hasExportRawSetup = false;
    /// Can run model packages.
    bool hasModelProcessor = false;

    // The simulator
    bool usesLegacySimulatorButtonMessages = false;
    std::vector<std::string> simulatorFirmwareNames;

    // The values that the display measures. -1 stands for a missing input.
    std::vector<uint16_t> analogues;
    int32_t thermocoupleAnalogue = -1;
    int32_t batteryAnalogue = -1;
    int32_t internalTempAnalogue = -1;
    ScaledAnalogue::Scale internalTemperatureScale = {0.06262, -20.51};
    std::vector<ScaledAnalogue> scaledAnalogues;
    std::vector<PredefinedLogic> predefinedLogic;

    std::vector<DisplayButton> buttons;
    std::vector<LowSideDriver> lowSideDrivers;
    std::optional<LedLayout> leds;
    /// The event manager's reference to the channel for the LEDs' brightness. 0 for none.
    uint16_t variableLEDBrightnessRID = 0;

    // Features that depend on the firmware
    FirmwareGate beaconTimeout;
    FirmwareGate canTransmitByteAligned = true;
    FirmwareGate canTransmitDbc;
    FirmwareGate cameraGauge;
    FirmwareGate roundTachoSmoothPosition;
    FirmwareGate smoothPosition;
    FirmwareGate flip;
    FirmwareGate markerShape;
    FirmwareGate shapeAngle;
    FirmwareGate limiterMirrorsLeds;
    FirmwareGate gaugeVisibilityInput;
    FirmwareGate onScreenLeds;
    FirmwareGate monitorUsedCanChannels; ///< this and the next two are only offered for the first CAN port
    FirmwareGate monitorAnyCanMessage;
    FirmwareGate configurableNoCanTimeout;
    FirmwareGate alternateGraphics;   ///< for bitmap selectors
    FirmwareGate sensorSupplyControl; ///< also shows the "Power" page
    FirmwareGate performanceHud;
    /// The options for anti-aliasing of lines, shapes and fonts.
    FirmwareGate antiAliasingOptions;
    FirmwareGate alphaTransparency; ///< for images
    FirmwareGate limiterHideThresholds = true;
    FirmwareGate colourController; ///< the colour input and the warnings of all gauges except round tachos
    FirmwareGate transparentMask = true;
    FirmwareGate barFillGradient;
    FirmwareGate barBackgroundGradient;
    FirmwareGate transparentBackground;        ///< for bars and bar tachos
    FirmwareGate furtherTransparentBackground; ///< for round tachos
    FirmwareGate roundTachoGradients;
    FirmwareGate needleFillGradient;
    FirmwareGate shapeFill; ///< gradients and transparency of shapes
    FirmwareGate osVersion;
    FirmwareGate pcbSerialNumber;
    FirmwareGate hasRestrictSetupToSerialNumber; ///< for locked setups
    FirmwareGate roundTachoColourController;
    FirmwareGate hasLogicChannelLatch;
    FirmwareGate logicChannelLatchTimeout;

    // The supported contents of setups. Gauges are listed in the order in which they are offered.
    std::vector<uint16_t> supportedGaugeTypes;
    std::set<uint16_t> supportedSensorTypes;
    std::set<uint16_t> supportedChannelTypes; ///< only for the documentation and test setups
    uint16_t defaultFilterType = TID_AVERAGE;
    bool hasFilterTypes = false;

    PredefinedChannels predefinedChannels{DISPLAY_UNKNOWN};

    bool supportsGauge(uint16_t gaugeType) const;
    bool supportsSensor(uint16_t tid) const { return supportedSensorTypes.contains(tid); }
    /// True if the display itself has a channel of this name.
    bool isPredefinedName(std::string_view channelName) const {
        return predefinedChannels.contains(channelName);
    }

    /// Returns a text such as "Port 3 (Model IPC)". Ports are counted from 0, but shown from 1.
    quor::String canPortText(uint32_t port) const;
    bool hasCanPortName(uint32_t port) const { return canPortNames.contains(port); }
};

/// Returns the features of a type of display, or the defaults for an unknown type.
const DisplayTypeInfo& displayTypeInfo(uint16_t id);
