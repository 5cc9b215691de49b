#pragma once

#include <cstdint>

#include "setup/model/setup_check_model.h"

/// All checks that there are. Each is made by the folder that knows what it looks at.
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

/// Finds a model's check.
using SetupCheckFinder = SetupCheckAlgorithm& (*)(SetupCheckModel&);
void setSetupCheck(SetupCheckKind kind, SetupCheckFinder finder);
/// Plugs a check in. Called at program start.
template <class Check>
void addSetupCheck(SetupCheckKind kind) {
    setSetupCheck(kind,
                  [](SetupCheckModel& model) -> SetupCheckAlgorithm& { return model.algorithm<Check>(); });
}

// A check that throws is listed as an error, and the others go on.

void runSetupCheck(SetupCheckModel& model, SetupCheckKind kind);
/// What is checked after every change, apart from the gauges. Looks at what is due.
void runCommonChecks(SetupCheckModel& model);
/// What is checked once a setup is loaded.
void runStartupChecks(SetupCheckModel& model);
/// Removes what nothing needs any more, and checks the rest.
void runOrphanChecks(SetupCheckModel& model);
/// Empties the list and looks for all that is still wrong.
void clearAndRecheck(SetupCheckModel& model);
