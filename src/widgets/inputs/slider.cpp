/*
 * Reports each new value once by comparing it with `lastValue`. Events of the user and `setValue`
 * both go through `noteValue`, while `setPosition` updates `lastValue` itself and so stays silent.
 */
#include "widgets/inputs/slider.h"

#include <algorithm>
#include <utility>

#include "widgets/desktop/gtk_calls.h"

namespace qwx {

Slider::Slider(wxWindow* parent) : wxSlider(parent, wxID_ANY, 100, 0, 200), lastValue(GetValue()) {
    Bind(wxEVT_SLIDER, [this](wxCommandEvent&) { noteValue(); });
    gtk::useWheelOnlyWithFocus(*this);
}

void Slider::setValue(int value) {
    SetValue(value);
    noteValue();
}

double Slider::position() const {
    const int range = GetMax() - GetMin();
    // Equal ends would cause a division by zero.
    return range == 0 ? 0 : static_cast<double>(GetValue() - GetMin()) / range;
}

void Slider::setPosition(double position) {
    // Fractions are cut off: from 0 to 200, the position 0.333 gives 66.
    SetValue(static_cast<int>(GetMin() + (GetMax() - GetMin()) * std::clamp(position, 0.0, 1.0)));
    lastValue = GetValue();
}

void Slider::noteValue() {
    // Stores the value before emitting, so a receiver that sets the same value again causes no
    // second signal.
    if (std::exchange(lastValue, GetValue()) == GetValue()) return;
    const quor::Guard self(this);
    valueChanged.emit(lastValue);
    if (self.isAlive()) positionChanged.emit(position());
}

} // namespace qwx
