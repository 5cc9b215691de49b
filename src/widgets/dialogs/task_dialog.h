#pragma once

#include <vector>

#include "widgets/frames/dialog.h"
#include "widgets/graphics/icon.h"

namespace qwx {

class ButtonBase;
class CheckBox;
class Panel;

/// A button of a task dialog, a custom dialog or a message box.
struct DialogButton {
    enum Flags {
        Plain = 0,
        Default = 1,  ///< has the focus, and is pressed by Enter
        StaysOpen = 2 ///< doesn't end the dialog: whoever made the dialog handles its `wxEVT_BUTTON`
    };

    int id = wxID_ANY;       ///< what the dialog answers
    quor::String label = {}; ///< when empty, that of the stock id
    Flags flags = Plain;
    int alignment = wxALIGN_LEFT; ///< the place in a custom dialog: left, `wxALIGN_CENTER` or `wxALIGN_RIGHT`
    Icon icon = {};
    quor::String note = {}; ///< what the choice means, below a command link
};

/// Makes a button of a dialog do what its description says.
void bindDialogButton(Dialog& dialog, ButtonBase& button, const DialogButton& description);

struct TaskDialogDescription {
    quor::String title = {};
    Icon icon = {};
    quor::String mainInstruction = {};
    quor::String content = {};
    int contentWrapWidth = -1;    ///< negative leaves the lines as they are
    bool contentRelayout = false; ///< the dialog lays itself out again whenever the content changes its size
    std::vector<DialogButton> commandLinks = {};
    std::vector<DialogButton> buttons = {};
    quor::String checkBoxLabel = {}; ///< empty for a dialog without check boxes
    bool checkBoxValue = false;
    quor::String checkBoxToolTip = {};
    quor::String secondCheckBoxLabel = {};
    bool secondCheckBoxValue = false;
    quor::String secondCheckBoxToolTip = {};
    bool showSeparator = true;
    bool showFooter = true;
    bool layoutNow = true; ///< or else whoever makes the dialog arranges its areas
};

/// Asks for a decision that needs more than "Yes" and "No": each choice is a large button that says what it
/// means. `ShowModal` answers with the id of the button; Escape and closing are `wxID_CANCEL`.
class TaskDialog : public Dialog {
  public:
    TaskDialog(wxWindow* parent, const TaskDialogDescription& description);

    int ShowModal() override;

    /// False without such a check box.
    bool isChecked() const;
    bool isSecondChecked() const;

    // The dialog's areas from top to bottom; the last two may be null.
    Panel* const mainPanel;
    Panel* const separator;
    Panel* const footer;

  private:
    void fillMainPanel(const TaskDialogDescription& description);
    void fillFooter(const TaskDialogDescription& description);

    CheckBox* checkBox = nullptr;
    CheckBox* secondCheckBox = nullptr;
};

} // namespace qwx
