/*
 * Shows the rows held by `activity` in a grid of four columns. The owner changes `activity` and
 * then calls `commitRows`, which hands the new row count to the grid and repaints it, while the
 * cell texts are looked up in `activity` on demand. `showsEnd` ties `scrollToEnd` to the scroll
 * and resize handlers, so that the last row stays in view until the user scrolls away.
 */
#include "can/ports/can_ports_activity_list.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "widgets/grid/header_view.h"
#include "widgets/windows/panel.h"

CanPortsActivityList::CanPortsActivityList(wxWindow* parent) : AbstractGrid(parent, wxVSCROLL | wxHSCROLL) {
    using quor::translate;
    // Gives the usual width unless the text plus its margins needs more, as with a long
    // translation or a large font.
    const auto widthOf = [this](const quor::String& text, int usual) {
        constexpr int margins = 16;
        return std::max(usual, GetTextExtent(text).x + margins);
    };
    const std::array widths = {widthOf(wxS("100000.000000"), 130), widthOf(translate("Direction"), 90),
                               widthOf(wxS("0x1FFFFFFFx"), 115), 650};
    setColumnCount(int(widths.size()));
    qwx::addFixedHeaderView(
        *this, {translate("Time (s)"), translate("Direction"), translate("CAN ID"), translate("Data")});
    setColumnWidths(widths);
    setRowHeightFollowsRenderer();
    look.centreVertically();
    setToolTipsEnabled(true);

    // Scrolling can clear `showsEnd` but not set it: with 100 rows, a visible range that ends at
    // row 98 clears it.
    scrolled.connect(this, [this] { showsEnd = showsEnd && visibleRowRange().second >= rowCount() - 1; });
    viewport().Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        // Deferred until the resize has been handled, so that scrolling uses the new size.
        if (showsEnd) CallAfter(&CanPortsActivityList::scrollToEnd);
    });
}

void CanPortsActivityList::commitRows() {
    constexpr int dataColumn = 3, margins = 10;
    // Only the text with the most characters is measured in pixels, which spares measuring each
    // row. The column grows but never shrinks here.
    const auto lengthOfData = [](const CanActivity::Row& row) { return row[dataColumn].length(); };
    const auto longest = std::ranges::max_element(activity.rows(), {}, lengthOfData);
    if (longest != activity.rows().end()) {
        const int width = GetTextExtent((*longest)[dataColumn]).x + margins;
        if (width > columnWidth(dataColumn)) setColumnWidth(dataColumn, width);
    }
    setRowCount(int(activity.rows().size()));
    invalidate();
}

void CanPortsActivityList::scrollToEnd() {
    if (rowCount() > 0) ensureVisible(rowCount() - 1, -1);
    showsEnd = true;
}

void CanPortsActivityList::clear() {
    activity.reset();
    commitRows();
}

quor::String CanPortsActivityList::cellText(int row, int column) const {
    const auto& rows = activity.rows();
    // A negative index turns into a huge unsigned number, so it gives an empty text too.
    if (size_t(row) >= rows.size() || size_t(column) >= rows[row].size()) return {};
    return rows[row][column];
}
