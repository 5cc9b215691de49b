/*
 * Decides when an open pop-up has to close. Starting records where the titled windows are, then
 * hooks into the program's events and focus changes. From then on, mouse, key and window events
 * take separate paths, and a reason to close leads to the `close` callback. Closing doesn't end
 * the watch here; that takes a call of stop.
 */
#include "widgets/popups/transient_filter.h"

#include <algorithm>

#include "widgets/windows/window_nesting.h"

namespace qwx {

TransientFilter::TransientFilter(wxWindow& popup, std::function<void()> close, App::EventFilter input)
    : popup(popup), close(std::move(close)), input(std::move(input)) {}

void TransientFilter::start() {
    topWindows.clear();
    for (auto* window : wxTopLevelWindows) {
        auto* top = dynamic_cast<wxTopLevelWindow*>(window);
        if (top && top->IsShown() && top->HasFlag(wxCAPTION)) topWindows.push_back({top, top->GetRect()});
    }
    App::addTransientWindow(this, [this](wxEvent& event) { return filterEvent(event); });
    // Disconnecting first keeps a second start without a stop from connecting twice.
    App::focusChanged().disconnect(this);
    App::focusChanged().connect(this, &TransientFilter::onFocusChanged);
}

void TransientFilter::stop() {
    App::removeTransientWindow(this);
    App::focusChanged().disconnect(this);
}

int TransientFilter::filterEvent(wxEvent& event) {
    const auto type = event.GetEventType();
    if (auto* mouse = dynamic_cast<wxMouseEvent*>(&event)) return onMouse(*mouse);
    if (type == wxEVT_CHAR_HOOK || type == wxEVT_KEY_UP) return onKey(static_cast<wxKeyEvent&>(event));
    const bool leavesProgram =
        type == wxEVT_ACTIVATE_APP && !static_cast<const wxActivateEvent&>(event).GetActive();
    // Size and move events can also come without a change, so the window's place is compared with
    // the recorded one.
    const bool movesWindow = (type == wxEVT_SIZE || type == wxEVT_MOVE) && hasMoved(event.GetEventObject());
    if (leavesProgram || movesWindow) close();
    return App::Event_Skip;
}

int TransientFilter::onMouse(wxMouseEvent& event) {
    const auto* window = wxDynamicCast(event.GetEventObject(), wxWindow);
    if (window && (event.ButtonDown() || event.ButtonDClick())) {
        const auto position = window->ClientToScreen(event.GetPosition());
        // A window that the pop-up has opened may lie outside its rectangle, so the position alone
        // isn't enough. A click that closes the pop-up isn't offered to `input` and goes on to its
        // window.
        if (!popup.GetScreenRect().Contains(position) && !belongsToPopup(window)) {
            close();
            return App::Event_Skip;
        }
    }
    return offer(event);
}

int TransientFilter::onKey(wxKeyEvent& event) {
    const int answer = offer(event);
    // Only the press of a cancel key can close the pop-up; for its release, the answer of `input`
    // stands.
    if (event.GetEventType() != wxEVT_CHAR_HOOK || !isCancelKey(event)) return answer;
    if (answer == App::Event_Skip) close();
    return App::Event_Processed; // otherwise the dialog below would close, too
}

bool TransientFilter::isCancelKey(const wxKeyEvent& event) {
    return event.GetKeyCode() == WXK_ESCAPE || event.GetKeyCode() == WXK_CANCEL;
}

void TransientFilter::onFocusChanged(wxWindow*, wxWindow* focused) {
    const auto* opener = popup.GetParent();
    // A change to no focused window closes nothing. IsDescendant also holds for the parent itself,
    // not just for the controls in it.
    if (focused && !belongsToPopup(focused) && !(opener && opener->IsDescendant(focused))) close();
}

bool TransientFilter::belongsToPopup(const wxWindow* window) const {
    return isInside(window, &popup);
}

bool TransientFilter::hasMoved(const wxObject* window) const {
    return std::ranges::any_of(topWindows, [&](const TopWindow& top) {
        return top.window && top.window == window && top.window->GetRect() != top.place;
    });
}

} // namespace qwx
