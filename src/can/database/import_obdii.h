#pragma once

#include <map>

#include "can/database/import_can.h"
#include "can/database/import_obdii_model.h"

/// Why a port can't be set to OBD-II mode, which one port alone may have; empty when it can.
quor::String refusalOfObdiiPort(const Setup& setup, uint32_t port);

/// Sets a port to OBD-II mode, and replaces all that it receives by the parameters that are ticked in a
/// model, which outlives it.
class ImportObdii final : public ImportCan {
  public:
    ImportObdii(const ImportObdiiModel& model, uint32_t port, const UserTask& task,
                DuplicateResolver resolver = {});

    /// Is asked for the identifier of a unit that has none. Without an answer the import is cancelled.
    std::function<std::optional<quor::CanId>(const quor::String& unitName)> requestCanId;

  private:
    using Node = ImportObdiiModel::Node;

    bool isProtected() const override { return model.isProtected(); }
    void importDefinitions() override;

    void addUnit(const Node& unit);
    void importParameter(const ImportedSignal& signal, const ImportObdiiNode& row);

    const ImportObdiiModel& model;
    std::map<uint32_t, int> pidEcuCount; // how many units are asked for a parameter
    std::vector<ImportedSignal> signals;
    std::vector<const ImportObdiiNode*> rows; // of these signals
    /// Of an answer's data, for a parameter without a definition.
    sdb::Database undefined;
    const sdb::Signal& firstByte =
        undefined.addNetwork().addMessage().addSignal({.startBit = 24, .length = 8});
};
