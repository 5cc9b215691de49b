#include "widgets/dialogs/file_dialog.h"

#include <wx/arrstr.h>

#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/services/wildcards.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/dialogs/message_box.h"

namespace qwx {

namespace {

quor::String patternOf(const wxFileDialog& dialog) {
    const auto filters = quor::parseFileTypeFilter(dialog.GetWildcard());
    const auto index = static_cast<size_t>(dialog.GetFilterIndex());
    return index < filters.size() ? filters[index].patterns : quor::String();
}

/// Adds the extension of the chosen filter, unless the path has an extension of any filter.
quor::String completed(const quor::String& path, const wxFileDialog& dialog) {
    for (const quor::FileTypeFilter& filter : quor::parseFileTypeFilter(dialog.GetWildcard()))
        if (!quor::defaultExtension(filter.patterns).empty() &&
            quor::matchesAnyWildcard(quor::split(filter.patterns, ";"), quor::fileName(path)))
            return path;
    return quor::withWholeExtension(path, quor::defaultExtension(patternOf(dialog)));
}

int filterFor(const quor::String& pattern, const quor::String& wildcard) {
    const auto filters = quor::parseFileTypeFilter(wildcard);
    for (size_t index = 0; index < filters.size(); ++index) {
        if (filters[index].patterns.StartsWith(pattern)) return static_cast<int>(index);
    }
    return 0;
}

} // namespace

FileDialog::FileDialog(wxWindow* parent, const quor::String& message, const quor::String& directory,
                       const quor::String& file, const quor::String& wildcard, long style)
    : wxFileDialog(parent, message, directory, file, wildcard, style, wxDefaultPosition, wxDefaultSize,
                   L"filedlg") {
    gtk::matchFiltersInAnyCase(*this, GetWildcard());
}

wxString FileDialog::GetPath() const {
    const quor::String path = wxFileDialog::GetPath();
    return HasFdFlag(wxFD_SAVE) && !path.empty() ? completed(path, *this) : path;
}

wxString FileDialog::GetFilename() const {
    return quor::fileName(GetPath());
}

int FileDialog::ShowModal() {
    int answer = wxFileDialog::ShowModal();
    while (answer == wxID_OK && !mayWrite()) answer = wxFileDialog::ShowModal();
    return answer;
}

// Asks whether to replace an existing file. The desktop has only checked the name without the added
// extension.
bool FileDialog::mayWrite() {
    if (!HasFdFlag(wxFD_OVERWRITE_PROMPT)) return true; // before `GetPath`, which fails for several files
    const quor::String path = GetPath();
    if (path == wxFileDialog::GetPath() || !quor::pathExists(path)) return true;
    const auto question =
        quor::translate("File '%0' already exists, do you really want to overwrite it?").arg(path);
    return AppMessageBox(question, wxYES_NO | wxNO_DEFAULT | wxICON_QUESTION, GetParent()) == wxID_YES;
}

bool FileDialogOptions::show(wxWindow* parent) {
    // The toolkit needs the folder and the name separately.
    const quor::String folder = quor::parentPath(path);
    FileDialog dialog(parent, message.empty() ? quor::translate("Select File") : message,
                      folder.empty() ? directory : folder, quor::fileName(path), wildcard, style);
    dialog.SetFilterIndex(filterFor(defaultExtension, wildcard));
    if (dialog.ShowModal() != wxID_OK) return false;
    if (style & wxFD_MULTIPLE) {
        wxArrayString chosen;
        dialog.GetPaths(chosen);
        paths.assign(chosen.begin(), chosen.end());
    } else {
        path = dialog.GetPath();
        paths = {path};
    }
    if (!paths.empty()) directory = quor::parentPath(paths.front());
    defaultExtension = patternOf(dialog);
    return true;
}

} // namespace qwx
