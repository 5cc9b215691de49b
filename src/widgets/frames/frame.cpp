/*
 * Sorts out keys pressed with Alt and delays the window's destruction while modal dialogs are
 * open. Shortcuts and menus are asked first, and only a key that none of them uses may press a
 * button by its mnemonic.
 */
#include "widgets/frames/frame.h"

#include <wx/menu.h>

#include "widgets/actions/action_handler.h"
#include "widgets/buttons/button.h"
#include "widgets/windows/modal_dialogs.h"

namespace qwx {

Frame::Frame(wxWindow* parent, const quor::String& title, const wxSize& size, long style,
             const quor::String& name)
    : wxFrame(parent, wxID_ANY, title, wxDefaultPosition, size, style, name),
      background(SmartColour(wxSYS_COLOUR_BTNFACE),
                 [this](const wxColour& colour) {
                     SetBackgroundColour(colour);
                     Refresh();
                 }),
      foreground(SmartColour(wxSYS_COLOUR_BTNTEXT),
                 [this](const wxColour& colour) { SetForegroundColour(colour); }) {
    Bind(wxEVT_CHAR_HOOK, &Frame::onCharHook, this);
}

Frame::Frame(wxWindow* parent, const quor::String& name)
    : Frame(parent, {}, wxDefaultSize, popUpStyle, name) {}

bool Frame::Destroy() {
    // The window may still exist after the return, until the callers of its dialogs are done.
    endModalDialogs(*this, [this] { wxFrame::Destroy(); });
    return true;
}

void Frame::onCharHook(wxKeyEvent& event) {
    // `Skip(true)` passes the key on. The order matters: `pressMnemonic` acts, so it must come
    // last.
    event.Skip(!event.AltDown() || isKeyOfMenus(event) || !pressMnemonic(*this, event));
}

bool Frame::isKeyOfMenus(const wxKeyEvent& key) {
    if (ActionHandler::instance().refreshAndFindByKey(*this, key)) return true;
    const wxMenuBar* const menus = GetMenuBar();
    // Alt with f looks for "&F", which is in "&File" once both are upper case.
    const wxString marked = L"&" + wxString(key.GetUnicodeKey()).Upper();
    for (size_t menu = 0; menus && menu < menus->GetMenuCount(); ++menu) {
        if (menus->GetMenuLabel(menu).Upper().Contains(marked)) return true;
    }
    return false;
}

} // namespace qwx
