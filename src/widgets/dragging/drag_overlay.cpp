#include "widgets/dragging/drag_overlay.h"

#include "widgets/desktop/gtk_calls.h"

namespace qwx {

namespace {

wxWindow* innermostAt(wxWindow* window, const wxPoint& position) {
    if (!window->IsShown() || !window->GetScreenRect().Contains(position)) return nullptr;
    const auto& children = window->GetChildren();
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        if ((*child)->IsTopLevel()) continue;
        if (auto* found = innermostAt(*child, position)) return found;
    }
    return window;
}

} // namespace

DragOverlay::DragOverlay(wxWindow* parent, const quor::String& name, wxByte opacity)
    : Frame(parent, {}, wxDefaultSize, popUpStyle | wxFRAME_SHAPED, name) {
    gtk::bypassWindowManager(*this);
    Move(parent->GetScreenPosition());
    if (CanSetTransparent()) SetTransparent(opacity);
}

/// Raises the window without giving it the focus. The toolkit would do both.
void DragOverlay::Raise() {
    gtk::raise(*this);
}

wxWindow* findWindowBelowDrag(const wxPoint& position) {
    // Begins with the newest window, which is most likely on top.
    for (auto top = wxTopLevelWindows.rbegin(); top != wxTopLevelWindows.rend(); ++top) {
        if (dynamic_cast<const DragOverlay*>(*top)) continue;
        if (auto* found = innermostAt(*top, position)) return found;
    }
    return nullptr;
}

} // namespace qwx
