/*
 * Lets the user pick an LED colour and reports it through `chosen`. `told` is the index last shown
 * or reported, so a choice is unfinished while a valid selection differs from it. Outside a cell,
 * a change of the index finishes the choice at once; in a cell, that waits for the combobox event,
 * loss of focus or Validate().
 */
#include "features/leds/led_colour_box.h"

#include "widgets/grid/cell_renderer.h"

LEDColourBox::LEDColourBox(wxWindow* parent, std::shared_ptr<LEDColourModel> list, bool isInCell, long style)
    : ModelComboBox(parent, style | wxCB_READONLY), colours(std::move(list)) {
    setModel(colours.get());
    setCellRenderer(colours->renderer());
    if (!isInCell) {
        indexSignal.connect(this, [this](const quor::ModelIndex&) { finish(); });
        return;
    }
    const auto finishNow = [this](wxEvent& event) {
        const quor::Guard self(this);
        if (!IsPopupShown()) finish();
        event.Skip(self.isAlive());
    };
    Bind(wxEVT_COMBOBOX, finishNow);
    Bind(wxEVT_KILL_FOCUS, finishNow);
    Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
        event.Skip();
        if (event.GetKeyCode() == WXK_ESCAPE) takeBack();
    });
}

void LEDColourBox::showCode(uint16_t code) {
    // Set before the selection changes, so that an index signal from setSelectedIndex() finds
    // nothing to report.
    told = colours->indexOfCode(code);
    isToldMultiple = false;
    setSelectedIndex(told);
}

void LEDColourBox::setMultiple() {
    told = {};
    isToldMultiple = true;
    ModelComboBox::setMultiple();
}

bool LEDColourBox::Validate() {
    const quor::Guard self(this);
    finish();
    return !self.isAlive() || ModelComboBox::Validate();
}

bool LEDColourBox::isUnfinished() const {
    return colours->isValid(selectedIndex()) && !(selectedIndex() == told);
}

void LEDColourBox::finish() {
    if (!isUnfinished()) return;
    // State is updated first and the signal comes last: a handler may call finish() again or
    // delete this box.
    told = selectedIndex();
    isToldMultiple = false;
    chosen.emit(colours->rowAt(told).code);
}

void LEDColourBox::takeBack() {
    isToldMultiple ? setMultiple() : setSelectedIndex(told);
}
