/*
 * Keeps every page in one model and shows a proxy of it that leaves out the hidden ones, so a
 * page's number is its source row and stays fixed while the visible rows shift. The grid's
 * selection is in proxy rows, and `selectedPage` and `selectPage` translate between the two.
 * `isSelecting` is true while this class itself changes the selection, which keeps such changes
 * from being emitted through `chosen`. Rows shrink to fit the view down to a least height, and
 * arrows mark what is still out of sight.
 */
#include "app/shell/page_list.h"

#include <algorithm>

#include <wx/dc.h>

#include "app/shell/page_list_renderer.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "framework/models/model_proxy_hide.h"
#include "framework/models/random_access_model.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/variant_graphics.h"

namespace {

struct PageRow {
    quor::String title;
    qwx::Icon icon;
    bool isOffered = true;
    bool hasWarning = false;
};

struct PageRowTraits : quor::FieldTraitsColumns<PageRow> {
    PageRowTraits() {
        Column& column = columns.emplace_back();
        column.textGetter = [](const PageRow& row) { return row.title; };
        column.roleGetters[quor::ValueRole::Icon] = [](const PageRow& row) {
            return qwx::toVariant(row.icon);
        };
        column.roleGetters[quor::ValueRole::CheckState] = [](const PageRow& row) {
            return quor::Variant(row.hasWarning);
        };
    }
};

} // namespace

struct PageList::Rows {
    quor::VectorModel<PageRow, PageRowTraits> all;
    quor::ModelProxyHide offered;
};

PageList::PageList(wxWindow* parent) : CommandList(parent, wxBORDER_NONE), pages(std::make_unique<Rows>()) {
    pages->offered.setHideFunction(
        [this](quor::Model*, int row) { return !pages->all.rows()[row].isOffered; });
    pages->offered.setSourceModel(&pages->all);
    setModel(&pages->offered);
    setCellRenderer(new PageListRenderer);
    viewport().Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        fitRows();
    });
    setResizeMargin(0);
    setDeleteKeyEnabled(false);
    setEditTriggers({});
    setHotTracking(true);
    gridSelectionChanged.connect(this, [this] {
        const std::optional<size_t> page = selectedPage();
        // An empty selection is no choice, and neither is one made by `offer` or `selectPage`.
        if (!page || isSelecting) return;
        // The page may show a dialog, which needs the mouse.
        if (viewport().HasCapture()) viewport().ReleaseMouse();
        chosen.emit(*page);
    });
}

// The base class outlives `pages`, so the grid has to let go of the models here. The flag is set
// first so that a selection lost with the model doesn't emit `chosen`.
PageList::~PageList() {
    isSelecting = true;
    setModel(nullptr);
}

void PageList::addPage(const char* title, const char* icon) {
    pages->all.append({quor::translate(title), FindThemedPng(icon)});
}

void PageList::offer(const std::function<bool(size_t)>& isOffered) {
    const quor::ValueScope selecting(isSelecting, true);
    // Remembered as a source row, because proxy rows move: when page 1 of four gets hidden, page 3
    // goes from row 3 to row 2.
    const std::optional<size_t> page = selectedPage();
    clearSelection();
    auto& all = pages->all.rows();
    for (size_t each = 0; each < all.size(); ++each) all[each].isOffered = isOffered(each);
    pages->offered.rebuildRows();
    updateLayout();
    fitRows();
    selectPage(page);
}

void PageList::fitRows() {
    // At least 1, as the height is divided by it.
    const int count = std::max(pages->offered.rowCount(), 1);
    const int least = viewport().GetCharHeight() * 6 / 5;
    // With characters 15 pixels high, `least` is 18. If the preferred height is 40, ten rows in
    // 300 pixels get 30 each, while twenty would get 15 and are kept at 18, so some are out of
    // sight. The inner `max` keeps the upper limit from falling below the lower one, which `clamp`
    // requires.
    const int height = std::clamp(viewport().GetClientSize().y / count, least, std::max(least, rowHeight()));
    if (height != rowRect(0).height) setRowHeight(height);
}

/// Draws arrows where rows are out of sight, as there is no room for a scroll bar.
void PageList::drawOverlay(wxDC& dc) {
    ModelGridAuto::drawOverlay(dc);
    const wxRect view(viewOriginPixels(), viewport().GetClientSize());
    const int size = viewport().GetCharHeight() / 3;
    const auto drawArrow = [&](int edge, int direction) {
        const wxRect strip(view.x, direction > 0 ? edge - 2 * size : edge, view.width, 2 * size);
        dc.SetPen(*wxTRANSPARENT_PEN);
        dc.SetBrush(look.backgroundColour());
        dc.DrawRectangle(strip);
        dc.SetBrush(look.textColour());
        const wxPoint middle = strip.GetPosition() + wxPoint(rowHeight() / 2, size);
        // The sign turns the triangle: a negative `half` puts the tip above the base, so the arrow
        // points up.
        const int half = direction * size / 2;
        const wxPoint corners[]{{-size, -half}, {size, -half}, {0, half}};
        dc.DrawPolygon(3, corners, middle.x, middle.y);
    };
    if (view.y > 0) drawArrow(view.y, -1);
    if (view.GetBottom() + 1 < rowAxis().totalLength()) drawArrow(view.GetBottom() + 1, 1);
}

void PageList::setWarning(size_t page, bool isShown) {
    pages->all.rows().at(page).hasWarning = isShown;
    // The flag affects only the drawing, so the layout can stay.
    invalidate();
}

std::optional<size_t> PageList::selectedPage() const {
    const int page = selection().isEmpty() ? -1 : pages->offered.sourceRowOf(selection().first().row());
    return page < 0 ? std::nullopt : std::optional<size_t>(page);
}

void PageList::selectPage(std::optional<size_t> page) {
    const quor::ValueScope selecting(isSelecting, true);
    const int row = page ? pages->offered.proxyRowOf(int(*page)) : -1;
    if (row < 0) return clearSelection();
    quor::ModelSelection wanted;
    wanted.select(pages->offered.index(row, 0));
    setSelection(wanted);
}

int PageList::widestTitle() const {
    int widest = 0;
    for (const PageRow& row : pages->all.rows()) widest = std::max(widest, GetTextExtent(row.title).x);
    return widest;
}
