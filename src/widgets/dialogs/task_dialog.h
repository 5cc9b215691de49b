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
        StaysOpen = 2 ///< doesn't end the dialog: its creator has to handle `wxEVT_BUTTON`
    };

    int id = wxID_ANY;       ///< the dialog's result
    quor::String label = {}; ///< if empty, the label of the stock id is used
    Flags flags = Plain;
    int alignment = wxALIGN_LEFT; ///< in a custom dialog: left, `wxALIGN_CENTER` or `wxALIGN_RIGHT`
    Icon icon = {};
    quor::String note = {}; ///< in a command link: explains the choice below the label
};

/// Makes a click on the button end the dialog with the button's id, unless the description has `StaysOpen`.
void bindDialogButton(Dialog& dialog, ButtonBase& button, const DialogButton& description);

struct TaskDialogDescription {
    quor::String title = {};
    Icon icon = {};
    quor::String mainInstruction = {};
    quor::String content = {};
    int contentWrapWidth = -1;    ///< the width at which lines are wrapped; negative for no wrapping
    bool contentRelayout = false; ///< true if the dialog adapts its layout when the content changes its size
    std::vector<DialogButton> commandLinks = {};
    std::vector<DialogButton> buttons = {};
    quor::String checkBoxLabel = {}; ///< if empty, the dialog has no check boxes
    bool checkBoxValue = false;
    quor::String checkBoxToolTip = {};
    quor::String secondCheckBoxLabel = {};
    bool secondCheckBoxValue = false;
    quor::String secondCheckBoxToolTip = {};
    bool showSeparator = true;
    bool showFooter = true;
    bool layoutNow = true; ///< false if the creator of the dialog arranges its areas
};

/// Asks for a decision that needs more than "Yes" and "No". Each choice is a large button that explains it.
/// `ShowModal` returns the id of the pressed button. Escape and closing give `wxID_CANCEL`.
class TaskDialog : public Dialog {
  public:
    TaskDialog(wxWindow* parent, const TaskDialogDescription& description);

    int ShowModal() override;

    /// Return false if there is no such check box.
    bool isChecked() const;
    bool isSecondChecked() const;

    // The dialog's areas from top to bottom. The last two may be null.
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
