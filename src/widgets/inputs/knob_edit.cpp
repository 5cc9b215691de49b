/*
 * Keeps a text box and a knob showing the same number. Input from either one goes through the
 * `EditValue`, if one is set, and what that makes of it is then shown; without one, the knob
 * itself holds the number. Slots may destroy the panel, so methods that still have work to do
 * after such a call hold a guard.
 */
#include "widgets/inputs/knob_edit.h"

#include <wx/sizer.h>

#include "framework/base/numbers.h"
#include "widgets/inputs/knob.h"
#include "widgets/inputs/several_values.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/inputs/text_edit.h"

namespace qwx {

KnobEdit::KnobEdit(wxWindow* parent, long style)
    : Panel(parent), edit(new TextEdit(this, {}, style & wxBORDER_MASK)), knob(new Knob(this)) {
    edit->committed.connect(this, &KnobEdit::onTextCommitted);
    knob->valueChanged.connect(this, &KnobEdit::onKnobTurned);
    auto* const row = new wxBoxSizer(wxHORIZONTAL);
    row->Add(edit, 1, wxEXPAND);
    row->Add(knob, 0, wxEXPAND);
    SetSizerAndFit(row);
    Bind(wxEVT_SIZE, &KnobEdit::onSize, this);
    edit->Bind(wxEVT_KEY_DOWN, &KnobEdit::onKey, this);
    edit->Bind(wxEVT_KEY_UP, &KnobEdit::onKey, this);
}

// Offers a copy of the key to this panel's handlers first, as key events don't travel to parent
// windows by themselves. The text box gets the key only if none of them handled it.
void KnobEdit::onKey(wxKeyEvent& event) {
    wxKeyEvent key(event);
    event.Skip(!HandleWindowEvent(key));
}

/// Makes the knob as wide as it is high.
void KnobEdit::onSize(wxSizeEvent& event) {
    event.Skip();
    const int height = GetClientSize().y;
    // The sizer gives the knob just its minimum width, and the text box the rest: at 100 by 24
    // pixels, the knob gets 24 and the text 76.
    knob->SetMinSize({height, height});
    Layout();
}

void KnobEdit::setEditValue(quor::RCPtr<EditValue> value) {
    editValue = std::move(value);
    refresh();
}

void KnobEdit::refresh() {
    if (!editValue) return;
    multiple = false;
    edit->setText(editValue->text());
    // `showPosition` emits no signal. `setPosition` could call `onKnobTurned`, which would write
    // the position back into the `EditValue`.
    knob->showPosition(editValue->position());
}

void KnobEdit::setValidator(quor::RCPtr<Validator> validator) {
    edit->setValidator(std::move(validator));
}

double KnobEdit::value() const {
    return editValue ? editValue->value() : knob->value();
}

void KnobEdit::setValue(double newValue) {
    if (editValue) {
        // An equal value isn't set again, but the controls are still refreshed, since the box may
        // show another text.
        if (editValue->value() != newValue) editValue->setValue(newValue);
        refresh();
    } else {
        knob->setValue(newValue);
        // Comes after the knob, whose signal may have put the knob's own value in the box through
        // `onKnobTurned`.
        edit->setText(quor::toString(newValue));
    }
}

void KnobEdit::setText(const quor::String& text) {
    if (editValue) {
        // While several values are shown, an equal text is set too, as the selected objects may
        // differ from it.
        if (multiple || editValue->text() != text) editValue->setText(text);
        refresh();
    } else {
        if (const auto number = quor::stringToDouble(text)) knob->setValue(*number);
        edit->setText(text);
    }
}

void KnobEdit::setMultiple() {
    multiple = true;
    edit->setMultiple();
}

BuddyTraits KnobEdit::ownBuddyTraits() const {
    return editValue ? editValue->buddyTraits() : BuddyTraits();
}

void KnobEdit::SetFocus() {
    edit->SetFocus();
}

bool KnobEdit::SetFont(const wxFont& font) {
    return Panel::SetFont(font) && edit->SetFont(font);
}

bool KnobEdit::SetBackgroundColour(const wxColour& colour) {
    return Panel::SetBackgroundColour(colour) && knob->SetBackgroundColour(colour);
}

void KnobEdit::onKnobTurned() {
    const quor::Guard self(this);
    const double before = value();
    if (editValue) editValue->setPosition(knob->position());
    // "{Multiple}" stays if the turn was too small to change the value, for example because it was
    // rounded away.
    if (!self.isAlive() || (editValue && multiple && value() == before)) return;
    edit->setText(editValue ? editValue->text() : quor::toString(knob->value()));
    valueChanged.emit(value());
}

void KnobEdit::onTextCommitted(const quor::String& text) {
    const quor::Guard self(this);
    const double before = value();
    setText(text);
    if (self.isAlive() && value() != before) valueChanged.emit(value());
}

SpinKnobEdit::SpinKnobEdit(wxWindow* parent, long style) : KnobEdit(parent, style) {
    auto* const arrows = new SpinButton(this);
    arrows->stepped.connect(this, &SpinKnobEdit::step);
    GetSizer()->Add(arrows, 0, wxEXPAND);
    // The base constructor fitted the panel before the arrows existed, so the minimum size is
    // computed again.
    GetSizer()->SetSizeHints(this);
}

void SpinKnobEdit::step(int count) {
    if (refusesStep(*this)) return;
    const quor::Guard self(this);
    if (editValue) {
        editValue->step(count);
        if (self.isAlive()) refresh();
    } else {
        knob->stepBy(count);
    }
    if (self.isAlive()) valueChanged.emit(value());
}

} // namespace qwx
