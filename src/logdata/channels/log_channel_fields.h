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
/// How the value between two samples is found.
enum class Interpolation : int32_t { Hold, Linear, Cosine, Cubic };

/// Corrections that a user can choose for a channel without writing a script. They are applied in this order:
/// offset, removal of clicks, filter.
struct Adjustment {
    quor::String base; ///< the name of the channel that is corrected
    FilterKind filter = FilterKind::None;
    DeclickKind declick = DeclickKind::None;
    quor::TaggedNumber offset{};
    double filterHz1 = 10, filterHz2 = 100;
    int32_t filterTaps = 51; ///< 0 for the filter's default
    quor::TaggedNumber declickThreshold{};
    int32_t declickMaxWidth = 2;

    void serialize(quor::Archive& archive);
    /// Numbers of different types count as different.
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

/// Statistics of a channel's samples.
struct ChannelLimits {
    ChannelRange range;
    double mean = 0, deviation = 0;
    int32_t decimals = -1; ///< decimals that the values need; -1 for more than seven

    bool operator==(const ChannelLimits&) const = default;
};

/// Where a logger gets a channel's samples from.
struct LoggerInput {
    /// How the logger requests the channel from an ECU, by CCP or XCP.
    struct Request {
        int32_t canId = -1;
        uint32_t address = 0, addressExtension = 0;
        uint8_t byteLength = 0;
        int16_t channel = 0;
    };

    uint32_t type = 0; ///< each kind of logger has its own numbers
    uint16_t comCode = 0;
    int16_t loggerChannel = -1;
    int32_t canId = -1; ///< bit 29 is set for an extended identifier
    uint8_t canBus = 0, canMask = 0, pullUp = 0, gainCode = 0;
    int16_t position = 0;
    Request request;
    bool isCan = false, isCcp = false, isXcp = false;
    bool hasFirstMark = false, hasSecondMark = false; ///< each kind of logger has its own use for them
    bool isProtected = false;
    /// The block of an ECU's memory that contains the channel.
    std::weak_ptr<LogChannelInfo> loggingGroup;
};

/// The fields that a LogChannelInfo passes on to all of its copies.
struct LogChannelFields {
    quor::String name;
    quor::Uuid guid = quor::Uuid::create();
    quor::String canspec, comment;
    quor::String message; ///< what is wrong with the channel
    LoggerInput input;
    uint32_t outputKind = 0;

    RawLayout layout;
    /// True if samples are raw bytes, as `layout` describes them. False if they are numbers.
    bool hasRawLayout = true;
    bool isRaw = false;                         ///< no sensor has converted the samples
    bool isSigned = false, isBigEndian = false; ///< how the file stores samples
    LogRate ownRate;
    uint64_t sampleCount = 0;
    Interpolation interpolation = Interpolation::Hold;

    bool hasOwnData = false; ///< true for maths channels: rate and samples aren't taken from a source
    bool isProxy = false, isInternal = false, isDistance = false;
    bool isEnabled = true, isVisible = true;
    bool isSameForAllCursors = false;
    bool wantsLimitsFirst = false;
    bool allowsZeroing = true, wantsZeroing = true;
    int16_t zeroTriggerIndex = -1; ///< -1 for none; channels with a trigger get a LogChannelProxy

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
    int32_t shownDecimals = -1; ///< decimals to show for the limits; -1 if nobody has chosen them
    uint8_t cursorDecimals = 0;

    bool autoRange = true;
    double minimum = 0, maximum = 0; ///< the range that the user has set, if `autoRange` is false
    ChannelLimits limits;            ///< with the range that is shown to the user
    ChannelRange dataRange;          ///< the range of all samples; empty while it is unknown
    /// Cached data with another time is ignored.
    int64_t cacheTime = int64_t(quor::fileTimeNow());

    /// Stores or loads the user's settings in the archive's current element.
    void serialize(quor::Archive& archive);
    /// Returns a digest of the channel's name and the user's settings.
    quor::String settingsDigest() const;

    /// Returns the units for display or, if there are none, those of the samples.
    const quor::units::UnitID& units() const { return displayUnits.isEmpty() ? sourceUnits : displayUnits; }
    /// These return true if anything changed. Setting the source units removes the units for display.
    bool setSourceUnits(const quor::units::UnitID& id);
    bool setDisplayUnits(const quor::units::UnitID& id);
    double applyUnitScale(const quor::TaggedNumber& value) const {
        return value.toDouble() * unitGain + unitOffset;
    }

    /// Makes the formatter for `format`.
    void updateFormatter();
    /// Sets the layout of samples that are doubles.
    void setDoubleLayout();
};

} // namespace qtr

template <>
const quor::EnumTraits<qtr::FilterKind>& quor::EnumTraits<qtr::FilterKind>::instance();
template <>
const quor::EnumTraits<qtr::DeclickKind>& quor::EnumTraits<qtr::DeclickKind>::instance();
