#pragma once

#include <map>
#include <tuple>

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

    /// What tells a value from all others: the unit that answers, the request, and the place in the answer.
    using Value = std::tuple<quor::CanId, uint8_t, uint32_t, int, int, uint32_t>;
    void findNamesOfUser();
    quor::String nameOf(const Value& value, const quor::String& usual) const;
    void keepNameOfUser(const Value& value, SetupItem& source) const;

    void importUnit(const Node& unit);
    void importPid(const ImportObdiiNode& row, quor::CanId unitId, const quor::String& suffix);
    void createRawPidChannel(const ObdiiPidInfo& pid, quor::CanId unitId, const quor::String& suffix);

    const ImportObdiiModel& model;
    std::map<Value, quor::String> namesOfUser;
    std::map<uint32_t, int> pidEcuCount; // how many units are asked for a parameter
};
