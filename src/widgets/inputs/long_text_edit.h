#pragma once

#include "widgets/frames/dialog.h"
#include "widgets/inputs/button_edit.h"

namespace qwx {

class RichTextEdit;

/// A dialog for reading or editing a long text.
class LongTextEditDialog final : public Dialog {
  public:
    LongTextEditDialog(wxWindow* parent, const quor::String& title);

    quor::String text() const;
    void setText(const quor::String& text);
    void setReadOnly();

  private:
    RichTextEdit* const editor;
};

/// A text box with a button that opens a dialog for long texts.
class LongTextEdit final : public ButtonEdit {
  public:
    explicit LongTextEdit(wxWindow* parent, long style = 0);
    ~LongTextEdit() override;

    /// The dialog's title; if empty, it is "Edit Text".
    quor::String title;

    void setText(const quor::String& text) override;

  private:
    void openDialog();
    void takeDialogText();
    void showInDialog();

    quor::GuardedPtr<LongTextEditDialog> dialog;
};

} // namespace qwx
