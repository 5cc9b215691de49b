#pragma once

#include <memory>

#include "app/updates/update_checker.h"

class wxWindow;
namespace qwx {
class Notification;
}

/// Looks for new builds, tells the user about them, and downloads the one that the user wants.
class AppUpdater final : public quor::GuardedObject {
  public:
    /// `mainWindow` is the parent of dialogs, and must outlive the updater. Installers are accepted if one of
    /// the keys in `keyRing` has signed them.
    explicit AppUpdater(wxWindow& mainWindow, const quor::String& keyRing = makerKeyRing());
    ~AppUpdater() override;

    /// Looks for updates, unless the user has turned that off. Shows a message only if there is a new build.
    void checkForUpdatesAuto(const quor::String& feedUrl);
    /// Looks for updates at the user's request, unless a check is running. Always shows the result.
    void checkForUpdates(const quor::String& feedUrl);

  private:
    void onUpdateInfo(const AppUpdateInfo& info);
    void showResult(const AppUpdateInfo& info);
    void showUpdateNotification(const AppUpdateItem& item);
    void showUpdateDialog(const AppUpdateItem& item);
    void showNoUpdates();
    void showUpdateCheckError(const quor::String& reason);
    void closeNotification();
    void downloadAndInstall(AppUpdateItem item);

    wxWindow& mainWindow;
    AppUpdateChecker checker;
    std::weak_ptr<qwx::Notification> notification;
};
