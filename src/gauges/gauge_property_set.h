#pragma once

#include "gauges/gauge_properties.h"
#include "setup/model/setup_undo_scope.h"
#include "widgets/properties/properties.h"

/// A gauge's properties, and the values to try it with, which no setup holds.
struct Gauge::PropertySet {
    explicit PropertySet(Setup* setup)
        : undo(setup ? std::make_unique<SetupUndoTarget>(*setup) : nullptr), rows(undo.get()) {}

    const std::unique_ptr<SetupUndoTarget> undo;
    Properties rows;
    std::vector<GaugeProperties::Preview> previews;
    bool isOutdated = true;
};
