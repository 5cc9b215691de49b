#pragma once

#include "widgets/frames/dialog.h"
#include "widgets/inputs/button_edit.h"

namespace qwx {

class RichTextEdit;

/// Shows a long text in a window of its own.
class LongTextEditDialog final : public Dialog {
  public:
    LongTextEditDialog(wxWindow* parent, const quor::String& title);

    quor::String text() const;
    void setText(const quor::String& text);
    void setReadOnly();

  private:
    RichTextEdit* const editor;
};

/// A text box for texts that may be long: its button opens a dialog with room for them. The text of either
/// follows the other once the user has finished there.
class LongTextEdit final : public ButtonEdit {
  public:
    explicit LongTextEdit(wxWindow* parent, long style = 0);
    ~LongTextEdit() override;

    /// Of the dialog; "Edit Text" when empty.
    quor::String title;

    void setText(const quor::String& text) override;

  private:
    void openDialog();
    void takeDialogText();
    void showInDialog();

    quor::GuardedPtr<LongTextEditDialog> dialog;
};

} // namespace qwx
