#pragma once

#include "gauges/gauge_properties.h"
#include "setup/model/setup_undo_scope.h"
#include "widgets/properties/properties.h"

/// A gauge's properties, and what keeps the values to try it with in the units of their channels.
struct Gauge::PropertySet {
    explicit PropertySet(Setup* setup)
        : undo(setup ? std::make_unique<SetupUndoTarget>(*setup) : nullptr), rows(undo.get()) {}

    const std::unique_ptr<SetupUndoTarget> undo;
    Properties rows;
    std::vector<std::function<void()>> unitFollowers;
    bool isOutdated = true;
};
