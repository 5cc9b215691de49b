#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

namespace quor {

/// The bit timing that a port is asked for, or at which it runs. Rates are in bit/s, sample points in percent
/// of a bit.
struct CanBitTiming {
    uint64_t nominalBitRate = 1'000'000;
    uint64_t dataBitRate = 1'000'000; ///< 0 for classic CAN
    double nominalSamplePoint = 87.5;
    double dataSamplePoint = 87.5;

    bool operator==(const CanBitTiming&) const = default;
};

/// Returns the rate that is nearest to the wanted one. `rates` must be in falling order, and not empty.
uint64_t nearestBitRate(std::span<const uint64_t> rates, uint64_t wanted);

/// The registers of a CAN FD controller.
struct CanFdTiming {
    static constexpr int clock = 80'000'000; ///< in hertz

    struct Phase {
        int prescaler;
        int tseg1; ///< the time quanta between the first one and the sample point
        int tseg2; ///< the time quanta after the sample point
        int sjw;

        double samplePoint() const { return 100.0 * (tseg1 + 1) / (tseg1 + tseg2 + 1); }
        bool operator==(const Phase&) const = default;
    };

    Phase nominal;
    Phase data;
    // The sample points that were asked for, but at least 50 percent.
    double nominalTarget;
    double dataTarget;
};

/// Returns the best register values for a timing. Empty if none come close to both rates.
std::optional<CanFdTiming> findCanFdTiming(const CanBitTiming& wanted);
/// True if the candidate is the better choice. Equal prescalers count most, then small prescalers, then
/// sample points near their targets.
bool isBetterCanFdTiming(const CanFdTiming& candidate, const CanFdTiming& best);
/// Returns the registers for a timing in the notation of PEAK's tools: "f_clock=80000000, nom_brp=1, ...".
/// Empty if there are none.
std::string formatPcanFdBitrate(const CanBitTiming& wanted);

} // namespace quor
