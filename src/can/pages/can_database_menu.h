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

/// The commands by which what a port receives comes from files and goes to them, and the dialogs that they
/// leave open. All show their failures. Each is an action, such as "CanReceiveTab/menuImportDBC".
class CanDatabaseMenu final : public quor::GuardedObject {
  public:
    /// The page outlives it. The function answers the port that the page shows; none unless it may be edited.
    CanDatabaseMenu(wxWindow& page, std::function<CanPortSetup()> editablePort);
    ~CanDatabaseMenu() override;

    /// Below a button.
    void popUp(const wxWindow& button);

    // These ask for a file.
    void onImportDbc(ImportDbcMode mode);
    void onExportDbc();
    void onImportObdiiScan();
    void onImportObdiiDatabase();

    /// Opens the dialog for a file once it is read, beside those that are open. Throws a quor::Exception when
    /// the page shows a port that may not be edited.
    void importDbc(const quor::String& path, ImportDbcMode mode);
    /// When their setup goes.
    void closeDialogs();

  private:
    /// False when the user aborts it. The page may be gone then.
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
    const std::unique_ptr<qwx::Action> scanAction, obdiiAction; ///< for displays with an OBD-II mode
    std::vector<quor::GuardedPtr<ImportTreeDialog>> dbcDialogs;
    quor::GuardedPtr<ImportTreeDialog> obdiiDialog;
};
