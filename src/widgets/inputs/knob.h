#pragma once

#include "widgets/graphics/agg_surface.h"
#include "widgets/graphics/canvas.h"
#include "widgets/inputs/buddyable.h"
#include "widgets/inputs/pointer_drag.h"
#include "widgets/windows/panel.h"

namespace qwx {

/// A small knob that is turned by dragging it up and down. With Ctrl, it turns ten times slower. Its position
/// from 0 to 1 stands for the value offset + scale * position.
class Knob : public Panel, public Buddyable {
  public:
    explicit Knob(wxWindow* parent);
    ~Knob() override;

    /// Emitted with the value when the position has changed, by the user or the program.
    const quor::Signal<double> valueChanged;
    const quor::Signal<> dragStarted;
    /// Emitted once after every `dragStarted`, even if the knob is destroyed.
    const quor::Signal<> dragEnded;
    /// Emitted with the mouse button, a value of `wxMouseButton`.
    const quor::Signal<int> doubleClicked;

    double position() const { return turned; }
    void setPosition(double position);
    /// Sets the position without emitting a signal.
    void showPosition(double position);

    double value() const { return offset + scale * turned; }
    void setValue(double value);
    void setOffset(double offset);
    /// Sets the scale; 0 is ignored.
    void setScale(double scale);
    void stepBy(int steps);

    double buddyValue() const override { return value(); }
    void setBuddyValue(double value) override { takeBuddyValue(*this, value, valueChanged); }

  protected:
    BuddyTraits ownBuddyTraits() const override;

  private:
    bool turnTo(double position);
    void onMouse(wxMouseEvent& event);
    void turnWithPointer(bool finely);
    void endDrag();
    void paint(wxBitmap& bitmap);

    AggSurface surface;
    Canvas canvas;
    PointerDrag drag;
    double turned = 0;
    double offset = 0;
    double scale = 1;
};

} // namespace qwx
