#pragma once

#include "features/channels/editor/channel_audit_layout.h"
#include "widgets/graphics/canvas.h"
#include "widgets/inputs/zoom_controls.h"
#include "widgets/windows/panel.h"

namespace qwx {
class ZoomScrollBar2;
}

/// Draws an audit as boxes and arrows. The user can zoom and drag the graph, and go from box to box with the
/// arrow keys.
class ChannelAuditGraph final : public qwx::Panel, public qwx::ZoomControlsTarget {
  public:
    explicit ChannelAuditGraph(wxWindow* parent);

    /// Emitted when the user opens a box by a double click or Enter.
    const quor::Signal<const quor::RCPtr<SetupItem>&> activated;
    /// Emitted when `zoom` or `isFit` may have changed.
    const quor::Signal<> viewChanged;

    void setData(const ChannelAuditData& data);
    const ChannelAuditLayout& layout() const { return graph; }
    std::optional<int> selectedBox() const { return selected; }
    /// Returns where an area of the layout is in the window.
    wxRect toWindow(const wxRect& area) const;

    double zoom() const override { return scale; }
    void setZoom(double zoom) override;
    /// Zooms so that this point of the window still shows the same part of the graph.
    void zoomAround(double zoom, wxPoint point);
    bool isFit() const override { return fits; }
    void setFit(bool fit) override;

  private:
    void bindEvents();
    wxSize viewSize() const;
    void panBy(wxPoint distance);
    void updateView();
    std::optional<int> boxAt(wxPoint point) const;
    void selectAndReveal(int box);
    void activate(std::optional<int> box);

    void paint(wxDC& dc) const;
    void paintLink(wxDC& dc, const ChannelAuditLayout::Link& link) const;
    void paintBox(wxDC& dc, const ChannelAuditLayout::Box& box) const;
    wxFont fontOfSize(int leastPoints, int smallerBy) const;

    void onPress(wxMouseEvent& event);
    void onMove(wxMouseEvent& event);
    void endDrag();
    void onWheel(wxMouseEvent& event);
    void onKey(wxKeyEvent& event);

    ChannelAuditLayout graph;
    ChannelAuditNavigation navigation;
    std::optional<int> selected;
    double scale = 1;
    wxPoint pan;
    /// True until the user moves the view.
    bool isCentred = true;
    bool fits = false;
    std::optional<wxPoint> draggedFrom;
    qwx::ZoomScrollBar2* const horizontalBar;
    qwx::ZoomScrollBar2* const verticalBar;
    qwx::Canvas canvas;
};
