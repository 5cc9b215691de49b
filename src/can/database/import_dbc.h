#pragma once

#include "can/database/import_can.h"

class ImportDbcModel;
struct DisplayTypeInfo;

enum class ImportDbcMode {
    Import,
    /// What the port receives is what the file brings afterwards, but for the display's own signals. Nobody
    /// is asked: names that others than this port's signals have are left to them.
    Replace
};

/// Imports the signals that are ticked in a model, which outlives it. A port in OBD-II mode leaves that mode.
/// It refuses a protected port, and messages whose cycle times can't be had.
class ImportDbc final : public ImportCan {
  public:
    ImportDbc(const ImportDbcModel& model, uint32_t port, ImportDbcMode mode, const UserTask& task,
              DuplicateResolver resolver = {});

    /// Why a display would never receive a signal, which is then left out; empty when it would.
    static quor::String refusalOf(const sdb::Signal& signal, const DisplayTypeInfo& display);
    /// The same for one that no frame can hold, whoever sends it.
    static quor::String refusalOfPlace(const sdb::Signal& signal);

  private:
    bool isProtected() const override;
    void importDefinitions() override;

    void checkRates();
    bool isWanted(const sdb::Signal& signal) const;

    const ImportDbcModel& model;
    const ImportDbcMode mode;
};
