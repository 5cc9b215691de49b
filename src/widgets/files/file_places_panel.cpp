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

FilePlaceItemTraits::FilePlaceItemTraits() {
    auto& column = columns.emplace_back();
    column.headerTextGetter = [] { return quor::translate("Places"); };
    column.textGetter = [](const FilePlaceItem& place) {
        return place.label.empty() ? place.location.getDisplayName() : place.label;
    };
    column.secondTextGetter = [](const FilePlaceItem& place) { return place.location.getFileSystemPath(); };
    column.showsIcon = true;
    column.roleGetters[quor::ValueRole::Icon] = [](const FilePlaceItem& place) {
        return toVariant(desktopIcon(place.location.getIconName()));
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
        if (places.isValid({index.row(), 0})) placeSelected.emit(ShellPath(places.rowAt(index).location));
    };
    grid->clickedSource.connect(this, select);
    grid->activated.connect(this, select);
    refresh();
}

void FilePlacesPanel::showFolder(const ShellPath& folder) {
    shownFolder = folder;
    const auto& rows = places.rows();
    const auto found = std::ranges::find(rows, folder, &FilePlaceItem::location);
    if (found == rows.end()) return grid->clearSelection();
    grid->setModelSelection(quor::ModelSelection({int(found - rows.begin()), -1}));
}

void FilePlacesPanel::refresh() {
    quor::runAside(this, &ShellPath::places, [this](const std::vector<ShellPath>& found) {
        std::deque<FilePlaceItem> items;
        for (const ShellPath& place : found) items.push_back({{}, place});
        places.assign(std::move(items));
        showFolder(shownFolder);
    });
}

} // namespace qwx
