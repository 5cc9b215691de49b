// Filters: weighted sums of a sample and its neighbours. Samples outside of the log count as 0.

#include <algorithm>
#include <numeric>

#include "logdata/evaluation/fir_design.h"
#include "logdata/evaluation/math_call.h"
#include "logdata/evaluation/math_operations.h"
#include "maths/math_errors.h"

namespace qtr {

namespace {

constexpr int64_t usualTaps = 51, usualSmoothingTaps = 5;

/// The filter that one lane needs. Frequencies are in cycles per sample, and `low` is never above `high`.
struct FilterRequest {
    size_t tapCount;
    double low, high;
};

// Tells how many frequencies follow the signal in the arguments. The tap count comes after them,
// so its position depends on this number too.
size_t frequencyCountOf(FilterKind kind) {
    if (kind == FilterKind::Lowpass || kind == FilterKind::Highpass) return 1;
    return kind == FilterKind::Bandpass || kind == FilterKind::Bandstop ? 2 : 0;
}

/// Reads a lane's arguments, which `applyFilter` has converted.
FilterRequest filterRequestOf(const MathCall& call, FilterKind kind, double rate, size_t lane) {
    const size_t frequencies = frequencyCountOf(kind);
    int64_t taps = frequencies == 0 ? usualSmoothingTaps : usualTaps;
    if (call.argumentCount() > 1 + frequencies) taps = int32_t(call.argument(1 + frequencies).bits(lane));
    if (kind == FilterKind::Average && taps <= 0) taps = usualSmoothingTaps;
    // Setting the lowest bit makes the count odd, so that the filter has a middle tap: 10 becomes
    // 11, and 0 becomes 1. Negative counts mean the usual number.
    taps = taps < 0 ? usualTaps : taps | 1;
    requireCallWindow(call, taps, lane);
    const double one = frequencies == 0 ? 0 : call.argument(1).real(lane) / rate;
    // With one frequency this reads the same argument again, so `low` and `high` are equal. With
    // two, they may be given in either order. At a rate of 100, a frequency of 10 becomes 0.1.
    const double other = frequencies == 0 ? 0 : call.argument(frequencies).real(lane) / rate;
    return {size_t(taps), std::min(one, other), std::max(one, other)};
}

/// Returns true if the filter lets everything pass, and false if it stops everything. Returns nothing for all
/// other filters.
std::optional<bool> passesAll(FilterKind kind, const FilterRequest& request) {
    const auto [tapCount, low, high] = request;
    // A lowpass passes everything from 0.5 upwards, which is half the sample rate, and nothing at
    // 0 or below. A highpass does the opposite.
    if (frequencyCountOf(kind) == 1 && (low >= 0.5 || low <= 0))
        return (low >= 0.5) == (kind == FilterKind::Lowpass);
    if (frequencyCountOf(kind) != 2) return std::nullopt;
    // The band lies outside of the frequencies that samples can hold, so a bandstop has nothing to
    // stop and a bandpass nothing to pass.
    if ((low >= 0.5 && high > 0.5) || high < 0) return kind == FilterKind::Bandstop;
    // The band covers all frequencies, so the two kinds change roles.
    if (low <= 0 && high >= 0.5) return kind == FilterKind::Bandpass;
    return std::nullopt;
}

quor::fir::Taps designTaps(FilterKind kind, const FilterRequest& request) {
    const auto [count, low, high] = request;
    switch (kind) {
        case FilterKind::Lowpass:
            return quor::fir::lowPass(count, low);
        case FilterKind::Highpass:
            return quor::fir::highPass(count, low);
        case FilterKind::Bandpass:
            return quor::fir::bandPass(count, low, high);
        case FilterKind::Bandstop:
            return quor::fir::bandStop(count, low, high);
        case FilterKind::Gaussian:
            return quor::fir::gaussian(count);
        default:
            // The average gives all taps the same weight, such as 0.2 for five taps.
            return quor::fir::Taps(count, 1 / double(count));
    }
}

/// Returns the first argument at the lanes, and at `reach` samples on either side.
std::vector<double> paddedWindow(const MathCall& call, size_t reach) {
    const uint64_t start = call.sampleOf(0), end = call.sampleOf(call.lanes()),
                   before = std::min(start, reach);
    std::vector<double> window =
        call.lookAround(start - before, std::max(end, std::min(end + reach, call.sampleCount())));
    // Zeros stand in for samples before the log, so that lane 0 is at position `reach` in all
    // cases. If the block starts at sample 2 and `reach` is 5, two samples were read and three
    // zeros go in front. `resize` does the same at the end.
    window.insert(window.begin(), reach - before, 0);
    window.resize(call.lanes() + 2 * reach);
    return window;
}

void applyFilter(MathCall& call, FilterKind kind) {
    const double rate = call.program().timebaseRate();
    if (rate <= 0)
        throw MathVMException(quor::translate(
            "Cannot filter variable rate maths.  Channels can be resampled to enable filtering features."));
    // `filterRequestOf` reads through `argument`, so the conversions must come first: signal and
    // frequencies to reals, the tap count to an integer.
    for (size_t index = 0; index < call.argumentCount(); ++index) {
        if (index <= frequencyCountOf(kind))
            call.reals(index);
        else
            call.integers(index);
    }
    std::array<FilterRequest, MathValueBlock::mostLanes> requests{};
    for (size_t lane = 0; lane < call.lanes(); ++lane)
        requests[lane] = filterRequestOf(call, kind, rate, lane);
    // The lane with the most taps decides how many neighbours are read. Unused entries of
    // `requests` have 0 taps and don't affect this.
    const size_t reach = std::ranges::max(requests, {}, &FilterRequest::tapCount).tapCount / 2;
    const std::vector<double> window = paddedWindow(call, reach);

    CallState::Kernel& kernel = call.state().kernel;
    call.give([&](size_t lane) {
        const FilterRequest& request = requests[lane];
        if (const std::optional<bool> passes = passesAll(kind, request))
            return *passes ? window[reach + lane] : 0;
        // Designing taps is costly compared to applying them, so they are kept in the call's state
        // until the tap count or a frequency changes. The kind needn't be compared, since the
        // state belongs to one function call.
        if (kernel.taps.size() != request.tapCount || kernel.lowFrequency != request.low ||
            kernel.highFrequency != request.high)
            kernel = {request.low, request.high, designTaps(kind, request)};
        // Centres the taps on the lane's sample. With `reach` 25 and 5 taps, lane 0 uses positions
        // 23 to 27 around its own at 25.
        const auto neighbours = window.begin() + std::ptrdiff_t(reach + lane - request.tapCount / 2);
        return std::inner_product(kernel.taps.rbegin(), kernel.taps.rend(), neighbours, 0.0);
    });
}

template <FilterKind kind>
void filterBy(MathCall& call) {
    applyFilter(call, kind);
}

constexpr MathOperationRow filterRows[] = {
    {MathOperation::FilterLp, filterBy<FilterKind::Lowpass>},
    {MathOperation::FilterHp, filterBy<FilterKind::Highpass>},
    {MathOperation::FilterBs, filterBy<FilterKind::Bandstop>},
    {MathOperation::FilterBp, filterBy<FilterKind::Bandpass>},
    {MathOperation::FilterGaussian, filterBy<FilterKind::Gaussian>},
    {MathOperation::FilterAvg, filterBy<FilterKind::Average>},
};

} // namespace

std::span<const MathOperationRow> filterOperations() {
    return filterRows;
}

} // namespace qtr
