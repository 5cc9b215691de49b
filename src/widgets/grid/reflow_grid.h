#pragma once

#include "framework/models/model_proxy_reflow.h"
#include "widgets/grid/model_grid.h"

namespace qwx {

/// Shows a list in as many columns as fit into the window, row by row.
class ReflowGrid : public ModelGrid {
  public:
    explicit ReflowGrid(wxWindow* parent);

    /// Sets the least width of a column; with 0 there is only one column.
    void setCellWidth(int width);
    void setModel(quor::Model* list) override;

  protected:
    void onSize(wxSizeEvent& event) override;
    void onKeyDown(wxKeyEvent& event) override;

  private:
    void reflow();

    quor::ModelProxyReflow columns;
    int cellWidth = 100;
};

} // namespace qwx
