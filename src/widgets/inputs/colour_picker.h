#pragma once

#include "widgets/grid/auto_complete_handler.h"
#include "widgets/inputs/colour_model.h"
#include "widgets/windows/panel.h"

namespace qwx {

class Button;
class TextEdit;

/// Edits a colour: shows it beside its name, which is completed while the user types. A code such as
/// "#FF8000" does as well. The button opens a dialog with all colours; so do F2, F4, and Alt with an arrow
/// key.
class ColourPicker : public Panel {
  public:
    /// The style is that of the text box.
    explicit ColourPicker(wxWindow* parent, long style = 0);

    /// The colour is another one, whoever has changed it.
    const quor::Signal<const SmartColour&> colourChanged;
    /// The user has chosen "Unset" in the dialog. What is typed and no colour gives an unset colour, too.
    const quor::Signal<> unsetChosen;

    const SmartColour& colour() const { return current; }
    /// A fixed colour that has a name follows that name from now on.
    void setColour(const SmartColour& colour);
    /// The same for an editor that begins with this colour, to whose default the user can return.
    void setColourAndDefault(const SmartColour& colour);
    /// For a selection of colours that differ: "{Multiple}" in grey until the user chooses one.
    void setMultiple();
    /// From now on the text is always the colour's code.
    void showColourCodes();

    /// Of the dialog; "Pick Colour" when empty.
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
    GroupColourModel known; // the colours that have a name
    AutoCompleteHandler suggestions;
    SmartColour current;
    bool showsCodes = false;
    bool multiple = false;
};

} // namespace qwx
