#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "logdata/channels/i_log_data_source.h"
#include "logdata/channels/log_data_lap_info.h"
#include "logdata/evaluation/distance_lookup.h"

namespace qtr {

/// A log, or a lap of a log, that is compared with others.
struct MathLayer {
    quor::RCPtr<ILogDataSource> source{};
    std::shared_ptr<const LogDataLapInfo> laps{};
    uint64_t id = 0; ///< chosen by the layer's owner
    LogTime startTime = 0, timeShift = 0;
    double distanceShift = 0;

    /// Compares everything except the laps.
    bool operator==(const MathLayer& other) const;
};

/// Returns a layer for a whole log with its present laps. The source may be null.
MathLayer makeLayer(ILogDataSource* source);

/// The layers that scripts can read. The first is the main layer.
struct MathLayers {
    std::vector<MathLayer> layers;
    bool areAlignedByDistance = false; ///< if false, they are aligned by time

    bool operator==(const MathLayers&) const = default;
};

/// A layer, and what one program needs to know of it.
struct MathLayerState : MathLayer {
    explicit MathLayerState(const MathLayer& layer) : MathLayer(layer) {}

    /// For each channel name in the program, the index of the reader for this layer's channel.
    std::vector<std::optional<size_t>> readers;
    DistanceLookup distanceLookup;
    /// Where the layer begins, including its shifts. `timeOffset` counts from the main layer's start.
    double startDistance = 0;
    LogTime alignedStart = 0, timeOffset = 0;

    /// Computes `startDistance`, `alignedStart` and `timeOffset`. Throws MathVMException if the layer is
    /// shifted by a distance, but has no distance channel.
    void align(LogTime mainStart, size_t number);

    /// Returns the last lap that has begun by this time, or the first lap if none has; -1 without laps.
    int lapIndexAt(LogTime time) const { return laps ? laps->lapAt(time) : -1; }
    /// Null if there is no such lap.
    const LogDataLapInfo::Lap* findLap(int64_t lap) const { return laps ? laps->findLap(lap) : nullptr; }
    /// 0 if there is no such lap.
    double lapStartDistance(int lap) { return distancesOf(lap).first; }
    double lapEndDistance(int lap) { return distancesOf(lap).second; }

  private:
    std::pair<double, double> distancesOf(int lap);

    std::vector<std::optional<std::pair<double, double>>> lapDistances;
};

[[noreturn]] void throwInvalidDistanceChannel(size_t layerNumber);

} // namespace qtr
