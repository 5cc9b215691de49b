/*
 * Designs taps by multiplying the ideal lowpass response with a Blackman window; the other
 * frequency filters are built from that lowpass. Inverting it gives a highpass, a lowpass plus a
 * highpass gives a bandstop, and inverting that gives a bandpass. Inversion needs an odd tap
 * count, since an even one has no middle tap. The Gaussian is a plain bell curve and needs no
 * frequency.
 */
#include "logdata/evaluation/fir_design.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

namespace quor::fir {

namespace {

using std::numbers::pi;

/// Returns the taps of the opposite filter: it passes the frequencies that these taps stop.
Taps inverted(Taps taps, size_t centre) {
    for (double& tap : taps) tap = -tap;
    // Adding 1 in the middle stands for the unchanged signal, from which the filter is subtracted:
    // 0.25 0.5 0.25 becomes -0.25 0.5 -0.25.
    if (!taps.empty()) taps[centre] += 1;
    return taps;
}

} // namespace

Taps blackman(size_t count) {
    Taps taps(count, 1);
    for (size_t index = 0; index < count && count > 1; ++index) {
        const double angle = 2 * pi * double(index) / double(count - 1);
        taps[index] = 0.42 - 0.5 * std::cos(angle) + 0.08 * std::cos(2 * angle);
    }
    return taps;
}

Taps normalise(Taps taps) {
    const double factor = 1 / std::accumulate(taps.begin(), taps.end(), 0.0);
    for (double& tap : taps) tap *= factor;
    return taps;
}

Taps lowPass(size_t count, double cutoff) {
    // All taps are 0 here, and `normalise` would divide by their sum.
    if (cutoff <= 0) return Taps(count);
    cutoff = std::min(cutoff, 0.5);
    Taps taps = blackman(count);
    for (size_t index = 0; index < count; ++index) {
        const double distance = double(index) - double(count - 1) / 2;
        // In the middle the quotient would be 0 / 0, so its limit is used.
        taps[index] *= distance == 0 ? 2 * cutoff : std::sin(2 * pi * cutoff * distance) / (pi * distance);
    }
    return normalise(std::move(taps));
}

Taps highPass(size_t count, double cutoff) {
    return inverted(lowPass(count, cutoff), count / 2);
}

Taps bandStop(size_t count, double low, double high) {
    Taps taps = highPass(count, high);
    if (low <= 0) return taps; // they add up to 0, and can't be scaled
    std::ranges::transform(taps, lowPass(count, low), taps.begin(), std::plus());
    return normalise(std::move(taps));
}

Taps bandPass(size_t count, double low, double high) {
    return inverted(bandStop(count, low, high), (count - 1) / 2);
}

Taps gaussian(size_t count) {
    const size_t centre = count / 2;
    Taps taps(count, 1);
    for (size_t index = 0; index < count && centre != 0; ++index) {
        // The outermost taps lie three deviations out: with 7 taps the centre is 3, and index 0
        // gives -3. A single tap skips the loop, as its centre is 0.
        const double deviations = (double(index) - double(centre)) * 3 / double(centre);
        taps[index] = std::exp(-0.5 * deviations * deviations);
    }
    return normalise(std::move(taps));
}

} // namespace quor::fir
