/*
 * Lays out a text box and a button in a row and passes texts, hint, font and tool tip on to them.
 * The panel holds no text of its own, so the text box is the only source of it.
 */
#include "widgets/inputs/button_edit.h"

#include <algorithm>

#include <wx/sizer.h>
#include <wx/tooltip.h>

#include "widgets/buttons/button.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/window_nesting.h"

namespace qwx {

ButtonEdit::ButtonEdit(wxWindow* parent, const quor::String& text, const quor::String& buttonLabel,
                       long style)
    : Panel(parent, 0), edit(new TextEdit(this, text, style)), button(new Button(this, buttonLabel)) {
    constexpr int padding = 8;
    const int height = guiFontLineHeight() + padding;
    const int labelWidth = MeasureDc().GetTextExtent(button->GetLabelText()).x;
    // The button is at least square and grows with its label. At a height of 24, a label of 10
    // pixels gives a width of 24, and one of 40 gives 48.
    button->SetMinSize({std::max(height, labelWidth + padding), height});
    edit->SetMinSize({2 * height, height});
    auto* row = new wxBoxSizer(wxHORIZONTAL);
    row->Add(edit, 1, wxEXPAND);
    row->Add(button, 0, wxEXPAND);
    SetSizerAndFit(row);
}

quor::String ButtonEdit::text() const {
    return edit->text();
}

void ButtonEdit::setText(const quor::String& text) {
    edit->setText(text);
}

void ButtonEdit::setMultiple() {
    edit->setMultiple();
}

void ButtonEdit::setHint(const quor::String& hint) {
    edit->SetHint(hint);
}

bool ButtonEdit::SetFont(const wxFont& font) {
    // If the panel doesn't take the font, its children keep theirs too.
    if (!Panel::SetFont(font)) return false;
    edit->SetFont(font);
    button->SetFont(font);
    return true;
}

void ButtonEdit::DoSetToolTip(wxToolTip* tip) {
    Panel::DoSetToolTip(tip);
    shareToolTip(tip, {edit});
}

} // namespace qwx
