#pragma once

#include <wx/frame.h>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"
#include "widgets/windows/themed_colour.h"

namespace qwx {

/// A top window whose colours follow the theme. Alt with a letter presses the button with that mnemonic,
/// unless a menu or a shortcut uses the letter.
class Frame : public wxFrame, public quor::GuardedObject {
  public:
    /// The style of a window without border and task bar button that floats above its parent.
    static constexpr long popUpStyle =
        wxBORDER_NONE | wxFRAME_FLOAT_ON_PARENT | wxFRAME_TOOL_WINDOW | wxFRAME_NO_TASKBAR;

    Frame(wxWindow* parent, const quor::String& title, const wxSize& size = wxDefaultSize,
          long style = wxDEFAULT_FRAME_STYLE, const quor::String& name = "frame");
    /// Makes a frame with `popUpStyle`.
    explicit Frame(wxWindow* parent, const quor::String& name = "frame");

    void setBackgroundSmartColour(const SmartColour& colour) { background = colour; }

    /// Cancels the modal dialogs over the frame, and destroys the frame once their callers have returned.
    bool Destroy() override;

  private:
    void onCharHook(wxKeyEvent& event);
    bool isKeyOfMenus(const wxKeyEvent& key);

    ThemedColour background;
    ThemedColour foreground;
};

} // namespace qwx
