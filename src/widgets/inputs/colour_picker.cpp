/*
 * Joins a swatch, a text box with suggestions and a button for the dialog into one colour field. A
 * committed text, an accepted suggestion and the dialog's result go through `setColour`, which
 * stores the colour, records it as recent, updates the field and then emits the change. `multiple`
 * marks a field whose objects differ; it stays set until `setColour` runs, while `current` keeps
 * its old value. Handlers of the signal may destroy the picker, so code that follows an emission
 * checks a guard first.
 */
#include "widgets/inputs/colour_picker.h"

#include <utility>

#include <wx/dcclient.h>
#include <wx/sizer.h>
#include <wx/tooltip.h>

#include "framework/base/translate.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/colour_groups.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/inputs/colour_picker_dialog.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/window_nesting.h"

namespace qwx {

namespace {

/// Replaces a fixed colour by the named colour that equals it, if any.
SmartColour named(const SmartColour& colour) {
    if (colour.source()) return colour;
    const ColourGroup& names = ColourGroupStatic::instance();
    const std::optional<int> index = names.indexOfColour(colour.colour());
    return index ? SmartColour(names.at(*index)) : colour;
}

void frameSwatch(Panel* swatch) {
    wxPaintDC dc(swatch);
    dc.SetPen(*wxBLACK_PEN);
    dc.SetBrush(*wxTRANSPARENT_BRUSH);
    dc.DrawRectangle(swatch->GetClientRect());
}

} // namespace

ColourPicker::ColourPicker(wxWindow* parent, long style)
    : Panel(parent),
      swatch(new Panel(this, 0)),
      edit(new TextEdit(this, {}, style)),
      button(new Button(this, "...")),
      known({colourGroups().begin(), colourGroups().end()}),
      suggestions(edit, this) {
    const int height = guiFontLineHeight() + 2;
    swatch->SetMinSize({height, height});
    swatch->setFocusRule(FocusRule::Refuses);
    swatch->Bind(wxEVT_PAINT, [this](wxPaintEvent&) { frameSwatch(swatch); });
    edit->isComplete = [](const quor::String& text) { return !SmartColour(text).isUnset(); };
    edit->committed.connect(this, [this](const quor::String& text) { setColour(SmartColour(text)); });
    edit->edited.connect(
        this, [this](const quor::String& text) { suggestions.showSuggestions(text, GetScreenRect()); });
    edit->Bind(wxEVT_KEY_DOWN, &ColourPicker::onKeyDown, this);
    Bind(wxEVT_KEY_DOWN, &ColourPicker::onKeyDown, this); // the open list sends Escape here
    edit->Bind(wxEVT_MOUSEWHEEL, &AutoCompleteHandler::onMouseWheel, &suggestions);
    // `known` is declared before `suggestions`, so it is destroyed after the handler that uses it.
    suggestions.setModel(&known);
    suggestions.setCellRenderer(createColourRenderer(known));
    suggestions.accepted.connect(this,
                                 [this](const quor::ModelIndex& index) { setColour(known.colourAt(index)); });
    button->SetMinSize({height, height});
    button->setAcceptsFocus(false);
    button->clicked.connect(this, &ColourPicker::openDialog);
    auto* const row = new wxBoxSizer(wxHORIZONTAL);
    constexpr int gap = 2;
    row->Add(swatch, 0, wxEXPAND | wxALL, gap);
    row->Add(edit, 1, wxEXPAND);
    row->Add(button, 0, wxEXPAND);
    SetSizerAndFit(row);
    show();
}

void ColourPicker::setColour(const SmartColour& colour) {
    const SmartColour chosen = named(colour);
    // `exchange` stands first so that the flag is cleared in either case. Leaving the multiple
    // state counts as a change even if the colour equals the old one, as the objects did not all
    // have it.
    const bool isNew = std::exchange(multiple, false) || !(current == chosen);
    const quor::Guard self(this);
    if (isNew) {
        current.assign(chosen);
        if (!current.isUnset()) RecentColourModel::instance().add(current);
    }
    // Also needed without a change, as the typed text may differ from the name or code that
    // belongs to the colour.
    show();
    if (isNew && self.isAlive()) colourChanged.emit(current);
}

void ColourPicker::setColourAndDefault(const SmartColour& colour) {
    const quor::Guard self(this);
    setColour(colour);
    if (!self.isAlive()) return;
    // `setColour` may have put a named colour in place of the argument. That one is made from its
    // source alone, so the default must come from the argument.
    current.copyDefault(colour);
    edit->selectAllIfFocused();
}

void ColourPicker::setMultiple() {
    multiple = true;
    swatch->SetBackgroundColour(wxNullColour);
    edit->setMultiple();
}

void ColourPicker::showColourCodes() {
    showsCodes = true;
    // `show` does not look at `multiple`, so a call after `setMultiple` replaces the placeholder
    // by the code of the current colour.
    show();
}

void ColourPicker::show() {
    if (current.isUnset()) {
        swatch->SetBackgroundColour(wxNullColour);
    } else {
        swatch->setBackgroundSmartColour(current);
    }
    edit->setText(showsCodes ? quor::colourToString(current.colour()) : current.name());
}

void ColourPicker::DoSetToolTip(wxToolTip* tip) {
    Panel::DoSetToolTip(tip);
    // These two cover much of the panel and would otherwise hide its tip from the pointer.
    shareToolTip(tip, {swatch, edit});
}

void ColourPicker::openDialog() {
    static wxSize lastSize; // the size of the last dialog that was accepted
    const quor::Guard self(this);
    ColourPickerDialog dialog(this, dialogTitle.empty() ? quor::translate("Pick Colour") : dialogTitle);
    if (multiple)
        dialog.setMultiple();
    else
        dialog.setColour(current);
    // Set before centring, so that the dialog is centred by its final size. All pickers share the
    // size.
    if (lastSize != wxSize()) dialog.SetSize(lastSize);
    dialog.CentreOnParent();
    if (dialog.ShowModal() != wxID_OK) return;
    lastSize = dialog.GetSize();
    if (self.isAlive()) setColour(dialog.colour());
    // Comes after `colourChanged`, and is also emitted if the colour was unset before.
    if (self.isAlive() && dialog.colour().isUnset()) unsetChosen.emit();
}

void ColourPicker::onKeyDown(wxKeyEvent& event) {
    const int key = event.GetKeyCode();
    const bool isArrow = key == WXK_UP || key == WXK_DOWN;
    if (suggestions.isPopupShown() && key == WXK_ESCAPE) {
        // Drops the typed text and shows the state from before the typing again.
        suggestions.close();
        if (multiple)
            setMultiple();
        else
            show();
        edit->SelectAll();
    } else if (suggestions.isPopupShown() && !event.HasModifiers()) {
        // Keys with Ctrl or Alt do not get here, so Alt+Down opens the dialog even over an open
        // list, while F2 alone goes to the list.
        suggestions.onKeyDown(event);
    } else if (key == WXK_F2 || key == WXK_F4 || (isArrow && event.AltDown())) {
        openDialog();
    } else {
        // Plain arrow keys end here, and other keys go on to the text box.
        event.Skip(!isArrow);
    }
}

} // namespace qwx
