#pragma once

#include "framework/models/model_proxy_reflow.h"
#include "widgets/grid/model_grid.h"

namespace qwx {

/// Shows a list in as many columns as there is room for, line by line.
class ReflowGrid : public ModelGrid {
  public:
    explicit ReflowGrid(wxWindow* parent);

    /// The width that a column has at least; 0 keeps a single one.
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
