/*
 * Shows one gradient as a strip, or a text in its place when the gradient has no style or the
 * edited objects differ, and lets two buttons change it. A value from the owner goes through
 * `setValue` and emits nothing. A value from the user goes through `take`, which stores and shows
 * it before it emits `changed`. `configure` gets that value from a modal dialog, `clear` from a
 * default gradient with the same fill type.
 */
#include "graphics/colours/colour_map_picker.h"

#include <algorithm>

#include <wx/sizer.h>

#include "framework/base/translate.h"
#include "graphics/colours/colour_map_picker_dialog.h"
#include "graphics/colours/colour_map_preview_panel.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/popups/popup_placement.h"

ColourMapPicker::ColourMapPicker(wxWindow* parent, std::shared_ptr<Setup> setup, const ColourGradient& value,
                                 long style)
    : Panel(parent, style | wxTAB_TRAVERSAL),
      setup(std::move(setup)),
      strip(new ColourMapPreviewPanel(this)),
      label(new qwx::Label(this, " ")) {
    setBackgroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_WINDOW));
    auto* const editButton = new qwx::Button(this);
    auto* const clearButton = new qwx::Button(this, FindThemedPng("close"));
    editButton->clicked.connect(this, &ColourMapPicker::configure);
    clearButton->clicked.connect(this, &ColourMapPicker::clear);

    auto* const row = new wxBoxSizer(wxHORIZONTAL);
    const auto add = [row](std::string_view key, wxWindow* window, int proportion, int flags) {
        quor::AssignHelpId(key, window);
        window->SetName(quor::String(key));
        row->Add(window, proportion, flags, 4);
    };
    add("ColourMapPicker/gradient", strip, 1, wxEXPAND);
    add("ColourMapPicker/label", label, 1, wxALIGN_CENTRE_VERTICAL | wxLEFT);
    add("ColourMapPicker/button", editButton, 0, wxEXPAND);
    add("ColourMapPicker/clearButton", clearButton, 0, wxEXPAND);
    const int side = qwx::guiFontLineHeight() + 2;
    for (wxWindow* const square : std::initializer_list<wxWindow*>{strip, editButton, clearButton})
        square->SetMinSize({side, side});
    SetSizer(row);
    setValue(value);
}

void ColourMapPicker::setValue(const ColourGradient& gradient) {
    current = gradient;
    isMultiple = false;
    strip->setGradient(current);
    showText(current.style == ColourGradient::Style::None ? quor::translate("{None}") : quor::String());
}

void ColourMapPicker::setMultiple() {
    isMultiple = true;
    showText(quor::translate("{Multiple}"));
}

void ColourMapPicker::showText(const quor::String& text) {
    label->SetLabel(text);
    label->Show(!text.empty());
    strip->Show(text.empty());
    Layout();
}

void ColourMapPicker::take(const ColourGradient& chosen) {
    // While `isMultiple` is set, a choice equal to `current` still counts, since the other objects
    // may differ from it.
    if (chosen == current && !isMultiple) return;
    setValue(chosen);
    changed.emit(chosen);
}

void ColourMapPicker::configure() {
    // Other events run during the modal loop, so the picker may be gone afterwards and its members
    // must not be used before `isAlive` is checked.
    const quor::Guard self(this);
    ColourGradient chosen = current;
    // Only this copy gets a visible style to start with, so cancelling leaves `current` at None.
    if (chosen.style == ColourGradient::Style::None) chosen.setStyle(ColourGradient::Style::Colour5);
    {
        // As a child of the picker, this object on the stack would be deleted together with it.
        // The enclosing block destroys the dialog, which ends the preview, before `take` reports
        // the choice.
        ColourMapPickerDialog dialog(wxGetTopLevelParent(this), setup);
        dialog.setPreviewTarget(previewTarget);
        dialog.setNumberKind(numberKind);
        qwx::placePopup(dialog, std::max(22 * GetCharHeight(), dialog.GetSize().y), GetScreenRect());
        if (isMultiple)
            dialog.setMultiple(current.fillType);
        else
            dialog.setValue(chosen);
        if (dialog.ShowModal() != wxID_OK) return;
        chosen = dialog.value();
    }
    if (self.isAlive()) take(chosen);
}

void ColourMapPicker::clear() {
    take({.fillType = current.fillType});
}
