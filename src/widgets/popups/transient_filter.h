#pragma once

#include <functional>
#include <vector>

#include <wx/toplevel.h>
#include <wx/weakref.h>

#include "widgets/windows/app.h"

namespace qwx {

/// The rule by which pop-ups close. While it watches, it asks its pop-up to close when the user clicks
/// elsewhere, presses Escape, brings the keyboard to another part of the program or to another program, or
/// moves or resizes a window. Escape does nothing else then.
///
/// What the pop-up opens itself belongs to it. The keyboard stays in the window that opened it.
class TransientFilter final : public quor::GuardedObject {
  public:
    /// `input` sees all mouse and key events but clicks elsewhere, before their windows do. A key that goes
    /// down comes as `wxEVT_CHAR_HOOK`; Escape closes the pop-up only when `input` skips it.
    TransientFilter(wxWindow& popup, std::function<void()> close, App::EventFilter input = {});

    void start();
    void stop();

    static bool isCancelKey(const wxKeyEvent& event);

  private:
    struct TopWindow {
        wxWeakRef<wxTopLevelWindow> window;
        wxRect place;
    };

    int filterEvent(wxEvent& event);
    int onMouse(wxMouseEvent& event);
    int onKey(wxKeyEvent& event);
    int offer(wxEvent& event) const { return input ? input(event) : App::Event_Skip; }
    void onFocusChanged(wxWindow* last, wxWindow* focused);
    bool belongsToPopup(const wxWindow* window) const;
    bool hasMoved(const wxObject* window) const;

    wxWindow& popup;
    const std::function<void()> close;
    const App::EventFilter input;
    std::vector<TopWindow> topWindows; // those that the user can move
};

} // namespace qwx
