#pragma once

#include <map>
#include <vector>

#include <wx/headerctrl.h>

#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/models/model_proxy_sort.h"
#include "widgets/graphics/icon.h"
#include "widgets/grid/grid_header.h"
#include "widgets/windows/themed_colour.h"

namespace qwx {

class AbstractGrid;
class Panel;

/// Shows the titles of columns. The user can click them to sort, and drag them to resize or move the columns.
///
/// The columns follow those of a model, or are inserted one by one. The view never takes the focus.
class HeaderView : public wxHeaderCtrl, public quor::GuardedObject {
  public:
    explicit HeaderView(wxWindow* parent);
    ~HeaderView() override;

    /// Emitted with a column and its new width, also during a drag.
    const quor::Signal<int, int> columnResized;
    const quor::Signal<int> columnClicked;
    const quor::Signal<int> columnRightClicked; ///< -1 if no column is there
    /// Emitted with the dragged column, and the column on which it was dropped. The receiver has to move the
    /// column.
    const quor::Signal<int, int> columnMoved;
    const quor::Signal<int, quor::ModelSortMode> sortChanged;

    /// Sets the model with the titles. Null removes all columns. The model may be destroyed before the view.
    void setModel(quor::Model* model);

    int columnCount() const { return int(columns.size()); }
    void insertColumn(int column, const quor::String& title);
    quor::String columnTitle(int column) const { return columns[column].GetTitle(); }
    int columnWidth(int column) const { return columns[column].GetWidth(); }
    void setColumnWidth(int column, int width);
    void setColumnAlignment(int column, wxAlignment alignment);
    /// Returns the column at a position in the window, or -1.
    int columnAt(wxPoint position) const;

    /// Only one column at a time can be marked as sorted.
    quor::ModelSortMode sortIndicator(int column) const;
    void setSortIndicator(int column, quor::ModelSortMode mode);
    bool hasSortIndicator() const { return sortMode != quor::ModelSortMode::None; }
    /// Makes clicks sort. The second click on a column reverses the order, and the third ends sorting.
    void enableSortOnClick() { sortsOnClick = true; }
    /// Allows only this column to be sorted by clicks; -1 allows all.
    void setSortableColumn(int column) { sortableColumn = column; }
    /// Sets the order after the first click on a column. The default is ascending.
    void setFirstSortOrder(int column, quor::ModelSortMode mode) { firstSortOrders[column] = mode; }
    quor::ModelSortMode firstSortOrder(int column) const;

    void enableColumnMoving() { SetWindowStyleFlag(GetWindowStyleFlag() | wxHD_ALLOW_REORDER); }
    /// Makes the last column take the free room of the window.
    void setStretchLastColumn(bool on);
    /// Scrolls to an offset in pixels.
    void setScrollOffset(int offset);

    bool AcceptsFocus() const override { return false; }
    bool AcceptsFocusFromKeyboard() const override { return false; }

  protected:
    const wxHeaderColumn& GetColumn(unsigned column) const override { return columns[column]; }

  private:
    void bindEvents();
    void onPaint(wxPaintEvent& event);
    void drawTitle(wxDC& dc, const wxRect& area, int column);
    void onResizing(wxHeaderCtrlEvent& event);
    void onLeftDown(wxMouseEvent& event);
    void onLeftUp(wxMouseEvent& event);
    void onClick(int column);
    void showToolTip(int column);

    void followModel();
    void setColumnCount(int count);
    void endDrag();
    void stretchLastColumn();
    quor::ModelSortMode nextSortMode(int column) const;

    const ThemedColour textColour;
    quor::GuardedPtr<quor::Model> model;
    std::vector<wxHeaderColumnSimple> columns;
    int sortedColumn = 0;
    quor::ModelSortMode sortMode = quor::ModelSortMode::None;
    bool sortsOnClick = false;
    int sortableColumn = -1;
    std::map<int, quor::ModelSortMode> firstSortOrders;
    bool stretchesLastColumn = false;
    bool isSettingWidth = false;
    int scrollOffset = 0;
    int pressedColumn = -1; // the column that may be clicked or moved, or -1
    wxPoint pressPosition;
    int gripDistance = 0; // the distance between the mouse and the dragged divider
};

/// Puts a HeaderView on top of a grid. The grid owns the view and this adapter.
class HeaderViewGridAdapter final : public GridHeader {
  public:
    /// Decides whether the titles come from the grid's model, or are inserted into the view one by one.
    enum class Titles { OfModel, Fixed };

    HeaderViewGridAdapter(AbstractGrid& grid, Titles titles);
    ~HeaderViewGridAdapter() override;

    HeaderView& view() const { return *header; }
    /// Makes clicks on the titles sort the proxy. An open edit is committed first.
    HeaderView& attachSortProxy(quor::ModelProxySort& proxy);

    wxWindow* window() const override;
    void setModel(quor::Model* model) override;
    wxOrientation orientation() const override { return wxHORIZONTAL; }
    wxSize bestSize() const override;
    int count() const override { return header->columnCount(); }
    void setItemSize(int index, double size) override;
    void setUniformItemSize(double size) override;
    void setRect(const wxRect& area) override;
    void setScrollOffset(int offset) override { header->setScrollOffset(offset); }
    void setItemAlignment(int column, quor::Alignment alignment) override;

  private:
    void onColumnResized(int column, int width);

    AbstractGrid& grid;
    Panel* const panel;
    HeaderView* const header;
    const bool followsModel;
    bool isTold = false; // true while the grid sets a width
};

/// Gives the grid a header with the titles of its model.
HeaderViewGridAdapter& addHeaderView(AbstractGrid& grid);
/// Gives the grid a header with fixed titles.
HeaderViewGridAdapter& addFixedHeaderView(AbstractGrid& grid, const std::vector<quor::String>& titles);

} // namespace qwx
