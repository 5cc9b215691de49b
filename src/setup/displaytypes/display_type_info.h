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

/// All that displays of one type can do, and so what the editors offer for a setup. A display has a feature
/// where its flag is set; where the feature depends on the installed firmware, a gate tells on which.
struct DisplayTypeInfo {
    struct CanIdRange {
        quor::CanId first;
        quor::CanId last;
    };

    uint16_t id = DISPLAY_UNKNOWN;
    std::string name = "UNKNOWN"; ///< of the model
    quor::TranslatedText shortDescription;
    std::vector<std::string> modelNames; ///< as displays of the type report themselves
    uint32_t rawSetupTypeIndex = 0;      ///< the kind of its raw setups

    // Screens
    uint32_t width = 320; ///< in pixels
    uint32_t height = 240;
    uint32_t nScreens = 16;
    uint32_t frameBufferCount = 2;
    uint32_t frameBufferBytes = 0;
    uint32_t firstMemorySize = 2 << 20; ///< of the display's two memories for images, in bytes
    uint32_t secondMemorySize = 24 << 20;
    bool has16BitColour = true;  ///< keeps images with two bytes for a pixel (RGB565) instead of four
    bool hasCoDriver = false;    ///< a co-driver's screens, with trips and countdowns
    bool hasNoCANScreen = false; ///< a screen for missing CAN data, and the "Monitored Channels" for it
    bool hasEditableScreenSelector = true;
    bool requiresBackgroundColour = false;
    bool may_support_vector_fonts = false;
    bool keepsFontTables = false; ///< the tables of bitmap fonts stay in its setups
    bool hasNightMode = false;
    bool hasBrightnessInput = false;

    // How the display is told which page to show. A channel's value 1 selects page 1, but with
    // `hasZeroBasedPageSelect` it is 0, unless that depends on the firmware.
    bool hasPageSelectA2D = false;
    bool hasPageSelectLegacyCAN = false;
    bool hasZeroBasedPageSelect = false;
    bool hasFirmwareDependentPageSelect = true;
    bool hasSelectablePageNumbering = false; ///< the user may choose; the event manager keeps one input alone

    // Gauges
    bool hasGraphGauge = true;
    bool hasArcGauge = false;
    bool hasBitGauge = false;
    bool hasMenu = false;
    bool hasTextHistoryGauge = false;
    bool hasTextMessage = false;
    bool hasFileExplorerGauge = false;
    bool hasGifSupport = false;
    bool hasGifRepeatCount = false;
    bool hasDirectColourDriveOnTextGauges = false;
    bool hasIndexedColourTable = false;
    bool hasGaugeInputFilter = false; ///< wherever there are filters: see `hasFilterTypes`

    // The picture of a `cameraGauge`
    uint16_t cameraWidth = 0; ///< in pixels; 0 where the picture has no fixed size, and so no shape to keep
    uint16_t cameraHeight = 0;
    bool hasCameraDisplayModes = false; ///< it can be scaled and cropped
    bool hasCameraMirroring = false;

    // Inputs, outputs and links
    uint32_t nSpeeds = 0; ///< inputs for wheel speeds
    bool hasOdometer = false;
    bool hasButtonSourceCAN = false;
    bool hasUbloxGPS = false; ///< whose position it can also transmit
    bool hasEthernet = false; ///< and with it a network status
    bool hasEthernetStatusFlag = false;
    bool hasUsbState = false;
    bool hasSDCardState = false;
    bool hasAudioControl = false;
    std::vector<uint16_t> displayInformationTypes; ///< states of the display that have channels

    // CAN
    uint16_t nCAN = 1; ///< ports, the virtual ones among them
    /// Of virtual ports, which lead to a processor inside the display.
    std::map<uint32_t, quor::TranslatedText> canPortNames;
    bool hasCANFD = false;
    bool hasCanTerminationResistor = true;
    bool hasCanRequest = true;
    bool hasCanTransmit = true;
    uint16_t maximumCanTransmitRate = 100; ///< in hertz
    bool hasCANAddressMask = false;
    bool hasXcp = false;           ///< on one of the ports that aren't virtual
    bool hasCanStatusTxId = false; ///< the user chooses the identifier of the display's status frame
    bool hasObdiiMode = false;
    bool hasDudazCAN = false;
    std::vector<CanIdRange> reservedCanIds; ///< which only the display's own channels may receive

    // Logging, timing and events
    bool hasLogging = false;
    bool hasLapTime = false;
    bool hasConfigurableEvents = true;
    bool hasPerScreenTimerTriggers = true;
    std::set<uint8_t> triggerButtons = {1, 2, 4, 5}; ///< buttons that triggers are picked from
    std::set<uint8_t> triggerKinds = {0, 1, 2};      ///< and how each can be pressed: clicked, long or held
    std::set<uint8_t> actionButtons = {1, 2, 4, 5};  ///< buttons that can have an action of their own
    std::set<uint8_t> actionKinds = {0, 1, 2, 4};
    std::set<uint8_t> stopwatchTriggers = {0, 1, 2, 17, 19}; ///< what may start and stop each kind of timer
    std::set<uint8_t> countdownTriggers = {0, 1, 2, 3, 4, 17};
    std::set<uint8_t> performanceTimerTriggers = {2};

    // Setups
    uint32_t setupNameLength = 8;    ///< the longest name; 0 for none
    bool hasGeneralSettings = false; ///< the page for `antiAliasingOptions` and `performanceHud`
    bool hasExportRawSetup = false;
    /// Runs model packages. Also tells whether models can be simulated, and CAN signals be protected.
    bool hasModelProcessor = false;

    // The simulator, whose inputs are the ids and names of `buttons` unless its firmware has others
    bool usesLegacySimulatorButtonMessages = false;
    std::vector<std::string> simulatorFirmwareNames;

    // What the display measures. Channel numbers of analogue inputs are -1 where it hasn't the input.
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
    /// The event manager's reference to the channel that sets the LEDs' brightness; 0 for none.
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
    FirmwareGate monitorUsedCanChannels; ///< this and the next two for each CAN port
    FirmwareGate monitorAnyCanMessage;
    FirmwareGate configurableNoCanTimeout;
    FirmwareGate alternateGraphics;   ///< of bitmap selectors
    FirmwareGate sensorSupplyControl; ///< and with it the "Power" page
    FirmwareGate performanceHud;
    /// Anti-aliasing of lines, shapes and fonts, and smooth arcs. A setup has them off by default.
    FirmwareGate antiAliasingOptions;
    FirmwareGate alphaTransparency; ///< of images
    FirmwareGate limiterHideThresholds = true;
    FirmwareGate colourController; ///< the colour input and the warnings of gauges other than round tachos
    FirmwareGate transparentMask = true;
    FirmwareGate barFillGradient;
    FirmwareGate barBackgroundGradient;
    FirmwareGate transparentBackground;        ///< of all gauges but shapes and the next ones
    FirmwareGate furtherTransparentBackground; ///< of gauges that learnt it later
    FirmwareGate roundTachoGradients;
    FirmwareGate needleFillGradient; ///< all gradients of needles
    FirmwareGate shapeFill;          ///< gradients and transparency of shapes
    FirmwareGate osVersion;
    FirmwareGate pcbSerialNumber;
    FirmwareGate hasRestrictSetupToSerialNumber; ///< of locked setups
    FirmwareGate roundTachoColourController;
    FirmwareGate hasLogicChannelLatch;
    FirmwareGate logicChannelLatchTimeout;

    // What setups may hold: types of gauges in the order in which they are offered, and TIDs of sensors.
    std::vector<uint16_t> supportedGaugeTypes;
    std::set<uint16_t> supportedSensorTypes;
    std::set<uint16_t> supportedChannelTypes; ///< the sensors that new channels can be made with
    uint16_t defaultFilterType = TID_AVERAGE;
    bool hasFilterTypes = false;

    PredefinedChannels predefinedChannels{DISPLAY_UNKNOWN};

    bool supportsGauge(uint16_t gaugeType) const;
    bool supportsSensor(uint16_t tid) const { return supportedSensorTypes.contains(tid); }
    /// Whether the display itself has a channel of that name.
    bool isPredefinedName(std::string_view channelName) const {
        return predefinedChannels.contains(channelName);
    }

    /// Ports count from 0, but users see them from 1: "Port 3 (Model IPC)".
    quor::String canPortText(uint32_t port) const;
    bool hasCanPortName(uint32_t port) const { return canPortNames.contains(port); }
};

/// What is known of a type, made once. A type without displays has the defaults.
const DisplayTypeInfo& displayTypeInfo(uint16_t id);
