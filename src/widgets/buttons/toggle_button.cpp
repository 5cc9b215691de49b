/*
 * Keeps a value that each click flips, and reports the change through signals and an event.
 */
#include "widgets/buttons/toggle_button.h"

#include <wx/tglbtn.h>

namespace qwx {

ToggleButton::ToggleButton(wxWindow* parent, const Icon& icon, const quor::String& label)
    : Button(parent, icon, label) {}

void ToggleButton::SetValue(bool newValue) {
    // Two buttons that copy each other's value would otherwise signal forever.
    if (value == newValue) return;
    value = newValue;
    Refresh();
    valueChanged.emit(value);
}

void ToggleButton::Command(wxCommandEvent& event) {
    const quor::Guard self(this);
    SetValue(event.GetInt() != 0);
    if (self.isAlive()) ProcessWindowEvent(event);
}

void ToggleButton::activate() {
    // Handlers may delete the button, so each notification after the first checks that it still
    // exists.
    const quor::Guard self(this);
    SetValue(!value);
    if (!self.isAlive()) return;
    wxCommandEvent event(wxEVT_TOGGLEBUTTON, GetId());
    event.SetInt(value);
    event.SetEventObject(this);
    ProcessWindowEvent(event);
    if (self.isAlive()) toggled.emit(value);
}

void ToggleButton::DoUpdateWindowUI(wxUpdateUIEvent& event) {
    Button::DoUpdateWindowUI(event);
    // An update handler that didn't call `Check` leaves the value alone.
    if (IsShown() && event.GetSetChecked()) SetValue(event.GetChecked());
}

} // namespace qwx
