#pragma once

#include "widgets/grid/auto_complete_handler.h"
#include "widgets/inputs/colour_model.h"
#include "widgets/windows/panel.h"

namespace qwx {

class Button;
class TextEdit;

/// Edits a colour. Shows a swatch beside the colour's name, which is completed while the user types. Codes
/// such as "#FF8000" are also accepted. The button opens a dialog with all colours, and so do F2, F4, and Alt
/// with an arrow key.
class ColourPicker : public Panel {
  public:
    /// `style` is that of the text box.
    explicit ColourPicker(wxWindow* parent, long style = 0);

    /// Emitted when the colour has changed, by the user or the program.
    const quor::Signal<const SmartColour&> colourChanged;
    /// Emitted when the user has unset the colour in the dialog. Typing a text that is no colour also gives
    /// an unset colour, but doesn't emit this signal.
    const quor::Signal<> unsetChosen;

    const SmartColour& colour() const { return current; }
    /// Sets the colour. A fixed colour that has a name is replaced by the named one.
    void setColour(const SmartColour& colour);
    /// Sets the colour together with its default, to which the user can return. Call it when an editor opens.
    void setColourAndDefault(const SmartColour& colour);
    /// Shows "{Multiple}" in grey until the user chooses a colour. Call it if the selected objects have
    /// different ones.
    void setMultiple();
    /// Always shows the colour's code, and not its name.
    void showColourCodes();

    /// The dialog's title; if empty, it is "Pick Colour".
    quor::String dialogTitle;

  protected:
    void DoSetToolTip(wxToolTip* tip) override;

  private:
    void show();
    void openDialog();
    void onKeyDown(wxKeyEvent& event);

    Panel* const swatch;
    TextEdit* const edit;
    Button* const button;
    GroupColourModel known; // the named colours, which are suggested
    AutoCompleteHandler suggestions;
    SmartColour current;
    bool showsCodes = false;
    bool multiple = false;
};

} // namespace qwx
