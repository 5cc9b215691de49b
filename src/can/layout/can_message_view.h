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

/// The picture of a CAN message: a row for each byte, its highest bit on the left, and each signal in a
/// colour of its own, with an arrow from its least to its most significant bit. The user scrolls and zooms
/// the rows.
class CanMessageView final : public qwx::Panel {
  public:
    explicit CanMessageView(wxWindow* parent);

    /// The user has pressed a field. It isn't selected by that.
    const quor::Signal<int> signalClicked;

    /// Keeps the selected place, if the message has it.
    void setMessage(CanMessageLayout newMessage);
    const CanMessageLayout& message() const { return layout; }
    /// The selected field lies on top of the others. It is scrolled into view when it is another one, or has
    /// moved.
    void setSelectedSignal(std::optional<int> field);
    std::optional<int> selectedSignal() const { return selected; }
    /// Marks bytes in two colours, such as those of a checksum. The second ones only show beside first ones.
    void setHighlightBytes(std::vector<int> first, std::vector<int> second = {});
    void clear();

    /// Where a bit of the frame is drawn. It may be scrolled out of the window.
    wxRect bitRect(int bit) const { return cellRect(bit / 8, columnOfBit(bit)); }
    /// The field that the user sees at a position.
    std::optional<int> signalAt(wxPoint position) const;

  private:
    class Painter;

    /// Of a classic frame that can still be read, however large the view is now.
    wxSize DoGetBestClientSize() const override;

    static int columnOfBit(int bit) { return 8 - bit % 8; }
    /// The first column holds the labels.
    wxRect cellRect(int row, int column) const;
    wxSize gridSize() const;
    int contentHeight() const;
    int contentTop() const;
    /// The fields in the order in which they are drawn.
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
    std::optional<double> rowHeight; // which the view keeps; none while all rows fill it

    qwx::ZoomScrollBar2* const scrollBar;
    qwx::WheelSteps wheel;
    qwx::Canvas canvas;
};
