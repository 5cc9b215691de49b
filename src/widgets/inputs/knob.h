#pragma once

#include "widgets/graphics/agg_surface.h"
#include "widgets/graphics/canvas.h"
#include "widgets/inputs/buddyable.h"
#include "widgets/inputs/pointer_drag.h"
#include "widgets/windows/panel.h"

namespace qwx {

/// A small knob that is turned by dragging it up and down, ten times finer with Ctrl. Its position from 0 to
/// 1 stands for a value: offset + scale * position.
class Knob : public Panel, public Buddyable {
  public:
    explicit Knob(wxWindow* parent);
    ~Knob() override;

    /// The position is another one, whoever has changed it. Tells the value.
    const quor::Signal<double> valueChanged;
    const quor::Signal<> dragStarted;
    /// Follows every `dragStarted`, also when the knob goes.
    const quor::Signal<> dragEnded;
    /// Tells the button, as `wxMouseButton`.
    const quor::Signal<int> doubleClicked;

    double position() const { return turned; }
    void setPosition(double position);
    /// The same without a signal.
    void showPosition(double position);

    double value() const { return offset + scale * turned; }
    void setValue(double value);
    void setOffset(double offset);
    /// 0 is ignored.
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
