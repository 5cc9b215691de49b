/*
 * Joins the address bar, the places, the folder tree, the file list and the name box. A request
 * for a folder goes to the tree, whose `pathChanged` runs `enterFolder`. That method stores the
 * folder, hands it to the other parts and the history, and emits `folderChanged` last. The name
 * box gets its text from the list or the user, and `acceptName` takes it as a file or as a pattern
 * for the list. Slots may destroy the panel, so code that goes on after opening a folder asks a
 * `Guard` first.
 */
#include "widgets/files/file_browser_panel.h"

#include <wx/utils.h>
#include <wx/wupdlock.h>

#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/models/settings_properties.h"
#include "framework/serial/xml/archive_xml.h"
#include "framework/services/files.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/files/file_address_bar.h"
#include "widgets/files/file_list_grid.h"
#include "widgets/files/file_places_panel.h"
#include "widgets/files/file_tree_grid.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter.h"

namespace qwx {

using quor::ShellPath;
using quor::String;

// The parts are created in the order in which the header declares them. `leftSplitter` and `list`
// use parts made before them as parents, so the declarations must keep that order.
FileBrowserPanel::FileBrowserPanel(wxWindow* parent)
    : Panel(parent),
      addressBar(new FileAddressBar(this)),
      mainSplitter(new Splitter(this)),
      leftSplitter(new Splitter(mainSplitter)),
      places(new FilePlacesPanel(leftSplitter)),
      tree(new FileTreeGrid(leftSplitter)),
      files(new Panel(mainSplitter)),
      list(new FileListGrid(files)),
      name(new TextEdit(files)) {
    list->setColumns({FileListColumn::Name, FileListColumn::Modified});
    arrange();
    connectSignals();
}

void FileBrowserPanel::arrange() {
    constexpr int leftWidth = 230, placesHeight = 120;
    auto nameRow = SizerChain::horizontal();
    nameRow.add(new Label(files, quor::translate("Name:")), 0, wxALIGN_CENTRE_VERTICAL)
        .add(name, 1, wxALIGN_CENTRE_VERTICAL);
    files->SetSizer(SizerChain::vertical().add(list, 1, wxEXPAND).add(nameRow, 0, wxEXPAND).build());
    leftSplitter->split(places, tree, SplitDirection::Stacked);
    leftSplitter->panes().setPaneSizes(placesHeight, -1);
    mainSplitter->split(leftSplitter, files, SplitDirection::SideBySide);
    mainSplitter->panes().setPaneSizes(leftWidth, -1);
    SetSizer(SizerChain::vertical().add(addressBar, 0, wxEXPAND).add(mainSplitter, 1, wxEXPAND).build());
}

void FileBrowserPanel::connectSignals() {
    addressBar->pathSelected.connect(this, &FileBrowserPanel::setFolder);
    places->placeSelected.connect(this, &FileBrowserPanel::setFolder);
    // The tree already shows the folder when it emits this, so the signal skips `setFolder`, which
    // would set the tree's path again.
    tree->pathChanged.connect(this, &FileBrowserPanel::enterFolder);
    list->selectedPathChanged.connect(this, &FileBrowserPanel::onListSelection);
    list->selectedFileReplaced.connect(this, [this](const String& path) { selectionChanged.emit(path); });
    list->itemActivated.connect(this, &FileBrowserPanel::onListActivated);
    list->folderEdited.connect(tree, &FileTreeGrid::refresh);
    name->enterPressed.connect(this, [this] { acceptName(); });
    // The empty handler doesn't call `Skip`, which keeps the event from propagating to the parent
    // windows.
    Bind(wxEVT_TEXT_ENTER, [](wxCommandEvent&) {}); // the dialog stays: Enter may only have led to a folder
}

// The current folder.

void FileBrowserPanel::setFolder(const ShellPath& path) {
    const bool isFile = path.isFile();
    const String fileName = isFile ? quor::fileName(path.getFileSystemPath()) : String();
    const quor::Guard guard(this);
    openFolder(isFile ? path.parent() : path);
    // Set after the folder is open, as `enterFolder` may clear a name equal to `listedName`. For
    // C:\data\a.csv, the tree goes to C:\data and the box then gets a.csv.
    if (guard.isAlive() && isFile) setNameText(fileName);
}

void FileBrowserPanel::openFolder(const ShellPath& path) {
    const wxBusyCursor busy;
    const wxWindowUpdateLocker locker(this);
    tree->setPath(path, false); // also calls `enterFolder`
}

void FileBrowserPanel::enterFolder(const ShellPath& path) {
    const bool isOther = !(path == folder);
    folder = path;
    addressBar->setPath(folder);
    places->showFolder(folder);
    if (isOther) list->setFolder(folder);
    // Clears the box only while it still holds the text from the list. If the list gave a.csv and
    // the user has typed b.csv, b.csv stays.
    if (isOther && forgetsListedNames && nameText() == listedName) setNameText({});
    // Comes before the signal, because the tool bar asks `canGoBack` and `canGoForward` in its
    // slot.
    if (folder.isValid()) history.push(folder);
    folderChanged.emit(folder);
}

void FileBrowserPanel::openPath(const String& path) {
    if (path.empty() || path == currentFolderPath()) return;
    String existing = quor::absolutePath(path);
    // If only C:\a exists and C:\a\b\c is asked for, a yes creates the path, a no climbs to C:\a,
    // and a failed creation leaves the panel where it is.
    if (!quor::pathExists(existing)) {
        if (!offerToCreate(existing)) return;
        while (!quor::pathExists(existing)) existing = quor::parentPath(existing);
    }
    // Not `openFolder`, as the typed path may name a file.
    setFolder(ShellPath::at(existing));
}

/// Offers to create a folder. Returns false only if the folder can't be created.
bool FileBrowserPanel::offerToCreate(const String& path) {
    const String question = quor::translate("The folder \"%1\" does not exist.  Create it?").arg(path);
    // A refusal counts as true, so that `openPath` goes on to the nearest folder that exists.
    if (AppMessageBox(question, wxYES_NO | wxICON_QUESTION, this) != wxID_YES) return true;
    try {
        quor::createDirectories(path);
        return true;
    } catch (const std::exception&) {
        AppMessageBox(quor::translate("Failed to create \"%1\".").arg(path), wxOK, this);
        return false;
    }
}

void FileBrowserPanel::goBack() {
    if (canGoBack()) setFolder(history.back());
}

void FileBrowserPanel::goForward() {
    if (canGoForward()) setFolder(history.forward());
}

void FileBrowserPanel::goUp() {
    tree->goUp();
}

void FileBrowserPanel::refresh() {
    places->refresh();
    places->showFolder(folder);
    tree->refresh();
    list->refresh();
}

bool FileBrowserPanel::canMakeFolder() const {
    return list->canMakeFolder();
}

void FileBrowserPanel::newFolder() {
    list->newFolder();
}

// The file's name.

String FileBrowserPanel::nameText() const {
    return name->text();
}

void FileBrowserPanel::setNameText(const String& text) {
    name->setText(text);
}

void FileBrowserPanel::focusName() {
    name->SetFocus();
    name->SelectAll();
}

void FileBrowserPanel::setListFilter(const String& patterns) {
    list->setFilter(patterns);
}

const String& FileBrowserPanel::defaultExtension() const {
    return list->defaultExtension();
}

void FileBrowserPanel::onListSelection() {
    const auto items = list->selectedItems();
    quor::StringList names;
    // With more than one item selected, folders included, each file name is quoted: a.csv and
    // b.csv give "a.csv" "b.csv". A single a.csv stays bare. If only folders are selected, the
    // name box keeps its text.
    for (const FileListItem& item : items)
        if (!item.info.isDirectory) names.push_back(items.size() == 1 ? item.name : "\"" + item.name + "\"");
    if (!names.empty()) {
        listedName = quor::join(names, " ");
        setNameText(listedName);
    }
    selectionChanged.emit(items.empty() || items.front().info.isDirectory ? String() : items.front().path);
}

void FileBrowserPanel::onListActivated(const ShellPath& path) {
    const auto items = list->selectedItems();
    if (items.size() == 1 && !items.front().info.isDirectory) {
        // Sets the name again, as the user may have typed another one since the file was selected.
        setNameText(items.front().name);
        return acceptName();
    }
    // Accepts all selected files, as the name box has their names.
    if (items.size() > 1 && !items.front().info.isDirectory) return acceptName();
    const bool isFile = path.isFile();
    const quor::Guard guard(this);
    setFolder(path);
    if (guard.isAlive() && isFile) acceptName();
}

void FileBrowserPanel::acceptName() {
    const String text = nameText();
    // The text *.csv becomes a filter, but an existing name with such a character counts as a
    // file. An empty or unknown name is accepted as well, so slots of `fileAccepted` have to deal
    // with it.
    const bool isPattern = text.find_first_of(L"*?") != String::npos &&
                           !quor::pathExists(quor::appendPath(currentFolderPath(), text));
    if (!isPattern) return fileAccepted.emit();
    filterBy(text);
}

/// Filters the list by a pattern. The text may begin with another folder, which is then shown.
void FileBrowserPanel::filterBy(const String& text) {
    // In C:\data, the text sub\*.csv gives C:\data\sub as the folder and *.csv as the filter. If
    // that folder doesn't exist, the current one stays and is filtered.
    const String whole = quor::appendPath(currentFolderPath(), text);
    const String wanted = quor::isDirectory(whole) ? whole : quor::parentPath(whole);
    const quor::Guard guard(this);
    if (wanted != currentFolderPath() && quor::isDirectory(wanted)) setFolder(ShellPath::at(wanted));
    if (!guard.isAlive()) return;
    setListFilter(quor::fileName(text));
    setNameText({});
}

// Sizes of the parts.

void FileBrowserPanel::serializeLayout(quor::Archive& archive) {
    const auto serialize = [&](const char* element, Splitter& splitter) {
        if (const quor::ArchiveScope scope(element, archive); scope) splitter.serialize(archive);
    };
    serialize("main_splitter", *mainSplitter);
    serialize("left_splitter", *leftSplitter);
    if (archive.isLoading()) layoutFromTop(tree);
}

std::shared_ptr<quor::SettingsProperty> FileBrowserPanel::layoutSetting(const String& key) {
    // The setting may outlive the panel. The guarded pointer is then null, and nothing is stored
    // or loaded.
    return quor::lenientXmlSetting(key, [self = quor::GuardedPtr(this)](quor::Archive& archive) {
        if (const quor::ArchiveScope scope("v", archive); scope && self) self->serializeLayout(archive);
    });
}

} // namespace qwx
