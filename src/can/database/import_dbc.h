#pragma once

#include "can/database/import_can.h"

class ImportDbcModel;
struct DisplayTypeInfo;

enum class ImportDbcMode {
    Import,
    /// Leaves the port with only the ticked signals and the display's own. Signals whose names are taken
    /// elsewhere are renamed without asking the user.
    Replace
};

/// Imports the ticked signals of a model, which must outlive the importer. A port in OBD-II mode leaves this
/// mode. Throws if the port is protected, or if a cycle time is wrong.
class ImportDbc final : public ImportCan {
  public:
    ImportDbc(const ImportDbcModel& model, uint32_t port, ImportDbcMode mode, const UserTask& task,
              DuplicateResolver resolver = {});

    /// Returns why a display can't receive a signal; empty if it can. Refused signals are left out.
    static quor::String refusalOf(const sdb::Signal& signal, const DisplayTypeInfo& display);
    /// Returns why a display has no frame for a signal; empty if it has one. This also applies to signals
    /// that the display sends.
    static quor::String refusalOfFrame(const sdb::Signal& signal, const DisplayTypeInfo& display);

  private:
    bool isProtected() const override;
    void importDefinitions() override;

    void checkRates();
    bool isWanted(const sdb::Signal& signal) const;

    const ImportDbcModel& model;
    const ImportDbcMode mode;
};
