#include "widgets/popups/transient_frame.h"

namespace qwx {

int TransientFrame::filterInput(wxEvent& event) {
    if (auto* mouse = dynamic_cast<wxMouseEvent*>(&event)) return onMouseEvent(*mouse);
    auto& key = static_cast<wxKeyEvent&>(event);
    if (TransientFilter::isCancelKey(key)) return App::Event_Skip;
    return key.GetEventType() == wxEVT_KEY_UP ? onKeyUp(key) : onKeyDown(key);
}

} // namespace qwx
