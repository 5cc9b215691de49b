#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

namespace qtr {
class LogChannelInfo;
}

namespace qtr::stf {

/// A channel that is compared with a threshold.
struct LoggerCondition {
    std::shared_ptr<LogChannelInfo> channel; ///< null for no condition
    uint8_t comparator = 0;                  ///< 0 for none
    double threshold = 0;                    ///< a physical value
    uint64_t bitMask = 0;

    bool operator==(const LoggerCondition&) const = default;
};

/// Determines when one of a logger's lights is on.
struct LightRule {
    bool isInUse = false;
    LoggerCondition first;
    int32_t logic = 0; ///< how both conditions combine
    LoggerCondition second;

    bool operator==(const LightRule&) const = default;
};

/// The options of a logger, with the defaults of a new setup. Loggers of the XQ1 family and of the XQ99
/// family each use some of them.
struct LoggerOptions {
    struct CanBus {
        uint8_t timing0 = 0, timing1 = 0; ///< the XQ99 family has only the first, as 0 or 1
        bool isLittleEndian = false;      ///< only in the XQ1 family
        uint16_t rateCode = 0;            ///< only in the XQ99 family
        uint16_t identifier = 1408;       ///< only in the XQ99 family

        bool operator==(const CanBus&) const = default;
    };

    bool optionFlag = false;
    std::array<CanBus, 2> buses;
    /// In the XQ1 family, the type of the serial port and the size of the telemetry. In the XQ99 family,
    /// settings of inputs with the type 4.
    uint8_t settingA = 0, settingC = 11;
    LoggerCondition zeroTrigger;

    // The XQ1 family

    uint32_t telemetryBaud = 9600;
    uint32_t canOutputId = 0; ///< bit 29 is set for an extended identifier
    int32_t bridgeLow = 0, bridgeHigh = 0;
    bool listensOnly = false, outputsInternals = false;
    bool usesOutsideBeacon = false, usesGpsCanBeacon = false;
    uint16_t beaconMask = 5000;
    std::array<LightRule, 2> twoLightRules;

    // The XQ99 family

    bool secondOptionFlag = false;
    uint8_t settingB = 0, settingD = 11; ///< settings of inputs with the type 5
    bool areOptionsOn = true;
    std::array<bool, 6> optionFlags{};
    std::vector<LightRule> lightRules;

    bool operator==(const LoggerOptions&) const = default;
};

} // namespace qtr::stf
