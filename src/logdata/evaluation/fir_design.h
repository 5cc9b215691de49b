#pragma once

#include <cstddef>
#include <vector>

/// The taps of filters with a finite response. Frequencies are cycles per sample; those below 0 or above 0.5
/// count as these.
namespace quor::fir {

using Taps = std::vector<double>;

/// A single tap is 1.
Taps blackman(size_t count);
/// Scaled so that they add up to 1.
Taps normalise(Taps taps);

Taps lowPass(size_t count, double cutoff);
Taps highPass(size_t count, double cutoff);
Taps bandStop(size_t count, double low, double high);
Taps bandPass(size_t count, double low, double high);
/// Three standard deviations on either side.
Taps gaussian(size_t count);

} // namespace quor::fir
