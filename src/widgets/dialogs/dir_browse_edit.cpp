#include "widgets/dialogs/dir_browse_edit.h"

#include <wx/dirdlg.h>
#include <wx/tokenzr.h>

#include "widgets/buttons/button.h"
#include "widgets/dialogs/path_drop_target.h"
#include "widgets/inputs/text_edit.h"

namespace qwx {

namespace {

constexpr wchar_t separator = L';';

} // namespace

DirBrowseEdit::DirBrowseEdit(wxWindow* parent, const quor::String& buttonLabel)
    : ButtonEdit(parent, {}, buttonLabel) {
    button->clicked.connect(this, &DirBrowseEdit::browse);
    edit->SetDropTarget(
        new PathDropTarget([this](const std::vector<quor::String>& paths) { addDirectories(paths); }));
}

std::vector<quor::String> DirBrowseEdit::directories() const {
    const wxArrayString folders = wxStringTokenize(text(), separator, wxTOKEN_STRTOK);
    return {folders.begin(), folders.end()};
}

quor::String DirBrowseEdit::firstDirectory() const {
    const auto folders = directories();
    return folders.empty() ? quor::String() : folders.front();
}

void DirBrowseEdit::addDirectories(const std::vector<quor::String>& folders) {
    if (folders.empty()) return;
    quor::String newText = folders.front();
    if (allowMultiple) {
        newText = quor::String::fromTrimmed(text());
        while (newText.EndsWith(separator)) newText.RemoveLast();
        for (const quor::String& folder : folders) {
            if (!newText.empty()) newText += separator;
            newText += folder;
        }
    }
    const quor::Guard self(this);
    setText(newText);
    if (self.isAlive()) edit->committed.emit(newText);
}

void DirBrowseEdit::browse() {
    const quor::String present = allowMultiple ? firstDirectory() : text();
    const quor::Guard self(this);
    const quor::String chosen =
        wxDirSelector(message, present.empty() ? initialDirectory : present, style, wxDefaultPosition, this);
    if (self.isAlive() && !chosen.empty()) addDirectories({chosen});
}

} // namespace qwx
