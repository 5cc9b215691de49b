/*
 * Lets the user save, rename, delete, import and export scheme files, with a list that mirrors
 * them. Each command changes the file first and the list afterwards, so a failure, which is thrown
 * as an exception, leaves the list as it was. Commands that need a selected scheme rely on their
 * buttons being disabled without one. The shortcuts being edited belong to the caller; they are
 * written to files here, but of the model itself only the scheme's name is changed.
 */
#include "app/shortcuts/action_schemes_dialog.h"

#include <algorithm>

#include "app/shortcuts/action_groups.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/text_prompt.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;

namespace {

constexpr const char* folderKey = "folders/last_action_scheme";

/// Returns the folder that was last used for import or export.
String exchangeFolder() {
    // The stored folder may have been deleted or be on a drive that is gone, so it is used only if
    // it exists.
    const String folder = quor::appSettings().getValue(folderKey, "").toString();
    return quor::isDirectory(folder) ? folder : quor::getDocumentsPath("export");
}

/// Returns an empty path if the user cancels.
String askForFile(wxWindow* parent, const String& title, long style) {
    qwx::FileDialog dialog(parent, title, exchangeFolder(), {},
                           translate("Action Schemes (*.quorvnact)|*.quorvnact"), style);
    if (dialog.ShowModal() != wxID_OK) return {};
    const String path = dialog.GetPath();
    // The folder is remembered as soon as a file is chosen, even if the import or export then
    // fails.
    quor::appSettings().setValue(folderKey, quor::parentPath(path));
    return path;
}

bool isConfirmed(wxWindow* parent, const String& question) {
    return AppMessageBox(question, wxYES_NO | wxNO_DEFAULT | wxICON_QUESTION, parent) == wxID_YES;
}

} // namespace

ActionSchemesConfigDialog::ActionSchemesConfigDialog(wxWindow* parent, ActionGroupModel& shortcuts,
                                                     const std::vector<ActionScheme>& existing)
    : Dialog(parent, translate("Configure Action Schemes"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      shortcuts(shortcuts),
      grid(new qwx::ModelGridAuto(this)) {
    // The dialog works on its own copy, so the caller's list doesn't follow the changes made here.
    schemes.assign({existing.begin(), existing.end()});
    grid->setSelectionMode(qwx::SelectionMode::Rows);
    // Schemes are deleted with the button, which asks first and removes the file as well as the
    // row.
    grid->setDeleteKeyEnabled(false);
    grid->setModel(&schemes);
    grid->gridSelectionChanged.connect(this, &ActionSchemesConfigDialog::updateButtons);
    // `layOut` fills `selectionButtons`, so it must run before `updateButtons` sets their first
    // state.
    layOut();
    updateButtons();
}

void ActionSchemesConfigDialog::layOut() {
    auto commands = qwx::SizerChain::vertical();
    const auto add = [&](const char* label, void (ActionSchemesConfigDialog::*command)(),
                         bool needsSelection) {
        auto* const button = new qwx::Button(this, translate(label));
        // `command` is captured by value, since the parameters of `add` are gone when the button
        // is clicked. The commands throw to report failures, so they run inside `runGuarded`.
        button->clicked.connect(this, [this, command] { runGuarded(this, [&] { (this->*command)(); }); });
        // `save`, `rename`, `remove` and `exportScheme` dereference `selectedScheme()` without a
        // check. A new command that does the same must pass true for `needsSelection`.
        if (needsSelection) selectionButtons.push_back(button);
        commands.add(button, 0, wxEXPAND);
    };
    add("Save New...", &ActionSchemesConfigDialog::saveNew, false);
    add("Save", &ActionSchemesConfigDialog::save, true);
    add("Rename", &ActionSchemesConfigDialog::rename, true);
    add("Delete", &ActionSchemesConfigDialog::remove, true);
    add("Import...", &ActionSchemesConfigDialog::importScheme, false);
    add("Export...", &ActionSchemesConfigDialog::exportScheme, true);

    auto main = qwx::SizerChain::horizontal();
    main.add(grid, 1, wxEXPAND).add(commands);
    auto content = qwx::SizerChain::vertical();
    content.add(main, 1, wxEXPAND).add(qwx::createOkButton(this), 0, wxALIGN_RIGHT);
    setContent(content, {300, 300}, "ActionSchemesConfigDialog/geometry");
}

// The pointer leads into `schemes`, so it mustn't be kept when rows are added or erased.
ActionScheme* ActionSchemesConfigDialog::selectedScheme() {
    const quor::ModelIndex index = grid->selection().first();
    return schemes.isValid(index) ? &schemes.rowAt(index) : nullptr;
}

void ActionSchemesConfigDialog::updateButtons() {
    for (qwx::Button* const button : selectionButtons) button->Enable(selectedScheme());
}

bool ActionSchemesConfigDialog::mayReplace(const String& path, const String& question) {
    return !quor::pathExists(path) || showAppMessageBox(question, wxYES_NO | wxNO_DEFAULT, this) == wxID_YES;
}

/// Adds the scheme to the list unless it is there already, and selects it.
void ActionSchemesConfigDialog::addScheme(const ActionScheme& scheme) {
    const auto existing = std::ranges::find(schemes.rows(), scheme.path, &ActionScheme::path);
    // The row is computed before appending. For a new scheme it equals the old number of rows,
    // which is the index the appended row gets: with three schemes in rows 0 to 2, the new one is
    // selected in row 3.
    const auto row = int(existing - schemes.rows().begin());
    if (existing == schemes.rows().end()) schemes.append(scheme);
    grid->setSelection(quor::ModelSelection(quor::ModelIndex(row, 0)));
}

void ActionSchemesConfigDialog::saveNew() {
    const String name = qwx::textInputDialog(translate("Please provide a name for the new scheme"), {}, {},
                                             this, translate("New Scheme"));
    if (name.empty()) return;
    const String path = actionSchemePath(name);
    if (!mayReplace(path, translate("A scheme called \"%1\" already exists.  Overwrite?").arg(name))) return;
    // The name is passed along because `schemeName` still holds the previous scheme's name.
    shortcuts.save(path, name);
    addScheme({name, path});
}

void ActionSchemesConfigDialog::save() {
    if (!isConfirmed(this, translate("Overwrite selected scheme?"))) return;
    const ActionScheme scheme = *selectedScheme();
    shortcuts.save(scheme.path, scheme.name);
    // Set only after the file has been written, so a failed save doesn't change the name.
    shortcuts.schemeName = scheme.name;
}

void ActionSchemesConfigDialog::rename() {
    // A copy, because the row is overwritten below.
    const ActionScheme old = *selectedScheme();
    const String name = qwx::textInputDialog(translate("Please provide a new name for the scheme"), old.name,
                                             {}, this, translate("New Scheme"));
    if (name.empty() || name == old.name) return;
    const String path = actionSchemePath(name);
    if (!mayReplace(path, translate("A scheme called \"%1\" already exists.  Overwrite?").arg(name))) return;
    if (!quor::moveFile(old.path, path)) throw quor::Exception(translate("Failed to rename the scheme"));
    // If the shortcuts being edited belong to this scheme, their name has to follow, or they would
    // refer to a scheme that no longer exists.
    if (shortcuts.schemeName == old.name) shortcuts.schemeName = name;
    const quor::ModelIndex renamed = grid->selection().first();
    schemes.rowAt(renamed) = {name, path};
    // Going backwards, erasing a row shifts only rows that were already visited. If C in row 2 of
    // A, B, C is renamed to A, row 2 is skipped, row 1 has another path, and row 0 is erased,
    // which leaves B and the new A.
    for (int row = schemes.rowCount() - 1; row >= 0; --row) // removes the row of a scheme that was replaced
        if (row != renamed.row() && schemes.rows()[row].path == path) schemes.eraseRow(row);
    schemes.notifyChanged();
}

void ActionSchemesConfigDialog::remove() {
    if (!isConfirmed(this, translate("This will permanently delete the selected scheme.  Continue?"))) return;
    if (!quor::deleteFile(selectedScheme()->path))
        throw quor::Exception(translate("Failed to delete the scheme"));
    schemes.eraseRow(grid->selection().first().row());
    updateButtons();
}

void ActionSchemesConfigDialog::importScheme() {
    const String file = askForFile(this, translate("Import Action Scheme"), wxFD_OPEN | wxFD_FILE_MUST_EXIST);
    if (file.empty()) return;
    // Loading into a separate model shows whether the file can be read and gives its scheme name,
    // without touching the shortcuts being edited.
    ActionGroupModel imported(shortcuts.actions());
    // The constructor copied the name of the scheme in use. Without clearing it, a file that has
    // no name could be imported under that one.
    imported.schemeName.clear();
    bool isLoaded = false;
    try {
        isLoaded = imported.load(file);
    } catch (const quor::Exception& error) {
        throw quor::Exception(translate("Failed to import scheme: %1").arg(error.message()));
    }
    if (!isLoaded) throw quor::Exception(translate("Failed to open the file"));
    // A file "night.quorvnact" that contains no name becomes the scheme "night". Either way the
    // name must pass the check in `actionSchemePath`.
    const String name =
        imported.schemeName.empty() ? quor::removeExtension(quor::fileName(file)) : imported.schemeName;
    const String path = actionSchemePath(name);
    if (!mayReplace(path, translate("A scheme with the same name is already installed.  Overwrite?"))) return;
    if (!quor::copyFile(file, path, true)) throw quor::Exception(translate("Failed to import the file"));
    addScheme({name, path});
    AppMessageBox(translate("Scheme has been imported."), wxOK | wxICON_INFORMATION, this);
}

// Copies the stored file, so changes that haven't been saved to the scheme aren't exported. The
// file dialog itself asks before replacing a file, so `mayReplace` isn't needed.
void ActionSchemesConfigDialog::exportScheme() {
    const String file =
        askForFile(this, translate("Export Action Scheme"), wxFD_SAVE | wxFD_OVERWRITE_PROMPT);
    if (!file.empty() && !quor::copyFile(selectedScheme()->path, file, true))
        throw quor::Exception(translate("Failed to export the scheme"));
}
