/*
 * Shows the items of a folder as a sorted grid, and lets the user select, open, drag, rename and
 * create them. The items are in `files`, and `sorted` puts them into the order of the grid, so a
 * grid row has to be mapped before it is used with `files`, whereas rows from `modelSelection` fit
 * as they are. The selection is remembered as paths in `wantedPaths`, and `followList` selects
 * them again when the list has changed. While `isFollowingList` is set, changes of the selection
 * don't count as the user's. Slots may destroy the grid, hence the guards.
 */
#include "widgets/files/file_list_grid.h"

#include <algorithm>
#include <exception>
#include <utility>

#include <wx/settings.h>
#include <wx/utils.h>

#include "framework/base/characters.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/desktop_files.h"
#include "framework/services/wildcards.h"
#include "widgets/files/file_transfer.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/graphics/text_scale.h"
#include "widgets/grid/bitmap_cell_renderer.h"
#include "widgets/grid/empty_notice.h"
#include "widgets/grid/header_view.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/app.h"
#include "widgets/windows/destroy_later.h"
#include "widgets/windows/panel.h"
#include "widgets/windows/run_guarded.h"

namespace qwx {

using quor::ModelIndex;
using quor::String;

namespace {

/// Returns the ending that tells a file's kind, such as ".csv" or ".jw24.qvn". A number after a dot belongs
/// to the name.
String endingOf(const String& name) {
    // The last part may have 8 characters and the one before it 4, and each must begin with a
    // letter. So trace.jw24.qvn gives .jw24.qvn, report.2024.csv gives .csv, a.backup.zip gives
    // .zip, and v1.5 gives nothing. A dot at the very start doesn't begin an ending.
    constexpr size_t longestParts[] = {8, 4};
    wxString rest = name;
    for (const size_t longest : longestParts) {
        const size_t dot = rest.rfind('.');
        if (dot == wxString::npos || dot == 0) break;
        const wxString part = rest.substr(dot + 1);
        if (part.empty() || part.length() > longest || !quor::isAlpha(char32_t(part[0].GetValue())) ||
            part.Contains(L" "))
            break;
        rest.Truncate(dot);
    }
    return name.substr(rest.length());
}

/// Adds the file's former ending to a new name without one.
String withEndingOf(const String& path, const String& newName) {
    // Renaming a.csv to b gives b.csv, and to b.2 gives b.2.csv, but b.txt stays as typed. Folders
    // and empty names are left alone.
    const bool keepsEnding = !newName.empty() && !quor::isDirectory(path) && endingOf(newName).empty();
    return keepsEnding ? newName + endingOf(quor::fileName(path)) : newName;
}

} // namespace

FileListGrid::FileListGrid(wxWindow* parent)
    : AbstractModelGrid(parent, 0), notice(new EmptyNotice(*this, {})) {
    sorted.setSourceModel(&files);
    setModel(&sorted);
    header = &addHeaderView(*this).attachSortProxy(sorted);

    const int rowHeight = lengthForTexts(24);
    const quor::RCPtr renderer(new BitmapGridCellRenderer);
    renderer->setMinimumHeight(rowHeight);
    renderer->setIconColumnWidth(rowHeight);
    setCellRenderer(renderer);
    fitRowHeightToRenderer();
    look.setEllipsize(true);
    setColumns({FileListColumn::Name, FileListColumn::Size, FileListColumn::Type, FileListColumn::Modified});
    header->setSortIndicator(0, quor::ModelSortMode::Ascending);

    setSelectionMode(SelectionMode::Rows);
    setSelectionPolicy(SelectionPolicy::Extended);
    behaviour.keepsSelectionByModel = true;
    setEditTriggers(EditTrigger::Key);
    setDeleteKeyEnabled(false);
    setCancelsEditOnFocusLoss(true);
    connectSignals();
    acceptDrops();
}

FileListGrid::~FileListGrid() {
    if (nameEdit) nameEdit->committed.disconnect(this); // the editor is destroyed later than this object
}

void FileListGrid::connectSignals() {
    selectionChanged.connect(this, &FileListGrid::onSelectionChanged);
    activated.connect(this, [this] { activate(); });
    dragStarted.connect(this, [this] {
        if (currentFolder().isTop()) return; // places can't be moved
        // The drag may have moved files out of the folder, so it is read again afterwards.
        dragFiles(*this, selectedPaths());
        onEdited();
    });
    // Set before the list changes and reset by `followList`, so that a selection lost on the way
    // doesn't overwrite `wantedPaths`.
    files.layoutAboutToChange.connect(this, [this] { isFollowingList = true; });
    files.changed.connect(this, &FileListGrid::followList);
    files.shownRows = [this] {
        std::vector<int> rows;
        const auto [first, last] = visibleRowRange();
        for (int row = std::max(first, 0); row <= last; ++row)
            rows.push_back(sorted.mapToDelegate({row, 0}).row());
        return rows;
    };
    readingDelay.Bind(wxEVT_TIMER, [this](wxTimerEvent&) {
        // The timer is started by `setFolder`, so a folder that is read within 400 milliseconds
        // shows no notice. `followList` removes the text when reading is done.
        if (files.isReading()) notice->setText(quor::translate("Reading..."));
    });
    renameDelay.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { editClickedName(); });
}

void FileListGrid::acceptDrops() {
    const auto itemAt = [this](const ModelIndex& index) {
        const FileListItem* const item = itemAtRow(index.row());
        return item ? quor::ShellPath::at(item->path) : currentFolder();
    };
    acceptFileDrops(*this, itemAt, [this] { onEdited(); });
}

void FileListGrid::setFolder(const quor::ShellPath& folder) {
    const wxBusyCursor busy;
    const quor::Guard guard(this);
    // An open editor holds the list until `destroyEditor` releases it, so the edit has to end
    // first.
    endEdit(false);
    // Also empties `wantedPaths` through `onSelectionChanged`, or else paths of the old folder
    // would remain wanted. Slots that hear of it may destroy the grid.
    if (!(folder == currentFolder())) clearSelection();
    if (!guard.isAlive()) return;
    files.setFolder(folder);
    constexpr int patience = 400; // milliseconds
    readingDelay.StartOnce(patience);
}

void FileListGrid::setFilter(const String& patterns) {
    extension = quor::defaultExtension(patterns);
    files.setFilter(patterns);
}

void FileListGrid::setColumns(const std::vector<FileListColumn>& columns) {
    files.setColumns(columns);
    const MeasureDc dc(GetFont());
    for (int column = 0; column < int(columns.size()); ++column) {
        const FileListColumnStyle& style = styleOf(columns[column]);
        setColumnWidth(column, dc.GetTextExtent(String(style.sampleText)).x);
        look.setColumnAlignment(style.alignment, column);
        header->setFirstSortOrder(column, style.firstSortOrder);
    }
    header->setSortIndicator(sorted.sortColumn(), sorted.sortMode());
}

// The selection.

const FileListItem* FileListGrid::itemAtRow(int row) const {
    return files.itemAt(sorted.mapToDelegate({row, 0}).row());
}

std::vector<FileListItem> FileListGrid::selectedItems() const {
    std::vector<FileListItem> items;
    for (const int row : modelSelection().rowsInOrder())
        if (const FileListItem* const item = files.itemAt(row)) items.push_back(*item);
    return items;
}

quor::StringList FileListGrid::selectedPaths() const {
    quor::StringList paths;
    for (const int row : modelSelection().rowsInOrder())
        if (const FileListItem* const item = files.itemAt(row)) paths.push_back(item->path);
    return paths;
}

void FileListGrid::selectPath(const String& path) {
    // `followList` selects the path at once if it is listed. Otherwise it stays wanted, and is
    // selected and revealed after the refresh has brought it.
    wantedPaths = {path};
    revealsWanted = true;
    followList();
    refresh();
}

void FileListGrid::onSelectionChanged() {
    if (isFollowingList) return;
    wantedPaths = selectedPaths();
    revealsWanted = false;
    const quor::Guard guard(this);
    tellSelection();
    if (guard.isAlive()) tellReplacedFile();
}

void FileListGrid::tellSelection() {
    quor::StringList paths = selectedPaths();
    // The list may change while the same files stay selected, and slots hear nothing then. All
    // paths are compared, so adding a second file emits again, even with the same first path.
    if (paths == toldPaths) return;
    toldPaths = std::move(paths);
    const String first = toldPaths.empty() ? String() : toldPaths[0];
    // Only one of the two signals is emitted. A slot on `selectedPathChanged` silences
    // `selectedFileChanged`.
    if (selectedPathChanged.hasSlots()) {
        selectedPathChanged.emit(first.empty() ? quor::ShellPath() : quor::ShellPath::at(first));
    } else {
        selectedFileChanged.emit(first);
    }
}

/// Selects the wanted paths again after the list has changed.
void FileListGrid::followList() {
    isFollowingList = true;
    const quor::Guard guard(this);
    // Paths that aren't listed stay in `wantedPaths`, so a file that disappears and comes back is
    // selected again.
    setModelSelection(files.selectionOfPaths(wantedPaths));
    if (!guard.isAlive()) return;
    isFollowingList = false;
    if (revealsWanted && !selection().isEmpty()) {
        revealsWanted = false;
        revealSelection();
    }
    tellSelection(); // a file may have been removed or renamed
    if (!guard.isAlive()) return;
    if (!files.isReading()) notice->setText({});
    tellReplacedFile();
}

void FileListGrid::tellReplacedFile() {
    const FileListItem* const now = files.itemAt(modelSelection().first().row());
    if (!now) return seenFile.reset();
    // Keeps `seenFile` and leaves the comparison to a later call.
    if (!now->isAsked) return;
    const auto isSame = [&](uint64_t quor::FileInfo::* fact) {
        return seenFile->info.*fact == now->info.*fact;
    };
    // A file is replaced if its path is the same but a time or the size differs, such as 100 bytes
    // that became 120. Another path only becomes the new `seenFile`. The pointer-like `seenFile`
    // is tested first, as `isSame` dereferences it.
    const bool isReplaced = seenFile && seenFile->path == now->path && !now->info.isDirectory &&
                            !(isSame(&quor::FileInfo::modified) && isSame(&quor::FileInfo::created) &&
                              isSame(&quor::FileInfo::size));
    // Stored before the signal, so a slot that leads back here doesn't cause a second one for the
    // same change.
    seenFile = *now;
    if (isReplaced) selectedFileReplaced.emit(seenFile->path);
}

void FileListGrid::onEdited() {
    refresh();
    folderEdited.emit();
}

void FileListGrid::activate() {
    const FileListItem* const first = files.itemAt(modelSelection().first().row());
    if (!first) return;
    const FileListItem item = *first; // a copy, as a slot may change the list
    if (itemActivated.hasSlots()) {
        itemActivated.emit(quor::ShellPath::at(item.path));
    } else {
        (item.info.isDirectory ? folderActivated : fileActivated).emit(item.path);
    }
}

// Renaming.

wxWindow* FileListGrid::createEditor(int row, int column) {
    const FileListItem* const item = itemAtRow(row);
    if (!item || files.columnKind(column) != FileListColumn::Name || currentFolder().isTop()) return nullptr;
    renamedPath = item->path;
    nameEdit = new TextEdit(&viewport(), quor::fileName(item->path));
    nameEdit->SelectAll();
    nameEdit->committed.connect(this, &FileListGrid::commitRename);
    // Holds the list while the editor is open. `destroyEditor` must release it.
    files.hold(true);
    return nameEdit.get();
}

void FileListGrid::destroyEditor(wxWindow* window, const TrackedCell&) {
    if (nameEdit) nameEdit->committed.disconnect(this); // it commits again when it is destroyed
    nameEdit = nullptr;
    // The editor may still be emitting `committed`, whose slot ends the edit, so it can't be
    // deleted here.
    destroyLater(window);
    files.hold(false);
}

void FileListGrid::commitRename(const String& text) {
    // Taking the path out of `renamedPath` makes a second commit end below, as the path is then
    // empty. The new name is worked out before `endEdit`, since the text may belong to the editor.
    const String path = std::exchange(renamedPath, {}), newName = withEndingOf(path, text);
    const quor::Guard guard(this);
    endEdit(false);
    if (!guard.isAlive() || path.empty() || newName == quor::fileName(path)) return;
    // Renames the file at once, as the click that has ended the edit may open the file.
    try {
        const String renamed = quor::renameFile(path, newName);
        // Comes before `files.rename`, whose change may run `followList`. With the old path still
        // wanted, the item would lose its selection.
        std::ranges::replace(wantedPaths, path, renamed);
        files.rename(path, renamed);
        folderEdited.emit();
    } catch (...) {
        // Shows the message later, as the edit may just be losing the focus.
        App::postToMainThread(this, [this, failure = std::current_exception()] {
            runGuarded(this, [&] { std::rethrow_exception(failure); });
        });
    }
}

void FileListGrid::editClickedName() {
    const GridCell cell = renamedCell.cell();
    // Column 0 has to be the name column, as `createEditor` refuses the others. The tracked cell
    // may have become invalid during the delay.
    if (cell.isValid()) editCell(cell.row, 0, true);
}

void FileListGrid::newFolder() {
    if (!canMakeFolder()) return;
    runGuarded(this, [this] {
        const quor::ShellPath folder = createFolder(*this, currentFolder());
        if (!folder.isValid()) return;
        // Refreshes the list as well, so only `folderEdited` is left to emit.
        selectPath(folder.getFileSystemPath());
        folderEdited.emit();
    });
}

// Mouse and keys.

void FileListGrid::onCellMouseDown(const GridCellHit& hit) {
    renameDelay.Stop();
    wasPressedRowSelected = false;
    if (hit.isBelowRows) return clearSelection(); // the area below the rows stands for the folder
    const GridCell cell = hit.cell();
    // Asked before the base class handles the press, which may change the selection. It is true
    // only if this row was selected alone, so the click that first selects a row doesn't start a
    // rename.
    wasPressedRowSelected = selection().count() == 1 && isSelected(cell.row, cell.column);
    AbstractModelGrid::onCellMouseDown(hit);
}

/// Starts to rename a selected item when its name is clicked, unless a second click follows.
void FileListGrid::onCellClick(const GridCellHit& hit) {
    const bool isSecondClick = wasPressedRowSelected && hit.event->GetButton() == wxMOUSE_BTN_LEFT &&
                               hit.event->GetModifiers() == wxMOD_NONE;
    renamedCell = hit.tracked();
    // Waits for the time of a double click. A double click, a new press, a key or the context menu
    // stops the timer.
    if (isSecondClick && files.columnKind(hit.column()) == FileListColumn::Name)
        renameDelay.StartOnce(wxSystemSettings::GetMetric(wxSYS_DCLICK_MSEC));
    AbstractModelGrid::onCellClick(hit);
}

void FileListGrid::onCellDoubleClick(const GridCellHit& hit) {
    renameDelay.Stop();
    AbstractModelGrid::onCellDoubleClick(hit);
}

bool FileListGrid::showMenu(wxPoint position) {
    const quor::StringList paths = selectedPaths();
    if (paths.empty()) return FolderMenu(*this, currentFolder(), [this] { newFolder(); }).show(position);
    // Places can't be deleted or renamed.
    if (currentFolder().isTop()) return FolderMenu(*this, quor::ShellPath::at(paths[0])).show(position);
    // The menu's callback runs `editClickedName`, which takes its row from here.
    renamedCell = TrackedCell(*this, {selection().first().row(), 0});
    return FilesMenu(*this, paths, [this] { editClickedName(); }).show(position);
}

void FileListGrid::onContextMenu(wxContextMenuEvent& event) {
    renameDelay.Stop();
    const quor::Guard guard(this);
    if (showMenu(event.GetPosition()) && guard.isAlive()) onEdited();
}

void FileListGrid::onKeyDown(wxKeyEvent& event) {
    renameDelay.Stop();
    if (event.GetKeyCode() == WXK_F2 && selection().isEmpty())
        return event.Skip(); // otherwise the first file would be renamed
    const bool isEnter = event.GetKeyCode() == WXK_RETURN || event.GetKeyCode() == WXK_NUMPAD_ENTER;
    // Enter with a modifier goes to the base class, while plain Enter opens the selection instead.
    if (!isEnter || event.HasAnyModifiers()) return AbstractModelGrid::onKeyDown(event);
    activate();
}

} // namespace qwx
