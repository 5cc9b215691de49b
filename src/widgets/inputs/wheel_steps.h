#pragma once

#include <wx/event.h>

namespace qwx {

/// Counts the notches by which a wheel has turned. Fine wheels and touch pads turn by parts of a notch.
class WheelSteps {
  public:
    /// Those that this turn has completed: negative towards the user.
    int add(const wxMouseEvent& event) {
        rotation += event.GetWheelRotation();
        const int steps = rotation / event.GetWheelDelta();
        rotation %= event.GetWheelDelta();
        return steps;
    }

  private:
    int rotation = 0; // since the last complete notch
};

} // namespace qwx
