/*
 * Connects the check classes with the setup model. One function pairs each class with its
 * `SetupCheckKind`, and adds `noteSavedUnits` as a step of the stage `SavedUnits`. It takes no
 * setup and keeps no state of its own; all it does is pass on these pairs.
 */
#include "checks/all_setup_checks.h"

#include "checks/setup_check_can.h"
#include "checks/setup_check_can_transmit.h"
#include "checks/setup_check_events.h"
#include "checks/setup_check_gauges.h"
#include "checks/setup_check_leds.h"
#include "checks/setup_check_legacy.h"
#include "checks/setup_check_limits.h"
#include "checks/setup_check_logging.h"
#include "checks/setup_check_logic.h"
#include "checks/setup_check_monitor.h"
#include "checks/setup_check_orphaned.h"
#include "checks/setup_check_predefined.h"
#include "checks/setup_check_references.h"
#include "checks/setup_check_units.h"
#include "setup/model/setup_check_runs.h"
#include "setup/model/setup_parts.h"

// A new check needs its header above and a line here with its own kind. Class and kind are given
// separately, so keep them matched when copying a line.
void plugInSetupChecks() {
    addSetupStep(SetupStage::SavedUnits, noteSavedUnits);
    addSetupCheck<SetupCheckLegacy>(SetupCheckKind::Legacy);
    addSetupCheck<SetupCheckPredefined>(SetupCheckKind::Predefined);
    addSetupCheck<SetupCheckLogging>(SetupCheckKind::Logging);
    addSetupCheck<SetupCheckOrphaned>(SetupCheckKind::Orphaned);
    addSetupCheck<SetupCheckReferences>(SetupCheckKind::References);
    addSetupCheck<SetupCheckEvents>(SetupCheckKind::Events);
    addSetupCheck<SetupCheckMonitor>(SetupCheckKind::Monitor);
    addSetupCheck<SetupCheckLimits>(SetupCheckKind::Limits);
    addSetupCheck<SetupCheckUnits>(SetupCheckKind::Units);
    addSetupCheck<SetupCheckLogic>(SetupCheckKind::Logic);
    addSetupCheck<SetupCheckLeds>(SetupCheckKind::Leds);
    addSetupCheck<SetupCheckCan>(SetupCheckKind::Can);
    addSetupCheck<SetupCheckCanTransmit>(SetupCheckKind::CanTransmit);
    addSetupCheck<SetupCheckGauges>(SetupCheckKind::Gauges);
}
