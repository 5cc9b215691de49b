#include "widgets/inputs/colour_picker.h"

#include <utility>

#include <wx/colordlg.h>
#include <wx/dcclient.h>
#include <wx/sizer.h>
#include <wx/tooltip.h>

#include "framework/base/translate.h"
#include "widgets/core/button.h"
#include "widgets/graphics/colour_groups.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/inputs/text_edit.h"

namespace qwx {

namespace {

/// The same colour by its name, where it has one.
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
      button(new Button(this, "...")) {
    const int height = guiFontLineHeight() + 2;
    swatch->SetMinSize({height, height});
    swatch->setFocusRule(FocusRule::Refuses);
    swatch->Bind(wxEVT_PAINT, [this](wxPaintEvent&) { frameSwatch(swatch); });
    edit->committed.connect(this, [this](const quor::String& text) { setColour(SmartColour(text)); });
    edit->Bind(wxEVT_KEY_DOWN, &ColourPicker::onKeyDown, this);
    button->SetMinSize({height, height});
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
    const bool isNew = std::exchange(multiple, false) || !(current == chosen);
    const quor::Guard self(this);
    if (isNew) current.assign(chosen);
    show();
    if (isNew && self.isAlive()) colourChanged.emit(current);
}

void ColourPicker::setMultiple() {
    multiple = true;
    swatch->SetBackgroundColour(wxNullColour);
    edit->setMultiple();
}

void ColourPicker::showColourCodes() {
    showsCodes = true;
    show();
}

void ColourPicker::show() {
    if (current.source() == &InvalidColourSource::instance()) {
        swatch->SetBackgroundColour(wxNullColour);
    } else {
        swatch->setBackgroundSmartColour(current);
    }
    edit->setText(showsCodes ? quor::colourToString(current.colour()) : current.name());
}

void ColourPicker::DoSetToolTip(wxToolTip* tip) {
    Panel::DoSetToolTip(tip);
    for (wxWindow* const part : {static_cast<wxWindow*>(swatch), static_cast<wxWindow*>(edit)})
        part->SetToolTip(tip ? tip->GetTip() : wxString());
}

void ColourPicker::openDialog() {
    wxColourData initial;
    initial.SetChooseFull(true);
    initial.SetColour(current);
    wxColourDialog dialog(this, &initial);
    dialog.SetTitle(dialogTitle.empty() ? quor::translate("Pick Colour") : dialogTitle);
    const quor::Guard self(this);
    const bool isChosen = dialog.ShowModal() == wxID_OK;
    if (isChosen && self.isAlive()) setColour(dialog.GetColourData().GetColour());
}

void ColourPicker::onKeyDown(wxKeyEvent& event) {
    const int key = event.GetKeyCode();
    const bool isArrow = key == WXK_UP || key == WXK_DOWN;
    if (key == WXK_F2 || key == WXK_F4 || (isArrow && event.AltDown())) {
        openDialog();
    } else {
        event.Skip(!isArrow);
    }
}

} // namespace qwx
