/*
 * Fills a one-column grid with the user's places and reports the one that is clicked or activated.
 * refresh looks for them in the background, then replaces the rows and selects the remembered
 * folder again. placeSelected is tied to clicks and activation, not to changes of the selection,
 * so showFolder can follow a folder without sending it back.
 */
#include "widgets/files/file_places_panel.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "framework/services/run_aside.h"
#include "widgets/graphics/variant_graphics.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/layout/sizer_chain.h"

namespace qwx {

using quor::ShellPath;

FilePlaceTraits::FilePlaceTraits() {
    auto& column = columns.emplace_back();
    column.headerTextGetter = [] { return quor::translate("Places"); };
    column.textGetter = [](const ShellPath& place) { return place.getDisplayName(); };
    column.secondTextGetter = [](const ShellPath& place) { return place.getFileSystemPath(); };
    column.showsIcon = true;
    column.roleGetters[quor::ValueRole::Icon] = [](const ShellPath& place) {
        return toVariant(desktopIcon(place.getIconName()));
    };
}

FilePlacesPanel::FilePlacesPanel(wxWindow* parent) : Panel(parent), grid(new ModelGrid(this)) {
    grid->setCellRenderer(new ModelTraitsRenderer(places));
    grid->setModel(&places);
    grid->setStretchColumn(AbstractGrid::lastColumn);
    grid->setSelectionMode(SelectionMode::Rows);
    grid->setEditTriggers({});
    grid->setDeleteKeyEnabled(false);
    addHeaderView(*grid);
    SetSizer(SizerChain::vertical(0).add(grid, 1, wxEXPAND).build());

    const auto select = [this](const quor::ModelIndex& index) {
        // The path is copied, as a receiver may cause a refresh that replaces the rows while the
        // signal is still being handled.
        if (places.isValid({index.row(), 0})) placeSelected.emit(ShellPath(places.rowAt(index)));
    };
    grid->clickedSource.connect(this, select);
    grid->activated.connect(this, select);
    refresh();
}

void FilePlacesPanel::showFolder(const ShellPath& folder) {
    // Kept even if no row matches, so that the folder is selected once a refresh brings its row,
    // as with the first result.
    shownFolder = folder;
    const auto& rows = places.rows();
    const auto found = std::ranges::find(rows, folder);
    if (found == rows.end()) return grid->clearSelection();
    grid->setModelSelection(quor::ModelSelection({int(found - rows.begin()), -1}));
}

void FilePlacesPanel::refresh() {
    quor::runAside(this, &ShellPath::places, [this](const std::vector<ShellPath>& found) {
        places.assign({found.begin(), found.end()});
        showFolder(shownFolder);
    });
}

} // namespace qwx
