#include "widgets/dialogs/file_browse_edit.h"

#include <wx/dcclient.h>
#include <wx/sizer.h>
#include <wx/tokenzr.h>

#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "framework/models/settings_properties.h"
#include "framework/services/quick_look.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/path_drop_target.h"
#include "widgets/graphics/elide.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/text_edit.h"

namespace qwx {

namespace {

constexpr size_t historyLength = 10;
constexpr wchar_t historySeparator = L';';

std::vector<quor::String> loadHistory(const quor::String& key) {
    const wxString stored = quor::appSettings().getValue(key, "").toString();
    const wxArrayString paths = wxStringTokenize(stored, historySeparator, wxTOKEN_STRTOK);
    return {paths.begin(), paths.end()};
}

void addToHistory(const quor::String& key, const quor::String& path) {
    if (path.Contains(historySeparator)) return; // the path would be split when it is loaded
    auto paths = loadHistory(key);
    std::erase(paths, path);
    paths.insert(paths.begin(), path);
    quor::String stored;
    for (size_t i = 0; i < paths.size() && i < historyLength; ++i) {
        if (i > 0) stored += historySeparator;
        stored += paths[i];
    }
    quor::appSettings().setValue(key, stored);
}

/// Returns the typed folder, or the folder of a typed file.
quor::String folderIn(const quor::String& typed) {
    return quor::lookQuickly(typed).findsFolder ? typed : quor::parentPath(typed);
}

/// Returns the extension in a text such as "*.dbc", or the text itself if it has no dot.
quor::String extensionOf(const quor::String& pattern) {
    const quor::String extension = quor::fileExtensionNoDot(pattern);
    return extension.empty() ? pattern : extension;
}

} // namespace

FileBrowseEdit::FileBrowseEdit(wxWindow* parent, const quor::String& buttonLabel, long style)
    : ButtonEdit(parent, {}, buttonLabel, style) {
    edit->committed.connect(this, &FileBrowseEdit::onTyped);
    button->clicked.connect(this, [this] { browse(); });
    edit->SetDropTarget(
        new PathDropTarget([this](const std::vector<quor::String>& paths) { enter(paths.front()); }));
}

void FileBrowseEdit::setPath(const quor::String& path) {
    const bool isRefused = !requiredExtension.empty() && !path.empty() &&
                           !quor::hasExtension(path, extensionOf(requiredExtension));
    if (isRefused) return pathRejected.emit(path);
    options.path = path;
    SetToolTip(path);
    edit->setText(showNameOnly ? quor::fileName(path) : path);
}

void FileBrowseEdit::commit() {
    if (!historyKey.empty() && !path().empty()) addToHistory(historyKey, path());
    pathChanged.emit(path());
}

void FileBrowseEdit::clear() {
    enter({});
}

void FileBrowseEdit::enter(const quor::String& path) {
    const quor::Guard self(this);
    setPath(path);
    if (self.isAlive() && options.path == path) commit();
}

void FileBrowseEdit::onTyped(const quor::String& text) {
    if (!showNameOnly) {
        options.path = text;
        options.directory = folderIn(text);
        return commit();
    }
    const quor::String folder = folderIn(text);
    if (!folder.empty()) options.directory = folder;
    enter(folder.empty() && !text.empty() ? quor::appendPath(options.directory, text) : text);
}

bool FileBrowseEdit::browse() {
    FileDialogOptions chosen = options;
    const quor::Guard self(this);
    if (!chosen.show(this) || !self.isAlive()) return false;
    const quor::String before = path();
    options = chosen;
    options.path = before; // kept until the new path is accepted
    enter(chosen.path);
    return true;
}

void FileBrowseEdit::setHistoryKey(const quor::String& key) {
    historyKey = key;
    if (key.empty() || historyButton) return;
    historyButton = new Button(this, FindThemedPng("drop-down"));
    historyButton->clicked.connect(this, &FileBrowseEdit::showHistory);
    const size_t last = GetSizer()->GetItemCount() - 1;
    GetSizer()->Insert(last, historyButton, 0, wxEXPAND);
    Layout();
}

void FileBrowseEdit::showHistory() {
    MenuPopup menu;
    const wxClientDC dc(edit);
    for (const quor::String& entry : loadHistory(historyKey)) {
        const quor::String label = shortenPath(entry, edit->GetSize().x, dc);
        menu.append(wxControl::EscapeMnemonics(label), [this, entry] { enter(entry); });
    }
    if (menu.GetMenuItemCount() == 0) menu.append(quor::translate("No file history"), [] {});
    const wxPoint place = edit->GetPosition() + wxPoint(0, edit->GetSize().y - 1);
    PopupMenu(&menu, place);
}

std::shared_ptr<quor::SettingsProperty> FileBrowseEdit::fileNameSetting(const quor::String& key) {
    const quor::GuardedPtr<FileBrowseEdit> self(this);
    return std::make_shared<quor::SettingsPropertyLambda>(
        key, [self] { return self ? quor::Variant(self->path()) : quor::Variant::null(); },
        [self](const quor::Variant& value) {
            if (self) self->setPath(value.toString());
        });
}

std::shared_ptr<quor::SettingsProperty> FileBrowseEdit::directorySetting(const quor::String& key) {
    const quor::GuardedPtr<FileBrowseEdit> self(this);
    return std::make_shared<quor::SettingsPropertyLambda>(
        key, [self] { return self ? quor::Variant(self->options.directory) : quor::Variant::null(); },
        [self](const quor::Variant& value) {
            if (self) self->options.directory = value.toString();
        });
}

} // namespace qwx
