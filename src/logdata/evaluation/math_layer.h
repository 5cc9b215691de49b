#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "logdata/channels/i_log_data_source.h"
#include "logdata/channels/log_data_lap_info.h"
#include "logdata/evaluation/distance_lookup.h"

namespace qtr {

/// A log, or a lap of one, that is laid over others.
struct MathLayer {
    quor::RCPtr<ILogDataSource> source{};
    std::shared_ptr<const LogDataLapInfo> laps{};
    uint64_t id = 0; ///< its owner's
    LogTime startTime = 0, timeShift = 0;
    double distanceShift = 0;

    /// Other laps don't make it another layer.
    bool operator==(const MathLayer& other) const;
};

/// A whole log with its present laps. The source may be null.
MathLayer makeLayer(ILogDataSource* source);

/// What scripts can read. The first is the main layer.
struct MathLayers {
    std::vector<MathLayer> layers;
    bool areAlignedByDistance = false; ///< else by time

    bool operator==(const MathLayers&) const = default;
};

/// A layer as one program sees it.
struct MathLayerState : MathLayer {
    explicit MathLayerState(const MathLayer& layer) : MathLayer(layer) {}

    /// The program's readers, by its channel names.
    std::vector<std::optional<size_t>> readers;
    DistanceLookup distanceLookup;
    /// Where it begins once it is shifted, and how much later than the main layer does without a shift.
    double startDistance = 0;
    LogTime alignedStart = 0, timeOffset = 0;

    /// Finds those. Throws MathVMException when it is shifted by a distance and has no distance channel.
    void align(LogTime mainStart, size_t number);

    /// The last that has begun by then, or else the first; -1 and null without laps.
    int lapIndexAt(LogTime time) const { return laps ? laps->lapAt(time) : -1; }
    const LogDataLapInfo::Lap* findLap(int64_t lap) const { return laps ? laps->findLap(lap) : nullptr; }
    /// 0 for a lap that there isn't.
    double lapStartDistance(int lap) { return distancesOf(lap).first; }
    double lapEndDistance(int lap) { return distancesOf(lap).second; }

  private:
    std::pair<double, double> distancesOf(int lap);

    std::vector<std::optional<std::pair<double, double>>> lapDistances;
};

[[noreturn]] void throwInvalidDistanceChannel(size_t layerNumber);

} // namespace qtr
