#pragma once

#include <cstdint>

#include "framework/base/tagged_number.h"

// Applies sensors to samples. `width` is the number of bytes of a raw sample. None of these functions fails.

namespace qtr {

class LogSensorInfo;
struct SampleBlock;

/// Converts a block's raw samples to physical values in its cells. The sign of most samples is the highest
/// bit of their storage, not of the mask.
void convertBlock(const LogSensorInfo& sensor, SampleBlock& block);
/// Converts a block whose cells already contain raw numbers. For a signed sensor, the sign is the highest bit
/// of the mask.
void scaleBlock(const LogSensorInfo& sensor, SampleBlock& block);

/// Returns the integer that is scaled: the raw sample after byte order, gain and mask. For a signed sensor,
/// the sign is the highest bit of the mask.
int64_t valueFromRaw(const LogSensorInfo& sensor, uint64_t raw, unsigned width);
/// Returns the raw sample for a physical value.
quor::TaggedNumber rawFromValue(const LogSensorInfo& sensor, quor::TaggedNumber value, unsigned width);

} // namespace qtr
