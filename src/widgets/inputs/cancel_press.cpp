/*
 * Ends a press of the left mouse button over the form by disabling and enabling its direct child
 * check boxes, except those that are disabled anyway.
 */
#include "widgets/inputs/cancel_press.h"

#include <wx/utils.h>

#include "widgets/inputs/check_box.h"

namespace qwx {

void cancelPress(const wxWindow& form) {
    const wxMouseState mouse = wxGetMouseState();
    if (!mouse.LeftIsDown() || !form.GetScreenRect().Contains(mouse.GetPosition())) return;
    for (wxWindow* const child : form.GetChildren()) {
        auto* const box = dynamic_cast<CheckBox*>(child);
        if (!box || !box->IsThisEnabled()) continue;
        // Disabling a box may take the focus from it, so it is noted before.
        const bool hadFocus = box->HasFocus();
        box->Disable(); // makes the toolkit end the press
        box->Enable();
        if (hadFocus) box->SetFocus();
    }
}

} // namespace qwx
