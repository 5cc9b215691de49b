#include "setup/model/setup_check_runs.h"

#include <array>
#include <exception>
#include <initializer_list>
#include <limits>

#include "framework/services/work_pauses.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"

namespace {

using enum SetupCheckKind;

/// Runs a check, and delivers the events of all its repairs together at the end.
void runInOneUpdate(SetupCheckAlgorithm& check, Setup& setup) {
    setup.beginInsert();
    try {
        check.run();
    } catch (...) {
        setup.endInsert();
        throw;
    }
    setup.endInsert();
}

SetupCheckFinder& finderOf(SetupCheckKind kind) {
    static std::array<SetupCheckFinder, std::numeric_limits<uint8_t>::max() + 1> finders{};
    return finders[static_cast<size_t>(kind)];
}

void run(SetupCheckModel& model, std::initializer_list<SetupCheckKind> kinds) {
    for (const SetupCheckKind kind : kinds) runSetupCheck(model, kind);
}

} // namespace

void setSetupCheck(SetupCheckKind kind, SetupCheckFinder finder) {
    finderOf(kind) = finder;
}

void runSetupCheck(SetupCheckModel& model, SetupCheckKind kind) {
    const SetupCheckFinder find = finderOf(kind);
    if (!find) return;
    quor::WorkPauses::pause();
    SetupCheckAlgorithm& check = find(model);
    const SetupCheckUpdateScope scope(model, check);
    Setup& setup = model.getSetup();
    try {
        const uint64_t before = setup.getChangeCount();
        runInOneUpdate(check, setup);
        // During loading, events are held back. They are delivered here, so that the next check finds the
        // channels up to date.
        if (!setup.isInitialized() && setup.getChangeCount() != before) setup.flushNodeEvents();
    } catch (const std::exception& failure) {
        model.addError(failure.what(), {}, false);
        model.makeAllDue(); // it is unknown which items the check has looked at
    }
}

void runCommonChecks(SetupCheckModel& model) {
    run(model, {References, Events, Monitor, Limits, Units, Logic, Leds, Can, CanTransmit, Logging});
}

void runStartupChecks(SetupCheckModel& model) {
    model.makeAllDue();
    run(model, {Legacy, Predefined, Logging});
    runCommonChecks(model);
}

void runOrphanChecks(SetupCheckModel& model) {
    run(model, {Orphaned});
    runCommonChecks(model);
}

void clearAndRecheck(SetupCheckModel& model) {
    model.clear();
    model.makeAllDue();
    const SetupUndoScope scope(model.getSetup(), SetupUndoScope::Mode::Amend);
    runCommonChecks(model);
    runSetupCheck(model, Gauges);
}
