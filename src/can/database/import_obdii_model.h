#pragma once

#include <memory>
#include <optional>

#include "can/database/import_dbc_model.h"
#include "can/database/obdii_definitions.h"
#include "can/database/obdii_scan_log.h"

/// A bus has rows of units, with the icon of messages, and these have rows of parameters.
struct ImportObdiiNode : ImportRow {
    std::optional<uint16_t> speedKhz{}; ///< of a bus, unless nothing has answered there
    quor::CanId canId{};                ///< of a unit; 0 while it isn't known
    ObdiiPidInfo pid{};
    const sdb::Message* message = nullptr; ///< that defines a parameter; null without one
};

/// The parameters of OBD-II that can be imported, as a scan of a car has found them or a database lists them.
/// What fails to load throws a quor::Exception, and leaves the model as it was.
class ImportObdiiModel final : public ImportTreeModel<ImportObdiiNode> {
  public:
    ImportObdiiModel() : ImportTreeModel({}) {}

    /// Offers the parameters that the definitions know. One port starts ticked: this one, or else the first
    /// on which something has answered.
    void showScan(const std::vector<ObdiiPort>& ports, std::unique_ptr<ImportDbcModel> known,
                  std::optional<uint32_t> selectedPort);
    void loadDatabase(const CanDatabaseFile& file);

    /// Also true without definitions.
    bool isProtected() const { return !definitions || definitions->isProtected(); }

    bool isExpanded(const quor::ModelIndex&) const override { return true; }

  private:
    const sdb::Network& network() const { return definitions->database().networks.front(); }
    void addScannedPid(Node& unit, uint32_t id);
    void addDatabaseUnit(Node& bus, const ImportDbcModel::Node& sender);

    std::unique_ptr<ImportDbcModel> definitions;
};
