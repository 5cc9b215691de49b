/*
 * Moves selected components between setups by way of setup files. Export copies the components
 * that the user ticks into a new setup for the same display type and saves it; import loads a file
 * and copies the ticked components into the open setup. Both use the same dialog and leave the
 * copying to `copyComponents`. In the returned `ComponentTransfer`, an empty path without the
 * failure flag means that the user stopped.
 */
#include "exchange/components/component_transfer.h"

#include <wx/utils.h>

#include "exchange/components/component_copy.h"
#include "exchange/components/transfer_dialog.h"
#include "exchange/setup_file_wildcard.h"
#include "exchange/xml/display_setup_xml.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/unit_preferences.h"
#include "setup/store/ids.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/last_folder.h"
#include "widgets/dialogs/run_with_pauses.h"

using quor::String;
using quor::translate;
using quor::logging::Level;

namespace {

ComponentTransfer failedTransfer(const String& path, const String& reason) {
    return {path, {{Level::Error, reason}}, true};
}

/// Copies the unit preferences, so that channels are shown in the same units.
void takeUnitPreferences(const Setup& source, UnitPreferences& preferences) {
    // Automatic application stays off while the units are set one by one. The source's own flag is
    // taken last, with off as the default.
    preferences.setAutoApply(false);
    const quor::RCPtr<SetupItem> list = source.getInfoItem()->firstItem(TID_UNIT_PREFERENCES);
    for (const auto& preference : list->getGroup(TID_UNIT_PREFERENCES)->items())
        preferences.setUnits(quor::units::UnitID::fromText(preference->getString(VID_UNITS)));
    preferences.setAutoApply(list->getBool(VID_AUTO, false));
}

} // namespace

void saveComponents(const Setup& source, const std::vector<quor::RCPtr<SetupItem>>& components,
                    const String& path, const TransferProgress& progress) {
    // The components go into a new setup, so the source is only read. If the copy or `progress`
    // throws, `saveCopy` isn't reached and nothing is written.
    const std::shared_ptr<Setup> carrier = Setup::createNew(source.getDisplayType().id);
    takeUnitPreferences(source, carrier->part<UnitPreferences>());
    copyComponents(components, *carrier, progress);
    carrier->keepHistory(); // without a history, `saveCopy` would load the setup again
    carrier->saveCopy(path);
}

ComponentTransfer exportSetupComponents(wxWindow* parent, const std::shared_ptr<Setup>& setup) {
    if (setup->getSetupKind() != Setup::Kind::Display)
        return failedTransfer({}, translate("Current setup type does not support component export."));
    TransferDialog dialog(parent, *setup, nullptr);
    if (dialog.model.rowCount() == 0)
        return failedTransfer({}, translate("No components available to export."));
    if (dialog.ShowModal() != wxID_OK) return {};

    const String ending = setupExtension(setup->getDisplayType().id);
    // A setup without a path gets the stem "setup", so the proposed name is "setup components."
    // plus the extension.
    const String stem =
        setup->getFilePath().empty() ? String("setup") : quor::fileStemAll(setup->getFilePath());
    // With the setup's own name, the file would replace the setup.
    qwx::FileDialogOptions file{.path = stem + " components." + ending,
                                .message = translate("Export Setup Components"),
                                .directory = quor::getLastFolder("last_setup", "Setups"),
                                .defaultExtension = ending,
                                .wildcard = "*." + ending,
                                .style = wxFD_SAVE | wxFD_OVERWRITE_PROMPT};
    if (!file.show(parent)) return {};
    try {
        // The count is compared after each pause, as the setup can change while the work is
        // paused. A difference throws out of `saveComponents` before it saves, and the handler
        // below turns it into a failure message. So the file can't mix two states of the setup.
        const uint64_t state = setup->getChangeCount();
        const bool isDone = runWithPauses(parent, file.message, [&](const WorkPause& pause) {
            saveComponents(*setup, dialog.model.checkedComponents(), file.path, [&](double fraction) {
                pause(fraction);
                if (setup->getChangeCount() != state)
                    throw quor::Exception(translate("The setup has changed meanwhile."));
            });
        });
        // Stopped work counts like a cancelled dialog: no path, no messages, no failure.
        if (!isDone) return {};
    } catch (const std::exception& error) {
        return failedTransfer(file.path,
                              translate("Failed to export setup file: %0").arg(String(error.what())));
    }
    return {file.path, {}};
}

ComponentTransfer importSetupComponents(wxWindow* parent, const std::shared_ptr<Setup>& target) {
    qwx::FileDialogOptions file{.message = translate("Import Setup Components"),
                                .directory = quor::getLastFolder("last_setup", "Setups"),
                                .wildcard = setupFileWildcard(BrowseSetupMode::OpenSetup, 0) + "|" +
                                            translate("XML Files (*.xml)|*.xml"),
                                .style = wxFD_OPEN | wxFD_FILE_MUST_EXIST};
    if (!file.show(parent)) return {};
    ImportedSetup source;
    if (!runWithPauses(parent, file.message,
                       [&](const WorkPause& pause) { source = loadSetupForImport(file.path, pause); }))
        return {};
    // Without a setup, the loader's messages are passed on as the reason for the failure.
    if (!source.setup) return {file.path, source.messages, true};

    const quor::String nothing = translate("No components available to import.");
    if (source.setup->getSetupKind() == Setup::Kind::Locked) return failedTransfer(file.path, nothing);
    TransferDialog dialog(parent, *source.setup, target.get());
    if (dialog.model.rowCount() == 0) return failedTransfer(file.path, nothing);
    // The file is already chosen here, so its path is returned though nothing was copied. This
    // isn't a failure.
    if (dialog.ShowModal() != wxID_OK) return {file.path, {}};
    try {
        const wxBusyCursor busy;
        // The copy is all or nothing: if it throws, the target is unchanged when the handler
        // reports the error. Otherwise its warnings become the messages.
        return {file.path, copyComponents(dialog.model.checkedComponents(), *target)};
    } catch (const std::exception& error) {
        return failedTransfer(file.path, String(error.what()));
    }
}
