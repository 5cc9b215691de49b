#pragma once

#include "logdata/logger/record_table.h"

/// Writes what a display's logger needs into a setup: the schedule into the gauge "LOGGER", a gauge "LOG" for
/// each CAN record, and into the sources of these records where a log contains them. Use this on the copy of
/// a setup that is exported.
class RecordTableBuilder {
  public:
    /// `root` is the root of a setup's store. Throws a quor::Exception if the setup has no display, or the
    /// display has no screen 0.
    explicit RecordTableBuilder(SetupItemAdaptor root);

    /// Replaces what was written before. Returns the table, whose warnings should be shown to the user.
    RecordTable build(CanLogging canLogging);

  private:
    void removeLogGauges();
    void clearSources(CanLogging canLogging);
    void writeCanRecords(const RecordTable& table);
    void addLogGauge(uint16_t id, const SetupItemAdaptor& output);
    void writeSchedule(const RecordTable& table);

    SetupItemAdaptor root;
    SetupItemAdaptor display;
    SetupItemAdaptor screen;
};
