#pragma once

#include <memory>

#include "framework/models/model_proxy_header.h"
#include "widgets/grid/grid_header.h"

namespace qwx {

class AbstractGrid;
class AbstractModelGrid;
class GridAxis;
class Panel;

/// Uses another grid as the header of a grid's columns or rows. Both scroll together, and the user can resize
/// the columns or rows in either.
class GridAxisGridAdapter final : public GridHeader {
  public:
    /// Makes `header` the header of the owner's columns (`wxHORIZONTAL`) or rows. The caller provides the
    /// header's content, with as many columns or rows as the owner has.
    GridAxisGridAdapter(AbstractGrid& owner, AbstractGrid& header, wxOrientation orientation);
    ~GridAxisGridAdapter() override;

    AbstractGrid& headerGrid() const { return header; }
    /// Takes over the model that the header shows. Its source is always the owner's model.
    void setTitles(std::unique_ptr<quor::ModelProxyHeader> newTitles);
    /// Gives the header the height of its rows, or the width of its columns.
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
    std::unique_ptr<quor::ModelProxyHeader> titles; // null if the caller provides the content
    bool isTold = false;                            // true while the owner scrolls the header
};

/// Gives a grid a header that shows the titles of its model's columns (`wxHORIZONTAL`) or rows.
GridAxisGridAdapter& addGridHeader(AbstractModelGrid& owner, wxOrientation orientation);

} // namespace qwx
