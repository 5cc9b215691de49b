#pragma once

#include <optional>
#include <vector>

#include "can/layout/can_message_layout.h"
#include "framework/base/signal.h"
#include "widgets/graphics/canvas.h"
#include "widgets/inputs/wheel_steps.h"
#include "widgets/windows/panel.h"

namespace qwx {
class ZoomScrollBar2;
}

/// Shows a CAN message as a picture. Each byte has a row, with its highest bit on the left. Each signal has a
/// colour, and an arrow from its least to its most significant bit. The user can scroll and zoom the rows.
class CanMessageView final : public qwx::Panel {
  public:
    explicit CanMessageView(wxWindow* parent);

    /// Emitted when the user has pressed a field. This doesn't select the field.
    const quor::Signal<int> signalClicked;

    /// Shows another message. The selection keeps its index if possible.
    void setMessage(CanMessageLayout newMessage);
    const CanMessageLayout& message() const { return layout; }
    /// Selects a field, and draws it on top of the others. Scrolls to a field that is newly selected or has
    /// moved.
    void setSelectedSignal(std::optional<int> field);
    std::optional<int> selectedSignal() const { return selected; }
    /// Marks bytes in two colours, for example those of a checksum.
    void setHighlightBytes(std::vector<int> first, std::vector<int> second = {});
    void clear();

    /// Returns where a bit of the frame is drawn. The place may be scrolled out of view.
    wxRect bitRect(int bit) const { return cellRect(bit / 8, columnOfBit(bit)); }
    /// Returns the field that the user sees at a position; empty if there is none.
    std::optional<int> signalAt(wxPoint position) const;

  private:
    class Painter;

    /// Returns the smallest size in which a classic frame can be read.
    wxSize DoGetBestClientSize() const override;

    static int columnOfBit(int bit) { return 8 - bit % 8; }
    /// Returns the place of a cell. The first column has the labels.
    wxRect cellRect(int row, int column) const;
    wxSize gridSize() const;
    int contentHeight() const;
    int contentTop() const;
    /// Returns the fields in the order in which they are drawn.
    std::vector<int> drawingOrder() const;
    std::optional<int> signalOfBit(int bit) const;

    void scrollTo(const quor::CanBitField& bits);
    void fitZoom();
    void zoomTo(double visibleShare);
    void onWheel(const wxMouseEvent& event);
    void hover(std::optional<int> field);

    CanMessageLayout layout;
    std::optional<int> selected;
    quor::CanBitField scrolledTo;
    std::optional<int> hovered;
    std::vector<int> firstBytes;
    std::vector<int> secondBytes;
    std::optional<double> rowHeight; // kept when the view is resized; empty while all rows are visible

    qwx::ZoomScrollBar2* const scrollBar;
    qwx::WheelSteps wheel;
    qwx::Canvas canvas;
};
