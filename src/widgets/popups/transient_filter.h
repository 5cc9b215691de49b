#pragma once

#include <functional>
#include <vector>

#include <wx/toplevel.h>
#include <wx/weakref.h>

#include "widgets/windows/app.h"

namespace qwx {

/// Closes a pop-up when the user clicks elsewhere, presses Escape, moves a window, or moves the focus away
/// from the pop-up and its parent.
///
/// Windows that the pop-up has opened count as parts of it.
class TransientFilter final : public quor::GuardedObject {
  public:
    /// `input` gets mouse and key events before their windows do. A pressed key comes as `wxEVT_CHAR_HOOK`.
    /// Escape closes the pop-up only if `input` skips it.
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
    std::vector<TopWindow> topWindows; // the windows that the user can move, with their places at the start
};

} // namespace qwx
