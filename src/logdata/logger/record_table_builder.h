#pragma once

#include "logdata/logger/record_table.h"

/// Writes into a setup what the display's logger follows: the schedule into the gauge "LOGGER", a gauge "LOG"
/// for each record of CAN, and into their sources how they are found in a log. It is meant for the copy that
/// is exported.
class RecordTableBuilder {
  public:
    /// Of the root of a setup's store. Throws a quor::Exception for one without a display or its screen 0.
    explicit RecordTableBuilder(SetupItemAdaptor root);

    /// Replaces what was written before. Answers the table, whose warnings the user should see.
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
