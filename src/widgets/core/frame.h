#pragma once

#include <wx/frame.h>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"
#include "widgets/core/themed_colour.h"

namespace qwx {

/// A window of its own whose colours follow the theme.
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

  private:
    ThemedColour background;
    ThemedColour foreground;
};

} // namespace qwx
