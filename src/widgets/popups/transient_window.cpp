#include "widgets/popups/transient_window.h"

#include "widgets/desktop/gtk_calls.h"
#include "widgets/windows/destroy_later.h"

namespace qwx {

TransientWindow::TransientWindow(wxWindow* parent, long style)
    : wxPopupWindow(parent, static_cast<int>(style)),
      filter(*this, [this] { dismiss(); }, [this](wxEvent& event) { return filterInput(event); }) {
    gtk::ignoreModalDialogs(*this); // needed if the parent is in a modal dialog
}

bool TransientWindow::Show(bool show) {
    if (!show && HasCapture()) ReleaseMouse();
    if (!wxPopupWindow::Show(show)) return false;
    if (show) {
        filter.start();
        return true;
    }
    filter.stop();
    if (destroysOnClose) destroyLater(this);
    dismissed.emit();
    return true;
}

bool TransientWindow::Destroy() {
    const quor::Guard self(this);
    dismiss();
    return !self.isAlive() || wxPopupWindow::Destroy();
}

int TransientWindow::filterInput(wxEvent& event) {
    if (event.GetEventType() != wxEVT_CHAR_HOOK) return App::Event_Skip;
    const auto& key = static_cast<const wxKeyEvent&>(event);
    if (!TransientFilter::isCancelKey(key)) return App::Event_Skip;
    wxKeyEvent down(wxEVT_KEY_DOWN, key);
    down.StopPropagation(); // otherwise the key would also close windows around the parent
    return GetParent()->ProcessWindowEvent(down) ? App::Event_Processed : App::Event_Skip;
}

} // namespace qwx
