#include "exchange/browse_setup_dialog.h"

#include "framework/base/translate.h"
#include "framework/models/last_folder.h"
#include "framework/services/files.h"
#include "framework/services/paths.h"
#include "setup/displaytypes/display_type_table.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/message_box.h"

using quor::String;

namespace {

bool endsWith(const String& path, const String& ending) {
    return path.lower().EndsWith(ending.lower());
}

/// Without the point before it; empty when every name will do.
String endingOf(BrowseSetupMode mode, uint16_t displayType) {
    switch (mode) {
        case BrowseSetupMode::SaveSetup:
            return setupExtension(displayType);
        case BrowseSetupMode::SaveLockedSetup:
            return packageExtension(displayType);
        case BrowseSetupMode::ExportScreenPackage:
            return "qvnscreen";
        default:
            return {};
    }
}

} // namespace

String withWholeEnding(const String& path, const String& ending) {
    if (ending.empty() || endsWith(path, "." + ending)) return path;
    const String first = ending.BeforeFirst('.');
    const String last = ending.AfterLast('.');
    if (first != last && endsWith(path, "." + first)) return path + "." + ending.AfterFirst('.');
    return (endsWith(path, "." + last) ? quor::removeExtension(path) : path) + "." + ending;
}

BrowseSetupDialog::BrowseSetupDialog(wxWindow* parent, const String& title, BrowseSetupMode mode,
                                     const String& initialPath, uint16_t displayType)
    : parent(parent),
      title(title),
      mode(mode),
      displayType(displayType),
      path(initialPath.empty() ? quor::getLastFolder("last_setup", "Setups") : initialPath) {}

bool BrowseSetupDialog::show() {
    const bool isFolder = quor::isDirectory(path);
    const long style =
        isSaveMode(mode) ? wxFD_SAVE | wxFD_OVERWRITE_PROMPT : wxFD_OPEN | wxFD_FILE_MUST_EXIST;
    qwx::FileDialog dialog(parent, title, isFolder ? path : quor::parentPath(path),
                           isFolder ? String() : quor::fileName(path), setupFileWildcard(mode, displayType),
                           style);
    while (dialog.ShowModal() == wxID_OK) {
        const String chosen = dialog.GetPath();
        path = completed(chosen);
        if (path == chosen || mayReplace()) return true;
    }
    return false;
}

String BrowseSetupDialog::currentFolder() const {
    return quor::isDirectory(path) ? path : quor::parentPath(path);
}

String BrowseSetupDialog::completed(const String& chosen) const {
    return isSaveMode(mode) ? withWholeEnding(chosen, endingOf(mode, displayType)) : chosen;
}

bool BrowseSetupDialog::mayReplace() const {
    if (!quor::pathExists(path)) return true;
    const auto question = quor::translate("\"%1\" already exists.  Overwrite?").arg(quor::fileName(path));
    return AppMessageBox(question, wxYES_NO | wxICON_QUESTION, parent) == wxID_YES;
}
