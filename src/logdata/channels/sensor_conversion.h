#pragma once

#include <cstdint>

#include "framework/base/tagged_number.h"

// What a sensor does to samples. Widths are the bytes of a raw sample. Nothing here fails.

namespace qtr {

class LogSensorInfo;
struct SampleBlock;

/// Puts the physical values of a block's raw samples into its cells. A masked sample keeps the sign of its
/// storage.
void convertBlock(const LogSensorInfo& sensor, SampleBlock& block);
/// The same for cells that hold numbers already. The highest bit of a mask is a signed sensor's sign.
void scaleBlock(const LogSensorInfo& sensor, SampleBlock& block);

/// The integer that would be scaled: after byte order, gain and mask, whose highest bit is the sign. 0 for a
/// width outside of 1 to 8.
int64_t valueFromRaw(const LogSensorInfo& sensor, uint64_t raw, unsigned width);
/// The raw sample for a physical value.
quor::TaggedNumber rawFromValue(const LogSensorInfo& sensor, quor::TaggedNumber value, unsigned width);

} // namespace qtr
