#pragma once

#include <cstdint>

#include "setup/model/setup_check_model.h"

/// The kinds of checks. Each check is defined in the folder whose data it checks.
enum class SetupCheckKind : uint8_t {
    Legacy,
    Predefined,
    Logging,
    Orphaned,
    References,
    Events,
    Monitor,
    Limits,
    Units,
    Logic,
    Leds,
    Can,
    CanTransmit,
    Gauges
};

/// Returns a model's check.
using SetupCheckFinder = SetupCheckAlgorithm& (*)(SetupCheckModel&);
void setSetupCheck(SetupCheckKind kind, SetupCheckFinder finder);
/// Registers a check. Called at program start.
template <class Check>
void addSetupCheck(SetupCheckKind kind) {
    setSetupCheck(kind,
                  [](SetupCheckModel& model) -> SetupCheckAlgorithm& { return model.algorithm<Check>(); });
}

// If a check throws, the failure is listed as an error, and the other checks still run.

void runSetupCheck(SetupCheckModel& model, SetupCheckKind kind);
/// Runs the checks that follow every change, except that of gauges. Looks only at due items.
void runCommonChecks(SetupCheckModel& model);
/// Runs the checks that follow the loading of a setup.
void runStartupChecks(SetupCheckModel& model);
/// Removes items that are no longer needed, and checks the others.
void runOrphanChecks(SetupCheckModel& model);
/// Clears the list, and checks the whole setup again.
void clearAndRecheck(SetupCheckModel& model);
