#include "can/ports/can_bit_timing.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <vector>

namespace quor {

namespace {

struct SegmentLimits {
    int least;
    int mostBeforeSample;
    int mostAfterSample;
};
constexpr SegmentLimits nominalSegmentLimits{1, 256, 128};
constexpr SegmentLimits dataSegmentLimits{0, 32, 16};

/// Returns all register values that give a bit rate, sorted by prescaler.
std::vector<CanFdTiming::Phase> possiblePhases(uint64_t bitRate, double samplePoint, SegmentLimits limits) {
    constexpr int largestPrescaler = 256;
    if (bitRate == 0 || bitRate > CanFdTiming::clock) return {};
    const auto rate = int64_t(bitRate);
    std::vector<CanFdTiming::Phase> phases;
    for (int prescaler = 1; prescaler <= largestPrescaler; ++prescaler) {
        const int64_t quanta = CanFdTiming::clock / (rate * prescaler);
        if (quanta < 1) break;
        if (std::abs(CanFdTiming::clock / (prescaler * quanta) - rate) > rate / 256) continue;
        const int64_t sampled = std::llround(std::min(samplePoint, 100.0) / 100 * double(quanta));
        const auto before = int(std::min(sampled - 1, quanta - 3));
        const auto after = int(quanta - before - 1);
        if (before >= limits.least && before <= limits.mostBeforeSample && after >= limits.least &&
            after <= limits.mostAfterSample)
            phases.push_back({prescaler, before, after, after});
    }
    return phases;
}

std::string phaseRegistersText(const std::string& prefix, const CanFdTiming::Phase& phase) {
    const auto field = [&](const char* name, int value) {
        return ", " + prefix + name + '=' + std::to_string(value);
    };
    return field("brp", phase.prescaler) + field("tseg1", phase.tseg1) + field("tseg2", phase.tseg2) +
           field("sjw", phase.sjw);
}

} // namespace

uint64_t nearestBitRate(std::span<const uint64_t> rates, uint64_t wanted) {
    const auto below = std::ranges::find_if(rates, [&](uint64_t rate) { return rate <= wanted; });
    if (below == rates.end()) return rates.back();
    if (below == rates.begin()) return *below;
    const uint64_t above = *(below - 1);
    return above - wanted < wanted - *below ? above : *below;
}

std::optional<CanFdTiming> findCanFdTiming(const CanBitTiming& wanted) {
    const double nominalTarget = std::max(50.0, wanted.nominalSamplePoint);
    const double dataTarget = std::max(50.0, wanted.dataSamplePoint);
    const auto dataPhases = possiblePhases(wanted.dataBitRate, dataTarget, dataSegmentLimits);
    std::optional<CanFdTiming> best;
    for (const auto& nominal : possiblePhases(wanted.nominalBitRate, nominalTarget, nominalSegmentLimits)) {
        for (const auto& data : dataPhases) {
            const CanFdTiming candidate{nominal, data, nominalTarget, dataTarget};
            if (!best || isBetterCanFdTiming(candidate, *best)) best = candidate;
        }
    }
    return best;
}

bool isBetterCanFdTiming(const CanFdTiming& candidate, const CanFdTiming& best) {
    const auto rank = [](const CanFdTiming& timing) {
        const double error = std::abs(timing.nominal.samplePoint() - timing.nominalTarget) +
                             std::abs(timing.data.samplePoint() - timing.dataTarget);
        return std::tuple(timing.nominal.prescaler != timing.data.prescaler, timing.nominal.prescaler,
                          timing.data.prescaler, error);
    };
    return rank(candidate) < rank(best);
}

std::string formatPcanFdBitrate(const CanBitTiming& wanted) {
    const auto timing = findCanFdTiming(wanted);
    if (!timing) return {};
    return "f_clock=" + std::to_string(CanFdTiming::clock) + phaseRegistersText("nom_", timing->nominal) +
           phaseRegistersText("data_", timing->data);
}

} // namespace quor
