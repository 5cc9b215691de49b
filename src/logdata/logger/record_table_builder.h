#pragma once

#include "logdata/logger/record_table.h"

/// Prepares a setup for the display's logger. Writes the schedule into the gauge "LOGGER", adds gauges "LOG"
/// for the CAN records, and writes the number of each CAN record into its source. Use this on the copy of a
/// setup that is exported.
class RecordTableBuilder {
  public:
    /// `root` is the root of a setup's store. Throws a quor::Exception if the setup has no screen 0.
    explicit RecordTableBuilder(SetupItemAdaptor root);

    /// Replaces the results of earlier calls. Returns the table, whose warnings should be shown to the user.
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
