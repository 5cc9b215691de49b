#pragma once

#include <optional>

#include "widgets/dialogs/task_dialog.h"

class wxBoxSizer;

namespace qwx {

class Button;

/// A dialog that is composed of a message, an icon, rows of windows, and buttons. `ShowModal` shows it and
/// returns the id of the pressed button. Escape and closing give `wxID_CANCEL`.
class CustomDialog : public Dialog {
  public:
    /// If the message has a blank line after its first line, the first line becomes a heading.
    CustomDialog(wxWindow* parent, const quor::String& caption, const quor::String& message = {});

    /// Adds a row. Windows and icons go into the last row. The windows must be children of the dialog.
    wxBoxSizer* addRow(int proportion = 0, int flags = wxEXPAND | wxALL);
    wxBoxSizer* currentRow();
    void addWindow(wxWindow* window, int proportion = 0, int flags = 0, int border = 0);
    void addStretch();
    /// Adds an icon at the start of the last row.
    void setIcon(const Icon& icon);

    /// Adds a button below the rows. Its alignment decides on which side it is.
    Button* addButton(const DialogButton& description);
    void addButtons(const std::vector<DialogButton>& descriptions);

    /// Gives the dialog the look of message boxes: wide buttons on the right, and more room around the
    /// message. Call it before adding buttons.
    void setMessageBoxStyle();
    /// Decides whether the dialog takes the size of its content when it opens.
    void setFitOnShow(bool fits) { fitOnShow = fits; }

    /// True if a message is so long that it needs a scroll bar.
    static bool isLongMessage(const quor::String& message);
    int ShowModal() override;
    void accept() override;
    void cancel() override;

    /// Returns the desktop's icon for a kind of message, such as `wxICON_ERROR`.
    static Icon artIcon(int kind);

    /// Lets the user change a text. Returns nothing unless the dialog ends with `wxID_OK`.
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
