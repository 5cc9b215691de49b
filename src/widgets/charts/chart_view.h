#pragma once

#include "widgets/charts/chart.h"
#include "widgets/graphics/canvas.h"
#include "widgets/windows/panel.h"

namespace qwx {

/// Shows a chart in the colours of its window. While the pointer is over the plot, the main window's status
/// bar shows the values of the first line there.
class Chart2DView : public Panel {
  public:
    explicit Chart2DView(wxWindow* parent);

    /// Call `refresh` after changing the chart or its data.
    Chart2D chart;

    void addLayer(std::shared_ptr<ChartLayer2DLine> layer);
    /// Draws the chart again.
    void refresh();

    /// Returns the status text for a position in the view. Empty outside the plot.
    quor::String statusTextAt(wxPoint position) const;

  private:
    void paint(wxBitmap& bitmap);

    Canvas canvas;
};

} // namespace qwx
