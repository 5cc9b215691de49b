/*
 * Tells the user's typing from the program's changes. `onText` marks the text as modified unless
 * `settingText` is on, and `commit` emits it once and keeps it as `committedText`, to which
 * `takeBack` returns. Since handlers may destroy the control, guards are checked before members
 * are used again.
 */
#include "widgets/inputs/rich_text_edit.h"

#include <utility>

#include "framework/base/translate.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/theme.h"

namespace qwx {

RichTextEdit::RichTextEdit(wxWindow* parent, const quor::String& text, long style)
    : CommittingEdit(parent, wxID_ANY, text, wxDefaultPosition, wxDefaultSize,
                     (style & ~wxBORDER_MASK) | wxBORDER_NONE, wxDefaultValidator, L"text"),
      committedText(text) {
    constexpr int visibleLines = 6;
    SetMinSize({wxDefaultCoord, visibleLines * GetCharHeight()});
    // The toolkit's own border is always removed above; this one replaces it unless the caller
    // wanted none.
    if (!(style & wxBORDER_NONE)) gtk::setStyleSheet(*this, "* { border: 1px solid @borders; }");
    takeColours();
    systemColoursChanged().connect(this, &RichTextEdit::takeColours);
    Bind(wxEVT_TEXT, &RichTextEdit::onText, this);
    // Keeps Enter from also pressing the dialog's default button.
    Bind(wxEVT_RICHTEXT_RETURN, [](wxRichTextEvent&) {});
    // Undoes the typing step by step. After the last step, the program's Undo command gets the event.
    Bind(
        wxEVT_MENU,
        [this](wxCommandEvent& event) {
            if (isUnfinished())
                Undo();
            else
                event.Skip();
        },
        wxID_UNDO);
}

void RichTextEdit::takeColours() {
    const wxColour textColour = systemColour(wxSYS_COLOUR_WINDOWTEXT);
    SetBackgroundColour(systemColour(wxSYS_COLOUR_WINDOW));
    SetForegroundColour(textColour);
    // Text without a colour of its own takes that of the basic style, which must follow the theme
    // too.
    auto style = GetBasicStyle();
    style.SetTextColour(textColour);
    SetBasicStyle(style);
    Refresh();
}

void RichTextEdit::setText(const quor::String& text) {
    const quor::Guard self(this);
    // The former flag is restored later instead of false, so a nested call doesn't end the outer
    // one's protection.
    const bool wasSetting = std::exchange(settingText, true);
    multiple = false;
    wxRichTextCtrl::SetValue(text);
    if (!self.isAlive()) return;
    settingText = wasSetting;
    // Reads the text back from the control, as `isUnfinished` compares with that. During
    // unfinished typing the old text stays, so `takeBack` can still return to it.
    if (!modified) committedText = this->text();
}

void RichTextEdit::takeBack() {
    const quor::Guard self(this);
    // Passes a copy, as `setText` may assign `committedText` while it still holds the argument.
    setText(quor::String(committedText));
    if (self.isAlive()) modified = false;
}

void RichTextEdit::setMultiple() {
    const quor::Guard self(this);
    setText({});
    if (!self.isAlive()) return;
    modified = false;
    // Must follow `setText`, which clears the flag.
    multiple = true;
    Refresh();
}

// Paints "{Multiple}" itself, as the toolkit's own hint would become part of the text.
void RichTextEdit::PaintAboveContent(wxDC& dc) {
    if (!showsMultiple()) return;
    dc.SetFont(GetFont());
    dc.SetTextForeground(systemColour(wxSYS_COLOUR_GRAYTEXT));
    dc.DrawText(quor::translate("{Multiple}"), GetBuffer().GetLeftMargin(), GetBuffer().GetTopMargin());
}

void RichTextEdit::Clear() {
    const quor::Guard self(this);
    wxRichTextCtrl::Clear();
    if (self.isAlive()) takeColours();
}

void RichTextEdit::scrollToEnd() {
    ShowPosition(GetLastPosition());
}

bool RichTextEdit::isEndVisible() const {
    return IsPositionVisible(GetLastPosition());
}

void RichTextEdit::onText(wxCommandEvent&) {
    if (settingText) return;
    modified = true;
    edited.emit(text());
}

void RichTextEdit::commit() {
    // If the user types over "{Multiple}" and deletes it all again, nothing is emitted, and the
    // objects keep their different texts.
    if (!std::exchange(modified, false) || showsMultiple()) return;
    multiple = false;
    committedText = text();
    committed.emit(committedText);
}

} // namespace qwx
