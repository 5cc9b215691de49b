#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "can/receive/can_port_setup.h"
#include "framework/base/guarded_object.h"

class ImportObdiiModel;
class ImportTreeDialog;
class wxWindow;
enum class ImportDbcMode;

namespace qwx {
class Action;
}

/// The commands that import the signals of a port from files, and export them. All commands show their
/// errors.
class CanDatabaseMenu final : public quor::GuardedObject {
  public:
    /// The page must outlive the menu. `editablePort` returns the port that the page shows, or an empty one
    /// if it may not be edited.
    CanDatabaseMenu(wxWindow& page, std::function<CanPortSetup()> editablePort);
    ~CanDatabaseMenu() override;

    /// Shows the menu below a button.
    void popUp(const wxWindow& button);

    // These functions ask the user for a file.
    void onImportDbc(ImportDbcMode mode);
    void onExportDbc();
    void onImportObdiiScan();
    void onImportObdiiDatabase();

    /// Reads a file and opens the import dialog for it. Other dialogs stay open. If the port may not be
    /// edited, throws a quor::Exception.
    void importDbc(const quor::String& path, ImportDbcMode mode);
    /// Call it when the setup is closed.
    void closeDialogs();

  private:
    /// Loads a file into the model. Returns false if the user aborts. The page may be destroyed meanwhile.
    using ObdiiLoader = std::function<bool(ImportObdiiModel& model, const quor::String& path, uint32_t port)>;

    using Command = std::function<void()>;

    std::unique_ptr<qwx::Action> createAction(const std::string& key, const char* icon, Command command,
                                              bool isForObdii = false);
    void openDbc(const quor::String& path, ImportDbcMode mode);
    void importObdii(const std::function<std::optional<quor::String>()>& chooseFile, const ObdiiLoader& load);
    void closeDbcDialogs();

    wxWindow& page;
    const std::function<CanPortSetup()> editablePort;
    const std::unique_ptr<qwx::Action> importAction, replaceAction, exportAction;
    const std::unique_ptr<qwx::Action> scanAction, obdiiAction; ///< only for displays with an OBD-II mode
    std::vector<quor::GuardedPtr<ImportTreeDialog>> dbcDialogs;
    quor::GuardedPtr<ImportTreeDialog> obdiiDialog;
};
