#pragma once

#include <wx/event.h>

namespace qwx {

/// Counts the notches by which a wheel has turned. Fine wheels and touch pads send parts of a notch, which
/// are added up.
class WheelSteps {
  public:
    /// Returns the number of notches that this event has completed. It is negative if the wheel was turned
    /// towards the user.
    int add(const wxMouseEvent& event) {
        rotation += event.GetWheelRotation();
        const int steps = rotation / event.GetWheelDelta();
        rotation %= event.GetWheelDelta();
        return steps;
    }

  private:
    int rotation = 0; // the parts since the last complete notch
};

} // namespace qwx
