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

/// The titles of columns. The user clicks them to sort, and drags them to size or to move the columns.
///
/// They follow the columns of a model, or are inserted one by one. The view never takes the keyboard's focus.
class HeaderView : public wxHeaderCtrl, public quor::GuardedObject {
  public:
    explicit HeaderView(wxWindow* parent);
    ~HeaderView() override;

    /// The column and its new width, also while the user drags.
    const quor::Signal<int, int> columnResized;
    const quor::Signal<int> columnClicked;
    const quor::Signal<int> columnRightClicked; ///< -1 beside all columns
    /// The column that was dragged, and the one on which it was dropped. Whoever listens moves it.
    const quor::Signal<int, int> columnMoved;
    const quor::Signal<int, quor::ModelSortMode> sortChanged;

    /// Null removes all columns. The model may die first.
    void setModel(quor::Model* model);

    int columnCount() const { return int(columns.size()); }
    void insertColumn(int column, const quor::String& title);
    quor::String columnTitle(int column) const { return columns[column].GetTitle(); }
    int columnWidth(int column) const { return columns[column].GetWidth(); }
    void setColumnWidth(int column, int width);
    void setColumnAlignment(int column, wxAlignment alignment);
    /// The column at a position in the window, or -1.
    int columnAt(wxPoint position) const;

    /// One column at most is marked as the sorted one.
    quor::ModelSortMode sortIndicator(int column) const;
    void setSortIndicator(int column, quor::ModelSortMode mode);
    bool hasSortIndicator() const { return sortMode != quor::ModelSortMode::None; }
    /// From now on a click sorts: first in the column's first order, then in the other one, then not at all.
    void enableSortOnClick() { sortsOnClick = true; }
    /// Clicks on other columns don't sort; -1 lets all of them.
    void setSortableColumn(int column) { sortableColumn = column; }
    /// Ascending, unless something else is said.
    void setFirstSortOrder(int column, quor::ModelSortMode mode) { firstSortOrders[column] = mode; }
    quor::ModelSortMode firstSortOrder(int column) const;

    void enableColumnMoving() { SetWindowStyleFlag(GetWindowStyleFlag() | wxHD_ALLOW_REORDER); }
    /// The last column takes the free room of the window.
    void setStretchLastColumn(bool on);
    /// In pixels.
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
    int pressedColumn = -1; // that may be clicked or moved
    wxPoint pressPosition;
    int gripDistance = 0; // from where a divider was pressed to where it is
};

/// Puts a HeaderView on top of a grid, which owns both.
class HeaderViewGridAdapter final : public GridHeader {
  public:
    /// Whether the titles are those of the grid's model, or are inserted into the view one by one.
    enum class Titles { OfModel, Fixed };

    HeaderViewGridAdapter(AbstractGrid& grid, Titles titles);
    ~HeaderViewGridAdapter() override;

    HeaderView& view() const { return *header; }
    /// From now on clicks on the titles sort the proxy. What is being edited is taken first.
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
    bool isTold = false; // the grid tells a width, and needn't hear of it
};

/// Gives the grid a header with the titles of its model, whichever that is.
HeaderViewGridAdapter& addHeaderView(AbstractGrid& grid);
/// The same with titles that stay what they are.
HeaderViewGridAdapter& addFixedHeaderView(AbstractGrid& grid, const std::vector<quor::String>& titles);

} // namespace qwx
