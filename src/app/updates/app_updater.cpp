#include "app/updates/app_updater.h"

#include <wx/utils.h>

#include "app/updates/update_progress_dialog.h"
#include "framework/base/characters.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "framework/serial/xml/xml_codec.h"
#include "framework/services/file_version.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "widgets/dialogs/notification.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;
using quor::XmlCodec;
using quor::logging::Log;
using qwx::NotificationController;

namespace {

constexpr const char* enabledSetting = "updates/enabled";

bool looksForUpdates() {
    return quor::appSettings().getValue(enabledSetting, true).toBool();
}

bool isNewerVersion(const AppUpdateItem& item) {
    return quor::parseVersion(item.version) > quor::parseVersion(quor::product::version);
}

/// Removes all but letters, digits, points and single blanks. The text comes from the server and becomes part
/// of a file's name.
String cleanFileNamePart(const String& text) {
    String clean;
    for (const wchar_t character : text.view()) {
        const bool isBlank = character == ' ' && !clean.EndsWith(L" ");
        if (isBlank || character == '.' || quor::isDigit(character) || quor::isAlpha(character))
            clean += wxUniChar(character);
    }
    return clean;
}

String installerPath(const AppUpdateItem& item) {
    const String name = "Setup " + cleanFileNamePart(item.name) + " " + cleanFileNamePart(item.version);
    return quor::appendPath(quor::knownFolder(quor::ProgramFolder::Downloads), name + " Update.run");
}

qwx::TaskDialogDescription updateQuestion(const AppUpdateItem& item) {
    const String current = quor::parseVersion(quor::product::version).toString();
    return {.title = quor::product::name,
            .icon = FindThemedPng("app-update.48x48"),
            .mainInstruction = translate("Update %0?").arg(quor::product::name),
            .content = translate("An newer version is available to download."),
            .commandLinks = {{.id = wxID_YES,
                              .label = translate("Update to version %0").arg(item.version),
                              .icon = FindThemedPng("go"),
                              .note = translate("You are currently running version %0").arg(current)}},
            .buttons = {{.id = wxID_CANCEL, .label = translate("Cancel")}},
            .checkBoxLabel = translate("Check for updates automatically"),
            .checkBoxValue = looksForUpdates()};
}

} // namespace

AppUpdater::AppUpdater(wxWindow& mainWindow, const String& keyRing)
    : mainWindow(mainWindow), checker(keyRing) {
    checker.updateInfo.connect(this, &AppUpdater::onUpdateInfo);
}

AppUpdater::~AppUpdater() {
    closeNotification();
}

void AppUpdater::checkForUpdatesAuto(const String& feedUrl) {
    if (!looksForUpdates()) {
        Log::writeInfo("Check for updates is disabled");
        return;
    }
    Log::writeInfo("Checking for updates (auto): ", feedUrl);
    checker.check(feedUrl, false);
}

void AppUpdater::checkForUpdates(const String& feedUrl) {
    Log::writeInfo("Checking for updates: ", feedUrl);
    checker.check(feedUrl, true);
}

void AppUpdater::onUpdateInfo(const AppUpdateInfo& info) {
    try {
        showResult(info);
    } catch (const std::exception& error) {
        Log::writeError("Update check exception: ", error.what());
        if (info.isUserInitiated) showUpdateCheckError(error.what());
    }
}

void AppUpdater::showResult(const AppUpdateInfo& info) {
    if (!info.item.error.empty()) {
        Log::writeError("Update check fail: ", info.item.error);
        if (info.isUserInitiated) showUpdateCheckError(info.item.error);
    } else if (!isNewerVersion(info.item)) {
        if (info.isUserInitiated) showNoUpdates();
    } else if (info.isUserInitiated) {
        showUpdateDialog(info.item);
    } else {
        showUpdateNotification(info.item);
    }
}

void AppUpdater::showUpdateNotification(const AppUpdateItem& item) {
    closeNotification();
    const auto download = [self = quor::GuardedPtr<AppUpdater>(this), item] {
        if (self) runGuarded(&self->mainWindow, [&] { self->downloadAndInstall(item); });
    };
    const String text = translate("<b>Update Available</b><br/>%0 version %1 is available to download.")
                            .arg(quor::product::name)
                            .arg(XmlCodec::escaped(item.version));
    notification = NotificationController::showInfo(
        FindThemedPng("app-update"), text,
        {{translate("Download && Install Update..."), download}, {translate("Remind Me Later"), {}}});
}

void AppUpdater::showUpdateDialog(const AppUpdateItem& item) {
    qwx::TaskDialog dialog(&mainWindow, updateQuestion(item));
    const int choice = dialog.ShowModal();
    quor::appSettings().setValue(enabledSetting, dialog.isChecked()); // also if the user declines
    if (choice == wxID_YES) downloadAndInstall(item);
}

void AppUpdater::showNoUpdates() {
    closeNotification();
    notification = NotificationController::showInfo(
        translate("<b>No Updates Available</b><br/>You are already up to date.<br/>%0 %1")
            .arg(quor::product::name)
            .arg(quor::product::version));
}

void AppUpdater::showUpdateCheckError(const String& reason) {
    closeNotification();
    notification = NotificationController::showError(
        translate("<b>Update Check Error</b><br/>An error occurred whilst checking for updates:<br/>%0")
            .arg(XmlCodec::escaped(reason)));
}

void AppUpdater::closeNotification() {
    qwx::closeNotification(notification);
}

void AppUpdater::downloadAndInstall(AppUpdateItem item) {
    closeNotification();
    const wxBusyCursor busy;
    item.filePath = installerPath(item);
    quor::createDirectories(quor::parentPath(item.filePath));
    (new UpdateProgressDialog(&mainWindow, item, checker.downloadAndCheckUpdate(item)))->Show();
}
