#pragma once

#include <memory>

#include "app/updates/update_checker.h"

class wxWindow;
namespace qwx {
class Notification;
}

/// Looks for new builds, tells the user of them, and fetches the one that the user wants.
class AppUpdater final : public quor::GuardedObject {
  public:
    /// Dialogs stand over the main window, which must outlive this. Installers count when their signature is
    /// by a key on the ring.
    explicit AppUpdater(wxWindow& mainWindow, const quor::String& keyRing = makerKeyRing());
    ~AppUpdater() override;

    /// Looks for updates unless the user has forbidden it, and tells only of a new build.
    void checkForUpdatesAuto(const quor::String& feedUrl);
    /// Looks for updates because the user asked, who gets an answer in any case.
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
