#pragma once

#include <wx/slider.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"

namespace qwx {

/// A slider for whole numbers, at first from 0 to 200. Its position from 0 to 1 is the place between the two
/// ends.
class Slider : public wxSlider, public quor::GuardedObject {
  public:
    explicit Slider(wxWindow* parent);

    /// Emitted when the value has changed, by the user or by `setValue`.
    const quor::Signal<int> valueChanged;
    /// Emitted after `valueChanged`.
    const quor::Signal<double> positionChanged;

    /// Sets the nearest value in the range.
    void setValue(int value);

    double position() const;
    /// Sets the position without emitting signals.
    void setPosition(double position);

  private:
    void noteValue();

    int lastValue;
};

} // namespace qwx
