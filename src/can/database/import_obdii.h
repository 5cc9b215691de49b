#pragma once

#include <map>

#include "can/database/import_can.h"
#include "can/database/import_obdii_model.h"

/// Returns why a port can't be set to OBD-II mode; empty if it can. Only one port at a time may have this
/// mode.
quor::String refusalOfObdiiPort(const Setup& setup, uint32_t port);

/// Sets a port to OBD-II mode, and replaces all signals that it receives by the ticked parameters of a model.
/// The model must outlive the importer.
class ImportObdii final : public ImportCan {
  public:
    ImportObdii(const ImportObdiiModel& model, uint32_t port, const UserTask& task,
                DuplicateResolver resolver = {});

    /// Called for a control unit without an identifier, and returns the identifier. If it returns nothing,
    /// the import is cancelled.
    std::function<std::optional<quor::CanId>(const quor::String& unitName)> requestCanId;

  private:
    using Node = ImportObdiiModel::Node;

    bool isProtected() const override { return model.isProtected(); }
    void importDefinitions() override;

    void addUnit(const Node& unit);
    void importParameter(const ImportedSignal& signal, const ImportObdiiNode& row);

    const ImportObdiiModel& model;
    std::map<uint32_t, int> pidEcuCount; // how many units are asked for each parameter
    std::vector<ImportedSignal> signals;
    std::vector<const ImportObdiiNode*> rows; // the row of each signal in `signals`
    /// For parameters without a definition: `firstByte` is the first data byte of the answer.
    sdb::Database undefined;
    const sdb::Signal& firstByte =
        undefined.addNetwork().addMessage().addSignal({.startBit = 24, .length = 8});
};
