/*
 * Follows a shared installer download until the installer can be started. The constructor connects
 * to the download's signals and to an animation timer; each tick polls the progress into the bar
 * and the status text. The end of the download brings a last poll and then either a ready or a
 * failed state. Only the ready state enables the install button, and accept() relies on that
 * before it uses the file path in `item`.
 */
#include "app/updates/update_progress_dialog.h"

#include <wx/gauge.h>
#include <wx/weakref.h>

#include "app/updates/installer_download.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "platform/child_process.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/html_view.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/popups/tool_tip.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;

namespace {

constexpr int barRange = 1000;

} // namespace

UpdateProgressDialog::UpdateProgressDialog(wxWindow* mainWindow, const AppUpdateItem& item,
                                           std::shared_ptr<InstallerDownload> download)
    : Dialog(mainWindow, translate("Update %0").arg(quor::product::name),
             wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER, "AppUpdaterProgressDialog"),
      item(item),
      download(std::move(download)),
      notes(new qwx::HtmlView(this)),
      bar(new wxGauge(this, wxID_ANY, barRange)),
      stage(new qwx::Label(this, translate("Updating to %0").arg(item.version))),
      status(new qwx::Label(this, translate("Connecting..."))),
      installButton(qwx::createOkButton(this, translate("Install"))),
      cancelButton(qwx::createCancelButton(this)),
      timer(qwx::AnimTimer::instance()) {
    setDestroyWhenEnded(true);
    notes->SetPage(qwx::toolTipPage(item.whatsNew));
    // The disabled state is what accept() tests. Hiding also keeps the button out of the layout
    // until showReady() brings it back.
    installButton->Disable();
    installButton->Hide();
    layOut();

    // The parameter `download` has been moved from by now, so `this->` is needed to reach the
    // member.
    this->download->message.connect(this, [this](const String& text) { stage->SetLabelText(text); });
    this->download->finished.connect(this, &UpdateProgressDialog::onDownloadFinished);
    timer->tick.connect(this, &UpdateProgressDialog::onProgressTick);
}

UpdateProgressDialog::~UpdateProgressDialog() {
    download->cancel();
}

void UpdateProgressDialog::layOut() {
    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(installButton).add(cancelButton);
    auto all = qwx::SizerChain::vertical();
    all.add(new qwx::Label(this, translate("Whats new in %0").arg(item.version)))
        .add(notes, 1, wxEXPAND)
        .add(bar, 0, wxEXPAND)
        .add(stage, 0, wxEXPAND)
        .add(status, 0, wxEXPAND)
        .add(buttons, 0, wxEXPAND);
    setContent(all, {480, 480}, "AppUpdaterProgressDialog/geometry");
}

void UpdateProgressDialog::onProgressTick() {
    const AppUpdateProgress progress = download->progress();
    if (progress.isFinished) {
        bar->SetValue(barRange);
    } else if (progress.total > 0) {
        // The multiplication comes first, because an integer quotient received / total would stay
        // 0 until the end. With 3,000,000 of 12,000,000 bytes, the bar stands at 1000 * 3,000,000
        // / 12,000,000 = 250.
        bar->SetValue(int(barRange * progress.received / progress.total));
        const String text =
            translate("%0 of %1").arg(quor::sizeText(progress.received)).arg(quor::sizeText(progress.total));
        if (text != status->GetLabelText()) status->SetLabelText(text);
    } else {
        // Without a known total there is no fraction to show, so the bar only signals activity.
        bar->Pulse();
    }
}

void UpdateProgressDialog::onDownloadFinished(const AppUpdateItem& result) {
    onProgressTick();
    timer = nullptr;
    // The result replaces the item given at construction, as it brings the error text and the file
    // path that accept() needs.
    item = result;
    if (item.error.empty()) {
        showReady();
    } else {
        showFailure(item.error);
    }
}

void UpdateProgressDialog::showFailure(const String& reason) {
    stage->SetLabelText(translate("Download Failed"));
    status->SetLabelText(reason);
    status->SetToolTip(reason);
    cancelButton->SetLabel(translate("Close"));
}

void UpdateProgressDialog::showReady() {
    stage->SetLabelText(download->progress().wasAlreadyDownloaded
                            ? translate("Installer was already downloaded")
                            : translate("Download completed"));
    status->SetLabelText(translate("%0 %1 is ready to install").arg(item.name).arg(item.version));
    installButton->Enable();
    installButton->Show();
    installButton->SetDefault();
    // The button was hidden when the sizers last placed the controls, so it needs a new layout to
    // get its room.
    Layout();
    RequestUserAttention(wxUSER_ATTENTION_INFO);
}

void UpdateProgressDialog::accept() {
    if (!installButton->IsEnabled()) return;
    // Posted, so that this dialog is closed before the main window.
    quor::MessageDelegateServer::instance().post(
        [mainWindow = wxWeakRef<wxWindow>(GetParent()), path = quor::toSystemPath(item.filePath)] {
            platform::ProgramStart installer;
            installer.arguments = {path};
            const auto install = [&] { platform::launchDetached(installer); };
            if (!runGuarded(mainWindow, install) && mainWindow) mainWindow->Close();
        });
    Dialog::accept();
}
