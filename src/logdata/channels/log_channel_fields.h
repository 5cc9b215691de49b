#pragma once

#include <cstdint>
#include <memory>

#include "framework/base/date_time.h"
#include "framework/base/enum_traits.h"
#include "framework/base/uuid.h"
#include "framework/units/unit_id.h"
#include "logdata/channels/formatter.h"
#include "logdata/channels/log_rate.h"
#include "logdata/channels/raw_sample_layout.h"

namespace quor {
class Archive;
}

namespace qtr {

class LogChannelInfo;

enum class FilterKind : int32_t { None, Average, Lowpass, Highpass, Bandpass, Bandstop, Gaussian };
enum class DeclickKind : int32_t { None, Declick };
/// The value between two samples. Any other number holds, too.
enum class Interpolation : int32_t { Hold, Linear, Cosine, Cubic };

/// What a user asks of a channel without writing a script: an offset, then no clicks, then a filter.
struct Adjustment {
    quor::String base; ///< the channel's name
    FilterKind filter = FilterKind::None;
    DeclickKind declick = DeclickKind::None;
    quor::TaggedNumber offset{};
    double filterHz1 = 10, filterHz2 = 100;
    int32_t filterTaps = 51; ///< 0 for as many as the filter likes
    quor::TaggedNumber declickThreshold{};
    int32_t declickMaxWidth = 2;

    void serialize(quor::Archive& archive);
    /// Numbers of different types differ.
    bool operator==(const Adjustment& other) const;
};

struct ChannelRange {
    double minimum = 0, maximum = 0;

    static ChannelRange between(double one, double other) {
        return other < one ? ChannelRange{other, one} : ChannelRange{one, other};
    }
    bool isEmpty() const { return minimum >= maximum; }
    bool operator==(const ChannelRange&) const = default;
};

/// What was found in a channel's samples.
struct ChannelLimits {
    ChannelRange range;
    double mean = 0, deviation = 0;
    int32_t decimals = -1; ///< -1 for too many to tell

    bool operator==(const ChannelLimits&) const = default;
};

/// Where a logger takes a channel from.
struct LoggerInput {
    /// How it asks an ECU for the channel, by CCP or XCP.
    struct Request {
        int32_t canId = -1;
        uint32_t address = 0, addressExtension = 0;
        uint8_t byteLength = 0;
        int16_t channel = 0;
    };

    uint32_t type = 0; ///< each kind of logger has its own numbers
    uint16_t comCode = 0;
    int16_t loggerChannel = -1;
    int32_t canId = -1; ///< with bit 29 for an extended one
    uint8_t canBus = 0, canMask = 0, pullUp = 0, gainCode = 0;
    int16_t position = 0;
    Request request;
    bool isCan = false, isCcp = false, isXcp = false;
    bool hasFirstMark = false, hasSecondMark = false; ///< each kind of logger has its own use for them
    bool isProtected = false;
    /// What the channels of an ECU's logging group share.
    std::weak_ptr<LogChannelInfo> loggingGroup;
};

/// What every copy of a LogChannelInfo takes along.
struct LogChannelFields {
    quor::String name;
    quor::Uuid guid = quor::Uuid::create();
    quor::String canspec, comment;
    quor::String message; ///< what is wrong with the channel
    LoggerInput input;
    uint32_t outputKind = 0;

    RawLayout layout;
    bool hasRawLayout = true;                   ///< its samples come as `layout` says, not as numbers
    bool isRaw = false;                         ///< no sensor has converted them
    bool isSigned = false, isBigEndian = false; ///< as its file holds them
    LogRate ownRate;
    uint64_t sampleCount = 0;
    Interpolation interpolation = Interpolation::Hold;

    bool hasOwnData = false; ///< a maths channel: neither rate nor samples are a source's
    bool isProxy = false, isInternal = false, isDistance = false;
    bool isEnabled = true, isVisible = true;
    bool isSameForAllCursors = false;
    bool wantsLimitsFirst = false;
    bool allowsZeroing = true, wantsZeroing = true;
    int16_t zeroTriggerIndex = -1; ///< a channel with one gets a proxy

    quor::String script;
    bool allowsMaths = true, isAlwaysCached = false, usesLayers = false;
    bool isResampled = false;
    double resampleMs = 1;
    bool isAdjustment = false;
    Adjustment adjustment;

    quor::units::UnitID sourceUnits, displayUnits, originalUnits;
    double unitGain = 1, unitOffset = 0;
    quor::String format;
    quor::RCPtr<const Formatter> formatter;
    int32_t shownDecimals = -1; ///< -1 until somebody has chosen them for the limits
    uint8_t cursorDecimals = 0;

    bool autoRange = true;
    double minimum = 0, maximum = 0; ///< the user's, without `autoRange`
    ChannelLimits limits;            ///< with the range that is shown
    ChannelRange dataRange;          ///< empty until all samples were read
    /// A file time. What was cached for another one doesn't count.
    int64_t cacheTime = int64_t(quor::fileTimeNow());

    /// Moves the user's settings in the current element, and puts the range in order.
    void serialize(quor::Archive& archive);
    /// Differs for another name or other settings.
    quor::String settingsDigest() const;

    /// Those for display, or else those of the samples.
    const quor::units::UnitID& units() const { return displayUnits.isEmpty() ? sourceUnits : displayUnits; }
    /// These answer whether anything changed. New source units end those for display.
    bool setSourceUnits(const quor::units::UnitID& id);
    bool setDisplayUnits(const quor::units::UnitID& id);
    double applyUnitScale(const quor::TaggedNumber& value) const {
        return value.toDouble() * unitGain + unitOffset;
    }

    /// Makes the formatter for `format`.
    void updateFormatter();
    /// Its samples are doubles.
    void setDoubleLayout();
};

} // namespace qtr

template <>
const quor::EnumTraits<qtr::FilterKind>& quor::EnumTraits<qtr::FilterKind>::instance();
template <>
const quor::EnumTraits<qtr::DeclickKind>& quor::EnumTraits<qtr::DeclickKind>::instance();
