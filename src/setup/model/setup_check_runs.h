#pragma once

#include <cstdint>

#include "setup/model/setup_check_model.h"

/// The kinds of checks. The checks themselves are defined in the folder checks/.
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

/// Returns a model's check of one kind.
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
/// Runs the checks that follow every change, except the check of gauges.
void runCommonChecks(SetupCheckModel& model);
/// Runs the first checks of a setup during its loading.
void runStartupChecks(SetupCheckModel& model);
/// Removes CAN signals that have no channel, and runs the common checks.
void runOrphanChecks(SetupCheckModel& model);
/// Clears the list, and checks the whole setup again.
void clearAndRecheck(SetupCheckModel& model);
