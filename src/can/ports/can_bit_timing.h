#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

namespace quor {

/// What is asked of a port, or granted by it. Rates are in bit/s, sample points in percent of a bit.
struct CanBitTiming {
    uint64_t nominalBitRate = 1'000'000;
    uint64_t dataBitRate = 1'000'000; ///< 0 asks for classic CAN
    double nominalSamplePoint = 87.5;
    double dataSamplePoint = 87.5;

    bool operator==(const CanBitTiming&) const = default;
};

/// Of an adapter's rates, which fall and are one at least. Half way between two, it is the lower.
uint64_t nearestBitRate(std::span<const uint64_t> rates, uint64_t wanted);

/// The registers of a CAN FD controller.
struct CanFdTiming {
    static constexpr int clock = 80'000'000; ///< in hertz

    struct Phase {
        int prescaler;
        int tseg1; ///< the time quanta between the first one and the sample point
        int tseg2; ///< those behind it
        int sjw;

        double samplePoint() const { return 100.0 * (tseg1 + 1) / (tseg1 + tseg2 + 1); }
        bool operator==(const Phase&) const = default;
    };

    Phase nominal;
    Phase data;
    // As they were asked for, but at least 50 percent.
    double nominalTarget;
    double dataTarget;
};

/// Nothing when no registers come within 1/256 of both rates.
std::optional<CanFdTiming> findCanFdTiming(const CanBitTiming& wanted);
/// Equal prescalers go before different ones, then small ones before large ones, and only then sample points
/// that are closer to their targets.
bool isBetterCanFdTiming(const CanFdTiming& candidate, const CanFdTiming& best);
/// The registers as PEAK's tools write them: "f_clock=80000000, nom_brp=1, ...". Empty when there are none.
std::string formatPcanFdBitrate(const CanBitTiming& wanted);

} // namespace quor
