/*
 * Keeps the headers of a grid in step with its cells. tellSizes copies the item sizes of an axis
 * to a header, and layOut places the headers beside the data area and passes on the scroll
 * position. Either header may be null, and then takes no room.
 */
#include "widgets/grid/grid_titles.h"

#include <algorithm>
#include <utility>

#include "widgets/grid/abstract_grid.h"
#include "widgets/windows/app.h"

namespace qwx {

namespace {

void tellSizes(GridHeader* header, const GridAxis& axis) {
    if (!header) return;
    if (axis.isUniform()) return header->setUniformItemSize(axis.defaultItemSize());
    // Header and axis may differ in count, so sizes are told just for the items that both have.
    for (int item = 0; item < std::min(header->count(), axis.count()); ++item) {
        // The size after rounding, as it is drawn.
        header->setItemSize(item, axis.itemStart(item + 1) - axis.itemStart(item));
    }
}

} // namespace

GridTitles::~GridTitles() {
    delete columns.get();
    delete rows.get();
}

void GridTitles::setOfColumns(Header header) {
    columns = std::move(header);
    tellSizes(columns.get(), grid.columnAxis());
}

void GridTitles::setOfRows(Header header) {
    rows = std::move(header);
    tellSizes(rows.get(), grid.rowAxis());
}

wxSize GridTitles::room() const {
    return {rows ? rows->bestSize().x : 0, columns ? columns->bestSize().y : 0};
}

void GridTitles::layOut() {
    const wxRect area = grid.dataAreaRect();
    const wxPoint origin = grid.viewOriginPixels();
    if (columns) {
        columns->setRect({area.x, 0, area.width, area.y});
        columns->setScrollOffset(origin.x);
    }
    if (rows) {
        rows->setRect({0, area.y, area.x, area.height});
        rows->setScrollOffset(origin.y);
    }
}

void GridTitles::updateSizes() {
    tellSizes(columns.get(), grid.columnAxis());
    tellSizes(rows.get(), grid.rowAxis());
}

void GridTitles::updateSizesLater() {
    // Further calls do nothing until the posted update runs. It clears the flag first, so a call
    // during the update posts another one.
    if (std::exchange(isUpdatePosted, true)) return;
    App::postToMainThread(&grid, [this] {
        isUpdatePosted = false;
        tellSizes(columns.get(), grid.columnAxis());
        grid.updateHeaderLayout();
    });
}

} // namespace qwx
