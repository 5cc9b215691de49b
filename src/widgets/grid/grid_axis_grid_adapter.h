#pragma once

#include <memory>

#include "framework/models/model_proxy_header.h"
#include "widgets/grid/grid_header.h"

namespace qwx {

class AbstractGrid;
class AbstractModelGrid;
class GridAxis;
class Panel;

/// Shows the titles of a grid's columns or rows in another grid. Both scroll together, and the user sizes the
/// columns or rows in either.
class GridAxisGridAdapter final : public GridHeader {
  public:
    /// The header becomes a child of the owner, and has as many columns (`wxHORIZONTAL`) or rows as that.
    /// What its cells hold is the caller's matter.
    GridAxisGridAdapter(AbstractGrid& owner, AbstractGrid& header, wxOrientation orientation);
    ~GridAxisGridAdapter() override;

    AbstractGrid& headerGrid() const { return header; }
    /// Keeps what the header shows, and gives it each model of the owner.
    void setTitles(std::unique_ptr<quor::ModelProxyHeader> newTitles);
    /// Gives the header the room that all its rows of titles need, or all its columns.
    void fitHeader();

    wxWindow* window() const override;
    void setModel(quor::Model* model) override;
    wxOrientation orientation() const override { return direction; }
    wxSize bestSize() const override;
    int count() const override;
    void setItemSize(int index, double size) override;
    void setUniformItemSize(double size) override;
    void setRect(const wxRect& area) override;
    void setScrollOffset(int offset) override;
    void setItemAlignment(int, quor::Alignment) override {}

  private:
    bool isForColumns() const { return direction == wxHORIZONTAL; }
    GridAxis& axis() const;
    void layoutHeader();
    void onScrolled(int x, int y);
    void onItemResized(int index, int size);

    AbstractGrid& owner;
    AbstractGrid& header;
    const wxOrientation direction;
    Panel* const panel;
    std::unique_ptr<quor::ModelProxyHeader> titles; // null when the caller fills the header
    bool isTold = false;                            // by the owner, which needn't hear of it
};

/// Gives a grid such a header with the titles of its model, whichever that is: its columns' (`wxHORIZONTAL`)
/// or its rows'.
GridAxisGridAdapter& addGridHeader(AbstractModelGrid& owner, wxOrientation orientation);

} // namespace qwx
