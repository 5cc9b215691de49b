#pragma once

#include <memory>
#include <optional>

#include "can/database/import_dbc_model.h"
#include "can/database/obdii_definitions.h"
#include "can/database/obdii_scan_log.h"

/// A row of the tree: a bus, a control unit on a bus, or a parameter of a unit. Units have the icon of
/// messages.
struct ImportObdiiNode : ImportRow {
    std::optional<uint16_t> speedKhz{}; ///< empty for a bus on which no unit has answered
    quor::CanId canId{};                ///< the identifier of a unit; 0 if it isn't known
    ObdiiPidInfo pid{};
    const sdb::Message* message = nullptr; ///< the definition of a parameter; null if there is none
};

/// The OBD-II parameters that can be imported, either from the scan of a car or from a database. If a file
/// can't be loaded, `loadDatabase` throws a quor::Exception and changes nothing.
class ImportObdiiModel final : public ImportTreeModel<ImportObdiiNode> {
  public:
    ImportObdiiModel() : ImportTreeModel({}) {}

    /// Shows the scanned parameters that `known` defines, and ticks those of `selectedPort`. Without a port,
    /// ticks those of the first port on which a unit has answered.
    void showScan(const std::vector<ObdiiPort>& ports, std::unique_ptr<ImportDbcModel> known,
                  std::optional<uint32_t> selectedPort);
    void loadDatabase(const CanDatabaseFile& file);

    /// True if the definitions are protected, or if there are none.
    bool isProtected() const { return !definitions || definitions->isProtected(); }

    bool isExpanded(const quor::ModelIndex&) const override { return true; }

  private:
    const sdb::Network& network() const { return definitions->database().networks.front(); }
    void addScannedPid(Node& unit, uint32_t id);
    void addDatabaseUnit(Node& bus, const ImportDbcModel::Node& sender);

    std::unique_ptr<ImportDbcModel> definitions;
};
