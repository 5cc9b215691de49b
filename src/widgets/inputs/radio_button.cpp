/*
 * Keeps two paths apart: the toolkit's event leads to `clicked` and `toggled`, and `SetValue`,
 * which causes no such event, leads to `valueChanged`.
 */
#include "widgets/inputs/radio_button.h"

namespace qwx {

RadioButton::RadioButton(wxWindow* parent, const quor::String& label, long style)
    : wxRadioButton(parent, wxID_ANY, label, wxDefaultPosition, wxDefaultSize, style, wxDefaultValidator,
                    L"radioButton") {
    Bind(wxEVT_RADIOBUTTON, [this](wxCommandEvent& event) {
        event.Skip();
        // A receiver of `clicked` may destroy the button.
        const quor::Guard self(this);
        clicked.emit();
        if (self.isAlive()) toggled.emit(GetValue());
    });
}

void RadioButton::SetValue(bool chosen) {
    if (chosen == GetValue()) return;
    wxRadioButton::SetValue(chosen);
    valueChanged.emit(chosen);
}

} // namespace qwx
