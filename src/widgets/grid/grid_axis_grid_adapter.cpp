/*
 * Keeps a header grid and its owner in step, with a panel inside the owner to hold the header.
 * Resizing and scrolling in the header reach the owner through signals, and the owner passes
 * changes back through the GridHeader methods. Two checks keep a change from going round in
 * circles: onScrolled ignores what setScrollOffset causes, and the size setters return early if
 * the size is already right. When the titles or the header's thickness change, fitHeader resizes
 * the panel and has the owner update its layout.
 */
#include "widgets/grid/grid_axis_grid_adapter.h"

#include "framework/models/model.h"
#include "widgets/grid/model_grid.h"
#include "widgets/windows/destroy_later.h"
#include "widgets/windows/panel.h"

namespace qwx {

namespace {

/// Contains the header. The Tab key skips both.
class HeaderPanel final : public Panel {
  public:
    using Panel::Panel;
    bool AcceptsFocusFromKeyboard() const override { return false; }
};

} // namespace

GridAxisGridAdapter::GridAxisGridAdapter(AbstractGrid& owner, AbstractGrid& header, wxOrientation orientation)
    : owner(owner), header(header), direction(orientation), panel(new HeaderPanel(&owner, wxBORDER_NONE)) {
    header.Reparent(panel);
    header.setScrollBarsShown(false);
    header.scrolled.connect(this, &GridAxisGridAdapter::onScrolled);
    const auto& along = isForColumns() ? header.columnResized : header.rowResized;
    // Resizing across the header's direction, such as the height of a column header's row, changes
    // no item of the owner, only the room that the header needs.
    const auto& across = isForColumns() ? header.rowResized : header.columnResized;
    along.connect(this, &GridAxisGridAdapter::onItemResized);
    across.connect(this, &GridAxisGridAdapter::fitHeader);
    fitHeader();
}

GridAxisGridAdapter::~GridAxisGridAdapter() {
    destroyLater(panel); // otherwise the panel would stay in a grid that gets another header
}

void GridAxisGridAdapter::setTitles(std::unique_ptr<quor::ModelProxyHeader> newTitles) {
    titles = std::move(newTitles);
    titles->changed.connect(this, &GridAxisGridAdapter::fitHeader);
    setModel(owner.model());
}

// Called by the owner.

wxWindow* GridAxisGridAdapter::window() const {
    return panel;
}

void GridAxisGridAdapter::setModel(quor::Model* model) {
    if (!titles) return;
    titles->setSourceModel(model);
    fitHeader();
}

wxSize GridAxisGridAdapter::bestSize() const {
    return panel->GetSize();
}

GridAxis& GridAxisGridAdapter::axis() const {
    return isForColumns() ? header.columnAxis() : header.rowAxis();
}

int GridAxisGridAdapter::count() const {
    return axis().count();
}

void GridAxisGridAdapter::setItemSize(int index, double size) {
    if (axis().itemSize(index) == size) return;
    if (!isForColumns()) header.separateRowHeights();
    axis().resizeItem(index, size);
    header.updateLayout();
}

void GridAxisGridAdapter::setUniformItemSize(double size) {
    // The default size alone isn't enough: on an axis with separate sizes it only counts for items
    // that are added later.
    if (axis().isUniform() && axis().defaultItemSize() == size) return;
    axis().setUniformItemSize(size);
    header.updateLayout();
}

void GridAxisGridAdapter::setRect(const wxRect& area) {
    panel->SetSize(area);
    layoutHeader();
}

void GridAxisGridAdapter::setScrollOffset(int offset) {
    isTold = true;
    int stepX = 0;
    int stepY = 0;
    owner.GetScrollPixelsPerUnit(&stepX, &stepY);
    header.SetScrollRate(stepX, stepY); // otherwise the header couldn't scroll as far as the owner
    header.scrollToPixels(isForColumns() ? wxPoint(offset, 0) : wxPoint(0, offset));
    isTold = false;
}

// Changes in the header.

void GridAxisGridAdapter::layoutHeader() {
    const wxSize area = panel->GetSize();
    // Along the owner's items the header fills the panel. Across them it keeps its full content
    // size, and the panel cuts off the rest: with a panel of 300 by 20 and 24 pixels of rows, a
    // column header becomes 300 by 24.
    header.SetSize(0, 0, isForColumns() ? area.x : header.columnAxis().totalLength(),
                   isForColumns() ? header.rowAxis().totalLength() : area.y);
}

// Changes only the panel's thickness and leaves its length to setRect. The panel needs its new
// size before the owner is told, as bestSize returns the panel's size.
void GridAxisGridAdapter::fitHeader() {
    wxSize size = panel->GetSize();
    if (isForColumns()) {
        size.y = header.rowAxis().totalLength();
    } else {
        size.x = header.columnAxis().totalLength();
    }
    panel->SetSize(size);
    layoutHeader();
    owner.updateHeaderLayout();
}

void GridAxisGridAdapter::onScrolled(int x, int y) {
    if (isTold) return;
    // Moves the owner in one direction only: a column header scrolled to 50 takes an owner at (0,
    // 200) to (50, 200).
    const wxPoint origin = owner.viewOriginPixels();
    owner.scrollToPixels(isForColumns() ? wxPoint(x, origin.y) : wxPoint(origin.x, y));
}

void GridAxisGridAdapter::onItemResized(int index, int size) {
    if (isForColumns()) {
        owner.setColumnWidth(index, size);
    } else {
        owner.setRowSize(index, size);
    }
}

GridAxisGridAdapter& addGridHeader(AbstractModelGrid& owner, wxOrientation orientation) {
    auto* const header = new ModelGrid(&owner, wxBORDER_NONE);
    auto* const adapter = new GridAxisGridAdapter(owner, *header, orientation);
    auto titles = std::make_unique<quor::ModelProxyHeader>(orientation);
    header->setModel(titles.get());
    header->setDeleteKeyEnabled(false);
    if (orientation == wxHORIZONTAL) {
        header->setResizeMargin(owner.columnAxis().resizeMargin());
        header->setRowHeight(owner.rowAxis().defaultItemSize());
    } else {
        header->setResizeMargin(owner.rowAxis().resizeMargin());
        header->setColumnWidth(0, owner.columnAxis().defaultItemSize());
        header->look.setAlternateRows(owner.look.hasAlternateRows());
    }
    // Comes after the header's model and sizes are set, because it measures the header to fit the
    // panel.
    adapter->setTitles(std::move(titles));
    if (orientation == wxHORIZONTAL)
        owner.setColumnHeader(adapter);
    else
        owner.setRowHeader(adapter);
    return *adapter;
}

} // namespace qwx
