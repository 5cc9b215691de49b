#pragma once

#include <cstddef>
#include <vector>

/// Computes the taps of FIR filters. Frequencies are in cycles per sample. Those below 0 count as 0, those
/// above 0.5 as 0.5.
namespace quor::fir {

using Taps = std::vector<double>;

/// Returns a Blackman window. A single tap is 1.
Taps blackman(size_t count);
/// Scales the taps so that they add up to 1.
Taps normalise(Taps taps);

Taps lowPass(size_t count, double cutoff);
Taps highPass(size_t count, double cutoff);
Taps bandStop(size_t count, double low, double high);
Taps bandPass(size_t count, double low, double high);
/// Returns a Gaussian window, with three standard deviations on either side.
Taps gaussian(size_t count);

} // namespace quor::fir
