#pragma once

#include <wx/frame.h>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"
#include "widgets/windows/themed_colour.h"

namespace qwx {

/// A window of its own whose colours follow the theme. Alt with a letter presses its buttons, unless a menu
/// or a shortcut has that letter.
class Frame : public wxFrame, public quor::GuardedObject {
  public:
    /// Without border and task bar button, floating above its parent.
    static constexpr long popUpStyle =
        wxBORDER_NONE | wxFRAME_FLOAT_ON_PARENT | wxFRAME_TOOL_WINDOW | wxFRAME_NO_TASKBAR;

    Frame(wxWindow* parent, const quor::String& title, const wxSize& size = wxDefaultSize,
          long style = wxDEFAULT_FRAME_STYLE, const quor::String& name = "frame");
    /// A pop-up.
    explicit Frame(wxWindow* parent, const quor::String& name = "frame");

    void setBackgroundSmartColour(const SmartColour& colour) { background = colour; }

    /// Modal dialogs over it are cancelled first, and it stays until their callers have returned.
    bool Destroy() override;

  private:
    void onCharHook(wxKeyEvent& event);
    bool isKeyOfMenus(const wxKeyEvent& key);

    ThemedColour background;
    ThemedColour foreground;
};

} // namespace qwx
