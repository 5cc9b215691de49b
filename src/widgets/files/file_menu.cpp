/*
 * Builds the context menus for selected files and for the folder itself, and carries out their
 * commands. Both menus add commands through `appendCommand`, which notes that one was chosen and
 * runs it inside `runGuarded`; the helpers report failure by throwing an exception there. `show`
 * opens the menu and then tells the caller whether such a command was run. Rename is added without
 * this wrapper, so it doesn't count.
 */
#include "widgets/files/file_menu.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/desktop_files.h"
#include "framework/services/files.h"
#include "platform/file_manager.h"
#include "widgets/actions/context_menu.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/text_prompt.h"
#include "widgets/files/file_transfer.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/run_guarded.h"

namespace qwx {

using quor::FileTransfer;
using quor::ShellPath;
using quor::String;
using quor::StringList;
using quor::translate;

namespace {

// Stops at the first file that no program opens. The files before it stay open, and those after it
// aren't tried.
void open(const StringList& paths) {
    for (const String& path : paths) {
        if (quor::openOnDesktop(path)) continue;
        throw quor::Exception(translate("No program opens \"%0\".").arg(quor::fileName(path)));
    }
}

/// Moves files to the wastebasket. Some media have none: then the user is asked whether to delete the files
/// for good.
void remove(wxWindow& window, const StringList& paths) {
    StringList remaining;
    // The files are moved one at a time, so that one failure doesn't keep the others from the
    // wastebasket. Those already moved stay there, whatever the user answers below.
    std::ranges::copy_if(paths, std::back_inserter(remaining),
                         [](const String& path) { return !quor::moveToWastebasket({path}); });
    if (remaining.empty()) return;
    const String question =
        remaining.size() == 1
            ? translate("\"%0\" can't be moved to the wastebasket.\n\nDelete it for good?")
                  .arg(quor::fileName(remaining[0]))
            : translate("%0 items can't be moved to the wastebasket.\n\nDelete them for good?")
                  .arg(int(remaining.size()));
    // "No" is the default button, so pressing Enter by habit deletes nothing.
    if (AppMessageBox(question, wxYES_NO | wxNO_DEFAULT | wxICON_WARNING, &window) != wxID_YES) return;
    for (const String& path : remaining) {
        if (quor::deleteWithContent(path)) continue;
        throw quor::Exception(translate("\"%0\" can't be deleted.").arg(quor::fileName(path)));
    }
}

void showProperties(const StringList& paths) {
    std::vector<std::filesystem::path> files;
    std::ranges::transform(paths, std::back_inserter(files), quor::toSystemPath);
    if (!platform::showFileProperties(files))
        throw quor::Exception(translate("There is no file manager that shows the properties."));
}

/// Saves a link in the folder for each file on the clipboard.
void pasteShortcuts(const String& folder) {
    const auto files = filesOnClipboard();
    if (!files) return;
    for (const String& path : files->paths) {
        quor::ShellLink link = {ShellPath::at(path), quor::fileName(path), {}};
        // A file "notes.txt" gets the link "notes.txt.desktop". Only if that name is taken is
        // another one made, so an existing file isn't overwritten.
        const String file = quor::pathInFolder(folder, quor::fileName(path) + ".desktop");
        if (!link.save(quor::pathExists(file) ? quor::makeUniqueFileName(file) : file))
            throw quor::Exception(translate("\"%0\" can't be written.").arg(quor::fileName(file)));
    }
}

} // namespace

bool FileMenu::show(wxPoint position) {
    // The default position means that no point was given, as when the menu is opened with the
    // keyboard. Any other position is on the screen, while `PopupMenu` expects it relative to the
    // window.
    if (position == wxDefaultPosition)
        popUpContextMenu(window, *this);
    else
        window.PopupMenu(this, window.ScreenToClient(position));
    return hasRun;
}

wxMenuItem* FileMenu::appendCommand(const String& label, Command command) {
    return append(label, [this, command = std::move(command)] {
        // Set before the command runs, so a command that fails halfway also counts. It may have
        // changed some files by then.
        hasRun = true;
        runGuarded(&window, command);
    });
}

// The commands keep their own copies of the paths, so the caller's list may change or go away. The
// window is held by reference and has to outlive the menu.
FilesMenu::FilesMenu(wxWindow& window, const StringList& paths, Command rename) : FileMenu(window) {
    appendCommand(translate("Open"), [paths] { open(paths); });
    AppendSeparator();
    appendCommand(translate("Cut"), [paths] { putFilesOnClipboard({paths, FileTransfer::Move}); });
    appendCommand(translate("Copy"), [paths] { putFilesOnClipboard({paths, FileTransfer::Copy}); });
    AppendSeparator();
    // Offered for a single file, and only if the caller has passed a way to rename it. Choosing it
    // leaves `hasRun` false.
    if (rename && paths.size() == 1) append(translate("Rename"), std::move(rename));
    appendCommand(translate("Delete"), [&window, paths] { remove(window, paths); });
    AppendSeparator();
    appendCommand(translate("Properties"), [paths] { showProperties(paths); });
}

FolderMenu::FolderMenu(wxWindow& window, const ShellPath& folder, Command newFolder) : FileMenu(window) {
    const String path = folder.getFileSystemPath();
    // The top item has no path, so nothing can be pasted there. Both paste commands are still
    // shown, but disabled, and the menu ends after them.
    const bool canPaste = !path.empty() && canPasteFiles();
    appendCommand(translate("Paste"), [&window, path] { pasteFiles(&window, path); })->Enable(canPaste);
    appendCommand(translate("Paste Shortcut"), [path] { pasteShortcuts(path); })->Enable(canPaste);
    if (path.empty()) return;
    AppendSeparator();
    // This default drops the path of the new folder. A caller that wants to select the folder has
    // to pass a command of its own.
    if (!newFolder) newFolder = [&window, folder] { createFolder(window, folder); };
    appendCommand(translate("New Folder"), std::move(newFolder));
    AppendSeparator();
    appendCommand(translate("Properties"), [path] { showProperties({path}); });
}

ShellPath createFolder(wxWindow& window, const ShellPath& folder) {
    const String name = textInputDialog(translate("Name for New Folder"), {},
                                        FindThemedPng("folder-open.48x48"), &window, translate("New Folder"));
    // Without a name, nothing is made and the returned path is empty, which callers have to
    // expect. `folder` itself needs a file system path.
    if (name.empty()) return {};
    return ShellPath::at(quor::makeFolder(folder.getFileSystemPath(), name));
}

} // namespace qwx
