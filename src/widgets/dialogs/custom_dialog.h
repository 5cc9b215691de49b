#pragma once

#include <optional>

#include "widgets/dialogs/task_dialog.h"

class wxBoxSizer;

namespace qwx {

class Button;

/// A dialog that is put together from a message, an icon, windows in rows, and buttons. It is shown by
/// `ShowModal`, which answers with the id of the button; Escape and closing are `wxID_CANCEL`.
class CustomDialog : public Dialog {
  public:
    /// A first line that a blank one follows becomes the message's heading.
    CustomDialog(wxWindow* parent, const quor::String& caption, const quor::String& message = {});

    /// What is added goes into the last row. All windows are children of the dialog.
    wxBoxSizer* addRow(int proportion = 0, int flags = wxEXPAND | wxALL);
    wxBoxSizer* currentRow();
    void addWindow(wxWindow* window, int proportion = 0, int flags = 0, int border = 0);
    void addStretch();
    /// Puts the icon in front of the last row.
    void setIcon(const Icon& icon);

    /// Below the rows, on the side that the button's alignment tells.
    Button* addButton(const DialogButton& description);
    void addButtons(const std::vector<DialogButton>& descriptions);

    /// The look of message boxes: wide buttons at the right side, and more room around the message. Comes
    /// before the buttons.
    void setMessageBoxStyle();
    /// Otherwise the dialog opens in the size that it was given.
    void setFitOnShow(bool fits) { fitOnShow = fits; }

    /// Whether it needs a box that scrolls: a label would leave the buttons no room on the screen.
    static bool isLongMessage(const quor::String& message);
    int ShowModal() override;
    void accept() override;
    void cancel() override;

    /// The picture that the desktop gives to messages of a kind, such as `wxICON_ERROR`.
    static Icon artIcon(int kind);

    /// Lets the user change a text. Nothing unless the answer is `wxID_OK`; the text may be empty then.
    static std::optional<quor::String> editText(const quor::String& message, const quor::String& text,
                                                const Icon& icon, const std::vector<DialogButton>& buttons);

  private:
    void addMessage(const quor::String& message);
    wxBoxSizer* groupFor(int alignment) const;

    wxBoxSizer* const contentSizer;
    Panel* const bottomPanel;
    wxBoxSizer* const leftButtons;
    wxBoxSizer* const centreButtons;
    wxBoxSizer* const rightButtons;
    wxBoxSizer* activeRow = nullptr;
    bool messageBoxStyle = false;
    bool fitOnShow = true;
};

} // namespace qwx
