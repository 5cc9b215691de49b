#pragma once

#include <memory>

#include "app/updates/update_feed.h"
#include "widgets/frames/dialog.h"
#include "widgets/windows/anim_timer.h"

class InstallerDownload;
class wxGauge;
namespace qwx {
class Button;
class HtmlView;
class Label;
} // namespace qwx

/// Shows the release notes of a build while its installer is downloaded, and starts the installer on request.
/// Closing the dialog cancels the download. The dialog isn't modal, and deletes itself.
class UpdateProgressDialog final : public qwx::Dialog {
  public:
    UpdateProgressDialog(wxWindow* mainWindow, const AppUpdateItem& item,
                         std::shared_ptr<InstallerDownload> download);
    ~UpdateProgressDialog() override;

    /// Starts the installer, and asks the main window to close.
    void accept() override;

  private:
    void layOut();
    void onProgressTick();
    void onDownloadFinished(const AppUpdateItem& result);
    void showFailure(const quor::String& reason);
    void showReady();

    AppUpdateItem item;
    const std::shared_ptr<InstallerDownload> download;
    qwx::HtmlView* const notes;
    wxGauge* const bar;
    qwx::Label* const stage;
    qwx::Label* const status;
    qwx::Button* const installButton;
    qwx::Button* const cancelButton;
    quor::RefCountedGuardedPtr<qwx::AnimTimer> timer; // null after the end of the download
};
