#pragma once

#include "widgets/grid/auto_complete_handler.h"
#include "widgets/inputs/colour_model.h"
#include "widgets/windows/panel.h"

namespace qwx {

class Button;
class TextEdit;

/// Edits a colour by its name, or by a code such as "#FF8000". A button opens a dialog with all colours.
class ColourPicker : public Panel {
  public:
    /// `style` is that of the text box.
    explicit ColourPicker(wxWindow* parent, long style = 0);

    /// Emitted when the colour has changed, by the user or the program.
    const quor::Signal<const SmartColour&> colourChanged;
    /// Emitted when the user has unset the colour in the dialog. Not emitted for an invalid text.
    const quor::Signal<> unsetChosen;

    const SmartColour& colour() const { return current; }
    void setColour(const SmartColour& colour);
    /// Sets the colour together with its default, to which the user can return. Call it when an editor opens.
    void setColourAndDefault(const SmartColour& colour);
    /// Shows "{Multiple}" in grey until the user chooses a colour. Call it if the selected objects have
    /// different values.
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
