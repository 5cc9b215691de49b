/*
 * Builds top-level windows that pair each of two theme colours with a callback applying it.
 */
#include "widgets/core/frame.h"

#include "widgets/core/action_handler.h"

namespace qwx {

Frame::Frame(wxWindow* parent, const quor::String& title, const wxSize& size, long style,
             const quor::String& name)
    : wxFrame(parent, wxID_ANY, title, wxDefaultPosition, size, style, name),
      background(SmartColour(wxSYS_COLOUR_BTNFACE),
                 [this](const wxColour& colour) {
                     // Setting the colour alone needn't repaint what is already on the screen,
                     // hence the refresh.
                     SetBackgroundColour(colour);
                     Refresh();
                 }),
      foreground(SmartColour(wxSYS_COLOUR_BTNTEXT),
                 [this](const wxColour& colour) { SetForegroundColour(colour); }) {
    if (parent) ActionHandler::instance().shortcutsChanged(); // those of the parent work here too
}

// Delegates, so that a pop-up gets the same colours and the same notice to the shortcuts.
Frame::Frame(wxWindow* parent, const quor::String& name)
    : Frame(parent, {}, wxDefaultSize, popUpStyle, name) {}

} // namespace qwx
