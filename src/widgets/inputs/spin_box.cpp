/*
 * Joins a text box with two repeating arrows. Typed text goes through `onCommitted` to the
 * subclass's `takeText`; arrows and keys go through `onStep`, which commits the typed text before
 * it calls `step`. New values come back through `showText`, which remembers the text in
 * `shownText`, so a text that is already shown isn't taken twice. Receivers of signals may destroy
 * the spin box, so a guard is checked wherever members are needed after emitting.
 */
#include "widgets/inputs/spin_box.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include <wx/sizer.h>
#include <wx/timer.h>
#include <wx/tooltip.h>
#include <wx/utils.h>

#include "framework/base/numbers.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/next_row.h"
#include "widgets/inputs/drag_value_controller.h"
#include "widgets/inputs/number_validators.h"
#include "widgets/inputs/several_values.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/unread_text.h"
#include "widgets/windows/window_nesting.h"

namespace qwx {

namespace {

const wxSize smallestArrow(16, 5);
constexpr int smallestWidth = 80; // the least width if texts are small

/// Clicks when it is pressed, and repeatedly until it is released. All these clicks count as one change.
class RepeatingButton final : public Button {
  public:
    RepeatingButton(wxWindow* parent, const Icon& icon) : Button(parent, icon, {}, wxBORDER_NONE) {
        timer.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { repeat(); });
        // A button destroyed while it is held must still emit `dragFinished`, to match its
        // `dragStarted`.
        Bind(wxEVT_DESTROY, [this](wxWindowDestroyEvent& event) {
            event.Skip();
            finish();
        });
    }

  protected:
    void heldChanged(bool held) override {
        if (!held) return finish();
        isCounting = true;
        DragValueController::dragStarted().emit();
        // The first click comes at once, the second after 500 ms and the others every 50 ms. Held
        // for 600 ms, the button clicks at about 0, 500, 550 and 600.
        clickAndWait(500);
    }
    /// Ignores the click on release, as the press has been counted already.
    void activate() override {
        if (!std::exchange(isLetGo, false)) Button::activate();
    }

  private:
    void clickAndWait(int milliseconds) {
        const quor::Guard self(this);
        Button::activate();
        // The click's receivers may have destroyed the button or ended the hold, and then the
        // timer must not start again.
        if (self.isAlive() && isCounting) timer.StartOnce(milliseconds);
    }
    void repeat() {
        if (!wxGetMouseState().LeftIsDown()) return finish(); // a message may have taken the mouse
        // While the button isn't pushed, the timer runs on without clicks, so they resume once it
        // is pushed again.
        if (isPushed())
            clickAndWait(50);
        else
            timer.StartOnce(50);
    }
    void finish() {
        timer.Stop();
        // Release, a lost mouse and destruction can all lead here, but only the first call after a
        // press may emit `dragFinished`.
        if (!std::exchange(isCounting, false)) return;
        isLetGo = true;
        // If no `activate` follows the release, the flag would swallow a later click, so it is
        // cleared once the present event has been handled.
        CallAfter([this] { isLetGo = false; });
        DragValueController::dragFinished().emit();
    }

    wxTimer timer;
    bool isCounting = false;
    bool isLetGo = false;
};

} // namespace

SpinButton::SpinButton(wxWindow* parent) : Panel(parent, 0) {
    auto* const column = new wxBoxSizer(wxVERTICAL);
    const auto addArrow = [&](const char* path, int direction) {
        auto* const arrow = new RepeatingButton(this, svgIcon(path));
        arrow->setAcceptsFocus(false);
        arrow->SetMinSize(smallestArrow);
        arrow->clicked.connect(this, [this, direction] { stepped.emit(direction); });
        column->Add(arrow, 1, wxEXPAND);
    };
    addArrow("M 11,10 H 5 L 8,6 Z", 1);
    addArrow("M 5,6 H 11 L 8,10 Z", -1);
    SetSizer(column);
    setFocusRule(FocusRule::Refuses);
}

AbstractSpinBox::AbstractSpinBox(wxWindow* parent, const quor::String& text, long style,
                                 quor::RCPtr<Validator> validator)
    : Panel(parent, wxTAB_TRAVERSAL), edit(new TextEdit(this, text, style)), shownText(text) {
    edit->setValidator(std::move(validator));
    auto* const arrows = new SpinButton(this);
    arrows->stepped.connect(this, &AbstractSpinBox::onStep);
    edit->edited.connect(this, [this] { isTyped = true; });
    edit->committed.connect(this, &AbstractSpinBox::onCommitted);
    edit->enterPressed.connect(this, &AbstractSpinBox::onEnter);
    edit->Bind(wxEVT_CHAR, &AbstractSpinBox::onChar, this);
    auto* const row = new wxBoxSizer(wxHORIZONTAL);
    row->Add(edit, 1, wxEXPAND);
    row->Add(arrows, 0, wxEXPAND);
    SetSizerAndFit(row);
    const int roomForNumber =
        edit->GetSizeFromTextSize(GetTextExtent(wxS("00000"))).x + arrows->GetBestSize().x;
    // Leaves room for five digits and the arrows with large fonts: a room of 70 gives 80, and 120
    // stays 120.
    SetMinSize({std::max(smallestWidth, roomForNumber), wxDefaultCoord});
}

void AbstractSpinBox::commitText() {
    edit->Validate();
}

void AbstractSpinBox::onCommitted() {
    const quor::String text = edit->text();
    const quor::Guard self(this);
    // If `takeText` succeeds, it has already shown the new value. Otherwise the box goes back to
    // what it showed before.
    if (text == shownText || takeText(text) || !self.isAlive()) return;
    noteUnreadText(*edit, text);
    if (multiple) {
        setMultiple();
    } else {
        edit->setText(shownText);
    }
}

void AbstractSpinBox::selectAll() {
    edit->SelectAll();
}

void AbstractSpinBox::setMultiple() {
    edit->setMultiple("?");
    // Forgets the old text, so that typing the same number again counts as input and reaches all
    // selected objects.
    shownText.clear();
    multiple = true;
}

void AbstractSpinBox::showText(const quor::String& text) {
    multiple = isTyped = false;
    shownText = text;
    edit->setText(text);
}

void AbstractSpinBox::DoSetToolTip(wxToolTip* tip) {
    Panel::DoSetToolTip(tip);
    shareToolTip(tip, {edit});
}

void AbstractSpinBox::onStep(int direction) {
    const quor::Guard self(this);
    // The step must start from the typed number: if 5 was shown and 20 is typed, Up leads to 21,
    // not 6.
    commitText();
    if (self.isAlive()) step(direction);
}

void AbstractSpinBox::onEnter() {
    const quor::Guard self(this);
    // Takes the text first, so that `entered` carries the new value. If the text was committed
    // already, this does nothing.
    onCommitted();
    if (self.isAlive()) emitEntered();
}

void AbstractSpinBox::onChar(wxKeyEvent& event) {
    const int key = event.GetKeyCode();
    // Once something is typed in a table, Up and Down leave the field; before that they step the
    // value.
    const bool goesOn = isTyped && tableAround(*edit); // to the next row of the table
    if (event.HasAnyModifiers() || goesOn || (key != WXK_UP && key != WXK_DOWN)) {
        event.Skip();
    } else {
        onStep(key == WXK_UP ? 1 : -1);
    }
}

template <class Number>
NumberSpinBox<Number>::NumberSpinBox(wxWindow* parent, Number minimum, Number maximum, Number value,
                                     long style, quor::RCPtr<Validator> validator)
    : AbstractSpinBox(parent, quor::toString(value), style, std::move(validator)),
      minimum(minimum),
      maximum(maximum),
      number(value) {}

// With a range from 0 to 10 and the value 10, a typed 15 becomes 10 again: the result is false,
// but the box is still rewritten from "15" to "10".
template <class Number>
bool NumberSpinBox<Number>::assign(Number value) {
    if (minimum <= maximum) value = std::min(std::max(value, minimum), maximum);
    // Must be read before `showValue`, which ends the "?" state. Replacing "?" counts as a change
    // even if the number is the same.
    const bool isNew = showsMultiple() || number != value;
    showValue(value);
    return isNew;
}

template <class Number>
void NumberSpinBox<Number>::showValue(Number value) {
    number = value;
    showText(quor::toString(value));
}

template <class Number>
void NumberSpinBox<Number>::setValue(Number value) {
    if (assign(value)) valueChanged.emit(number);
}

template <class Number>
bool NumberSpinBox<Number>::takeText(const quor::String& text) {
    // Fails only for a text that can't be read. A number outside the range is taken, and
    // `setValue` limits it.
    const auto typed = quor::stringToNumber<Number>(text, 10, {});
    if (!typed) return false;
    setValue(*typed);
    return true;
}

template <class Number>
void NumberSpinBox<Number>::step(int direction) {
    const quor::Guard self(this);
    // `next` needn't respect the range, as `setValue` does. If the box shows "?", the number
    // stays, but `stepped` is still emitted.
    if (!refusesStep(*this)) setValue(next(direction));
    if (self.isAlive()) stepped.emit(direction);
}

template <class Number>
BuddyTraits NumberSpinBox<Number>::ownBuddyTraits() const {
    constexpr double step = std::is_integral_v<Number> ? 1 : 0.1;
    return {static_cast<double>(minimum), static_cast<double>(maximum), step};
}

// The members are defined in this file, so another number type needs its own line here and in the
// header.
template class NumberSpinBox<int64_t>;
template class NumberSpinBox<double>;

SpinBox::SpinBox(wxWindow* parent, int64_t minimum, int64_t maximum, int64_t value, long style)
    : NumberSpinBox(parent, minimum, maximum, value, style, new IntValidator) {}

int64_t SpinBox::next(int direction) const {
    using Limits = std::numeric_limits<int64_t>;
    const int64_t end = direction > 0 ? Limits::max() : Limits::min();
    // Stepping past the type's own limits would overflow, which is undefined for signed numbers.
    return value() == end ? end : value() + direction;
}

SpinBoxDouble::SpinBoxDouble(wxWindow* parent, double minimum, double maximum, double value, double step)
    : NumberSpinBox(parent, minimum, maximum, value, wxTE_RIGHT, new DoubleValidator), stepSize(step) {}

double SpinBoxDouble::next(int direction) const {
    if (!logarithmicSteps) return value() + direction * stepSize;
    // Cuts the exponent to a whole number before stepping: 250 has about 2.4, so Up gives 10 to
    // the power of 3, or 1000. Zero and negative numbers have no logarithm and go to 1 in both
    // directions.
    return value() > 0 ? std::pow(10.0, std::trunc(std::log10(value())) + direction) : 1;
}

// The base is built first, so it can still read the text from the parameter before that is moved
// into the member of the same name.
SpinBoxGeneric::SpinBoxGeneric(wxWindow* parent, std::unique_ptr<SpinBoxDelegate> delegate, long style)
    : AbstractSpinBox(parent, delegate->text(), style), delegate(std::move(delegate)) {}

void SpinBoxGeneric::setValue(const quor::Variant& value) {
    if (delegate->setValue(value)) {
        announce();
    } else {
        // Even an unchanged value must replace "?" or a half-typed text.
        showText(delegate->text());
    }
}

bool SpinBoxGeneric::takeText(const quor::String& text) {
    // A text that was parsed is announced even if it gives the same value as before.
    const bool isTaken = delegate->parse(text);
    if (isTaken) announce();
    return isTaken;
}

void SpinBoxGeneric::step(int direction) {
    if (!refusesStep(*this) && delegate->step(direction)) announce();
}

// Updates the box before emitting, so receivers find the new text in it. The emission comes last,
// as a receiver may destroy the spin box.
void SpinBoxGeneric::announce() {
    showText(delegate->text());
    valueChanged.emit(value());
}

} // namespace qwx
