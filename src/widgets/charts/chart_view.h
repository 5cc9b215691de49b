#pragma once

#include "widgets/charts/chart.h"
#include "widgets/graphics/canvas.h"
#include "widgets/windows/panel.h"

namespace qwx {

/// Shows a chart in the colours of its window. While the pointer is over the plot, the status text of the
/// main window tells where on the first line it is.
class Chart2DView : public Panel {
  public:
    explicit Chart2DView(wxWindow* parent);

    /// Call `refresh` after changing it or its data.
    Chart2D chart;

    void addLayer(std::shared_ptr<ChartLayer2DLine> layer);
    /// Draws everything anew.
    void refresh();

    /// The status text for a place in the view: empty beside the plot, and for lines that have no way back
    /// from there to their values.
    quor::String statusTextAt(wxPoint position) const;

  private:
    void paint(wxBitmap& bitmap);

    Canvas canvas;
};

} // namespace qwx
