#pragma once

#include <wx/slider.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"

namespace qwx {

/// A slider for whole numbers, at first from 0 to 200. Its position from 0 to 1 says the same wherever the
/// ends are.
class Slider : public wxSlider, public quor::GuardedObject {
  public:
    explicit Slider(wxWindow* parent);

    /// The value is another one, by the user or by `setValue`.
    const quor::Signal<int> valueChanged;
    /// Comes after `valueChanged`.
    const quor::Signal<double> positionChanged;

    /// Takes the nearest value in the range.
    void setValue(int value);

    double position() const;
    /// Tells nobody.
    void setPosition(double position);

  private:
    void noteValue();

    int lastValue;
};

} // namespace qwx
