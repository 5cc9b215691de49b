#include "widgets/files/file_tree_grid.h"

#include <algorithm>

#include "widgets/files/file_menu.h"
#include "widgets/files/file_transfer.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/windows/panel.h"

namespace qwx {

using quor::ModelIndex;
using quor::ShellPath;

FileTreeGrid::FileTreeGrid(wxWindow* parent) : AbstractTreeGrid(parent, wxVSCROLL | wxHSCROLL) {
    behaviour.keepsSelectionByModel = true;
    setCellRenderer(new ModelTraitsRenderer(tree));
    setModel(&tree);
    setDeleteKeyEnabled(false);

    tree.readingFolder.connect(this, [this] { isBusy = true; });
    tree.folderRead.connect(this, &FileTreeGrid::onFolderRead);
    model()->changed.connect(this, &FileTreeGrid::fitColumnWidth);
    selectionChanged.connect(this, [this](const quor::ModelSelection& selection) {
        if (!isBusy) onFolderSelected(selection.first());
    });
    // Also handles a click on a row that is selected already.
    clickedSource.connect(this, &FileTreeGrid::onFolderSelected);

    dragStarted.connect(this, &FileTreeGrid::dragSelectedFolder);
    acceptFileDrops(
        *this, [this](const ModelIndex& index) { return tree.pathOf(model()->mapToRoot(index)); },
        [this] { refresh(); });
}

// The current folder.

void FileTreeGrid::setPath(const ShellPath& path, bool expandTarget) {
    journey = Journey{expandTarget, {}};
    expandsTargets = expandTarget;
    currentPath = path;
    const quor::Guard guard(this);
    pathChanged.emit(path);
    if (guard.isAlive()) continueJourney();
}

void FileTreeGrid::goUp() {
    setPath(currentPath.parent(), expandsTargets);
}

void FileTreeGrid::onFolderSelected(const ModelIndex& folder) {
    journey.reset();
    selectedFolder = tree.nodeOf(folder);
    // The tree may have the same folder in several places, so the whole way to it is compared.
    if (!selectedFolder || selectedFolder->value.path.getBreadCrumbs() == currentPath.getBreadCrumbs())
        return;
    currentPath = selectedFolder->value.path;
    pathChanged.emit(currentPath);
}

void FileTreeGrid::select(const ModelIndex& folder) {
    selectedFolder = tree.nodeOf(folder);
    ensureSourceIndexVisible(folder);
    setModelSelection(quor::ModelSelection(folder));
}

/// Scrolls only vertically, as scrolling sideways would hide less indented folders.
void FileTreeGrid::ensureIndexVisible(const ModelIndex& index) {
    if (index.isValid()) ensureVisible(index.row(), -1);
}

void FileTreeGrid::continueJourney() {
    if (!journey) return;
    const bool wasBusy = std::exchange(isBusy, true);
    const ModelIndex nearest = tree.deepestLoadedNode(currentPath);
    const ShellPath reached = tree.pathOf(nearest);
    const bool isThere = reached == currentPath;
    const bool isSearched = !isThere && journey->searched == reached;
    const bool isDeadEnd = isSearched && tree.rowAt(nearest).isRead && !tree.rowAt(nearest).isWaiting;
    const bool expands = !isThere || journey->expandsTarget;
    select(nearest);
    if (expands) setSourceExpanded(nearest, true);
    if (isThere || isDeadEnd) {
        journey.reset();
    } else if (tree.rowAt(nearest).isRead && !isSearched) {
        journey->searched = reached; // the next folder may be new, so read this one again
        tree.refresh(nearest);
    }
    isBusy = wasBusy;
}

/// Selects the same folder again, as its row may have changed.
void FileTreeGrid::onFolderRead() {
    if (journey) {
        continueJourney();
    } else if (selectedFolder) {
        if (!selectedFolder->isInside(tree.root()))
            selectedFolder = tree.nodeOf(tree.deepestLoadedNode(selectedFolder->value.path));
        setModelSelection(quor::ModelSelection(tree.indexOfNode(selectedFolder.get())));
    }
    isBusy = false;
}

// Mouse and layout.

void FileTreeGrid::dragSelectedFolder() {
    const quor::String path = tree.pathOf(modelSelection().first()).getFileSystemPath();
    if (path.empty()) return;
    const quor::Guard guard(this);
    dragFiles(*this, {path});
    if (guard.isAlive()) refresh();
}

void FileTreeGrid::onContextMenu(wxContextMenuEvent& event) {
    const ShellPath folder = tree.pathOf(modelSelection().first());
    if (!folder.isValid()) return;
    const quor::Guard guard(this);
    if (FolderMenu(*this, folder).show(event.GetPosition()) && guard.isAlive()) refresh();
}

void FileTreeGrid::onSize(wxSizeEvent& event) {
    AbstractTreeGrid::onSize(event);
    fitColumnWidth();
}

/// Makes the column as wide as the longest text, so that it can be scrolled.
void FileTreeGrid::fitColumnWidth() {
    constexpr int roomBesideText = 72; // for the button, the icon and the margins
    const MeasureDc dc(viewport().GetFont());
    if (std::exchange(measuredFont, dc.GetFont()) != dc.GetFont()) textWidths.clear();
    int width = dataAreaRect().width;
    for (int row = 0; row < rowCount(); ++row) {
        const int indentation = markerRect({}, indexOf(row, 0)).x;
        const auto [known, isNew] = textWidths.try_emplace(cellText(row, 0));
        if (isNew) known->second = dc.GetTextExtent(known->first).x;
        width = std::max(width, indentation + known->second + roomBesideText);
    }
    setColumnWidth(0, width);
}

} // namespace qwx
