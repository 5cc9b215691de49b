/*
 * Binds a handler for mouse releases that passes the focus on only if the button has it.
 */
#include "widgets/grid/list_button.h"

#include "widgets/buttons/button.h"
#include "widgets/grid/abstract_grid.h"

namespace qwx {

void keepKeyboardInList(ButtonBase& button, AbstractGrid& list) {
    button.Bind(wxEVT_LEFT_UP, [&button, &list](wxMouseEvent& event) {
        event.Skip();
        if (button.HasFocus()) list.SetFocus();
    });
}

} // namespace qwx
