/*
 * Condenses a stream of values into one range per group of samples. The constructor chooses the
 * group size, each full group becomes a record, and records are written in batches. `finish` must
 * come last, as it writes the remainder and moves the data out.
 */
#include "logdata/channels/peak_data.h"

#include <algorithm>
#include <cmath>

namespace qtr {

namespace {

constexpr uint64_t fewestPeakRecords = 1024, largestPeakGroup = 256, smallestPeakGroup = 8;
constexpr double largestFloat = std::numeric_limits<float>::max();
constexpr float infiniteFloat = std::numeric_limits<float>::infinity();

} // namespace

PeakRecord PeakRecord::enclosing(double lowest, double highest) {
    if (lowest > highest) return {};
    // Halving before adding prevents an overflow for very large values.
    const auto mid = float(std::clamp(lowest / 2 + highest / 2, -largestFloat, largestFloat));
    // Measured from the rounded `mid`, so its rounding error is included.
    const double reach = std::max(highest - mid, mid - lowest);
    if (reach > largestFloat) return {mid, infiniteFloat};
    PeakRecord record{mid, float(reach)};
    if (record.halfRange == 0 && lowest != highest) record.halfRange = 0x1p-23f;
    // Makes the range larger if rounding has cut off a peak.
    while (record.minimum() > lowest || record.maximum() < highest)
        record.halfRange = std::nextafter(record.halfRange, infiniteFloat);
    return record;
}

PeakDataBuilder::PeakDataBuilder(uint64_t sampleCount) {
    // Picks the largest group that still gives 1024 records: 100000 samples give 391 at 256, 782
    // at 128 and 1563 at 64, so 64 is used.
    for (uint64_t size = largestPeakGroup; size >= smallestPeakGroup && !isNeeded(); size /= 2)
        if (sampleCount / size + 1 >= fewestPeakRecords) data.samplesPerRecord = size;
    if (isNeeded()) data.records.reserve(sampleCount / data.samplesPerRecord + 1);
}

void PeakDataBuilder::add(double value) {
    if (!isNeeded()) return;
    if (std::isfinite(value)) {
        lowest = std::min(lowest, value);
        highest = std::max(highest, value);
    }
    // Values that aren't finite count too, which keeps records aligned with sample indices.
    if (++groupSize == data.samplesPerRecord) endGroup();
}

void PeakDataBuilder::endGroup() {
    unwritten.push_back(PeakRecord::enclosing(lowest, highest));
    groupSize = 0;
    lowest = std::numeric_limits<double>::infinity();
    highest = -lowest;
    if (unwritten.size() == fewestPeakRecords) flush();
}

void PeakDataBuilder::flush() {
    data.records.write(data.recordCount(), unwritten);
    unwritten.clear();
}

PeakData PeakDataBuilder::finish() {
    if (groupSize != 0) endGroup();
    flush();
    return std::move(data);
}

} // namespace qtr
