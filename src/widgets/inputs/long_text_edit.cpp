/*
 * Keeps a text box and its dialog in step. The button opens the dialog with the box's text, texts
 * set or committed in the box go to the dialog while it is shown, and an accepted text comes back
 * as a commit.
 */
#include "widgets/inputs/long_text_edit.h"

#include "framework/base/translate.h"
#include "widgets/buttons/button.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"

namespace qwx {

LongTextEditDialog::LongTextEditDialog(wxWindow* parent, const quor::String& title)
    : Dialog(parent, title, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER), editor(new RichTextEdit(this)) {
    setDestroyWhenEnded(true);
    auto buttons = SizerChain::horizontal();
    // The stretching spacer pushes the buttons to the right edge.
    buttons.addSpacer(0, 1).add(createOkButton(this)).add(createCancelButton(this));
    setContent(SizerChain::vertical().add(editor, 1, wxEXPAND).add(buttons, 0, wxEXPAND), {500, 400},
               "LongTextEditDialog/geometry");
}

quor::String LongTextEditDialog::text() const {
    return editor->text();
}

void LongTextEditDialog::setText(const quor::String& text) {
    editor->setText(text);
}

void LongTextEditDialog::setReadOnly() {
    editor->SetEditable(false);
}

LongTextEdit::LongTextEdit(wxWindow* parent, long style) : ButtonEdit(parent, {}, L"\u2026", style) {
    button->clicked.connect(this, &LongTextEdit::openDialog);
    edit->committed.connect(this, &LongTextEdit::showInDialog);
}

LongTextEdit::~LongTextEdit() {
    if (dialog) dialog->Destroy();
}

void LongTextEdit::setText(const quor::String& text) {
    ButtonEdit::setText(text);
    showInDialog();
}

void LongTextEdit::openDialog() {
    // Must be read before the dialog is created. A second click reuses the open dialog and draws
    // attention to it.
    const bool wasOpen = bool(dialog);
    if (!wasOpen) {
        dialog = new LongTextEditDialog(this, title.empty() ? quor::translate("Edit Text") : title);
        dialog->accepted.connect(this, &LongTextEdit::takeDialogText);
        if (!edit->IsEditable()) dialog->setReadOnly();
    }
    dialog->setText(edit->startingText());
    dialog->Show();
    dialog->Raise();
    if (wasOpen) dialog->RequestUserAttention();
}

/// Commits the dialog's text as if the user had typed it in the box.
void LongTextEdit::takeDialogText() {
    // A read-only box takes nothing back, even if the dialog is closed with OK.
    if (!dialog || !edit->IsEditable()) return;
    // A slot of any of these signals may destroy the box, so its life is checked before each
    // further step.
    const quor::Guard self(this);
    edit->setText(dialog->text());
    if (self.isAlive()) edit->committed.emit(text());
    if (self.isAlive()) edit->valueChanged.emit(text());
}

void LongTextEdit::showInDialog() {
    // A hidden dialog can be left alone, as `openDialog` fills it before showing it.
    if (dialog && dialog->IsShown()) dialog->setText(text());
}

} // namespace qwx
