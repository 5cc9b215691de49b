#include "app/shell/conversion_commands.h"

#include "app/settings/user_settings.h"
#include "app/shell/new_setup_dialog.h"
#include "app/shell/setup_commands.h"
#include "app/shell/shell.h"
#include "checks/conversion/convert_setup_dialog.h"
#include "checks/conversion/setup_converter.h"
#include "exchange/browse_setup_dialog.h"
#include "exchange/open_setup.h"
#include "exchange/setup_saver.h"
#include "framework/base/log.h"
#include "framework/base/translate.h"
#include "framework/services/file_handling.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "widgets/dialogs/last_folder.h"
#include "widgets/frames/frame.h"

using quor::translate;

namespace {

/// Proposes a path for the converted setup if the conversion couldn't save it.
void proposePath(Setup& converted, const Setup& source) {
    const quor::String former = proposedSetupPath(source);
    if (!converted.getFilePath().empty() || former.empty()) return;
    const quor::String path = SetupConverter::proposedPath(former, converted.getDisplayType().id);
    converted.attach(std::make_shared<ProposedSetupPath>(path));
}

/// Returns the converted setup; null if the user cancels or the conversion fails.
std::shared_ptr<Setup> convertSetupDialog(Shell& shell, const Setup& source) {
    SetupConverter::requireConvertible(source);
    NewSetupDialog choice(&shell.window, translate("Convert %0 Setup To").arg(source.getDisplayType().name));
    choice.showConversionOptions(source.getFilePath());
    choice.selectDisplayType(shell.setups.usualDisplayType());
    if (choice.ShowModal() != wxID_OK || choice.selectedDisplayType() == DISPLAY_UNKNOWN) return nullptr;

    ConvertSetupDialog conversion(&shell.window, translate("Convert Setup"));
    conversion.startConversion(source, choice.selectedDisplayType(), choice.resizesGaugesAndFonts());
    conversion.ShowModal();
    const std::shared_ptr<Setup> converted = conversion.convertedSetup();
    if (converted) proposePath(*converted, source);
    return converted;
}

/// Converts a setup and opens the result. Keeps the source alive, as another setup may be opened while the
/// dialogs are shown.
void convertAndOpen(Shell& shell, std::shared_ptr<Setup> source) {
    const std::shared_ptr<Setup> converted = convertSetupDialog(shell, *source);
    // Questions are allowed from here on, as the user has answered the dialogs.
    const quor::FileHandlingScope files(quor::FileHandlingFlags::Interactive);
    if (!converted || !shell.setups.mayCloseSetup()) return;
    CurrentSetup::instance().set(converted);
    const quor::String& path = converted->getFilePath();
    if (!path.empty()) UserSettings::instance().recentFiles.add(path);
}

void convertSetupFile(Shell& shell) {
    quor::logging::Log::writeInfo("AppMainFrame::convertSetup");
    BrowseSetupDialog dialog(&shell.window, translate("Convert Setup"), BrowseSetupMode::OpenSetup);
    if (dialog.ShowModal() != wxID_OK) return;
    quor::setLastFolder("last_setup", dialog.selectedFolder());
    if (std::shared_ptr<Setup> source = openSetupWithProgress(&shell.window, dialog.selectedPath()))
        convertAndOpen(shell, std::move(source));
}

void convertCurrentSetup(Shell& shell) {
    quor::logging::Log::writeInfo("AppMainFrame::convertCurrentSetup");
    if (isSetupEditable()) convertAndOpen(shell, CurrentSetup::instance().get());
}

} // namespace

void addConversionCommands(Shell& shell) {
    shell.actions.add("fileConvertSetup", "convert", [&shell] { convertSetupFile(shell); });
    shell.actions.add(
        "fileConvertCurrentSetup", "convert", [&shell] { convertCurrentSetup(shell); }, isSetupEditable);
}
