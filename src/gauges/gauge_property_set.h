#pragma once

#include "gauges/gauge_properties.h"
#include "setup/model/setup_undo_scope.h"
#include "widgets/properties/properties.h"

/// A gauge's properties, and the functions that convert its preview values when a channel's unit changes.
struct Gauge::PropertySet {
    explicit PropertySet(Setup* setup)
        : undo(setup ? std::make_unique<SetupUndoTarget>(*setup) : nullptr), rows(undo.get()) {}

    const std::unique_ptr<SetupUndoTarget> undo;
    Properties rows;
    std::vector<std::function<void()>> unitFollowers;
    bool isOutdated = true;
};
