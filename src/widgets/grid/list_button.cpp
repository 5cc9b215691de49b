#include "widgets/grid/list_button.h"

#include <memory>

#include "widgets/buttons/button.h"
#include "widgets/grid/abstract_grid.h"

namespace qwx {

void keepKeyboardInList(ButtonBase& button, AbstractGrid& list) {
    button.Bind(wxEVT_LEFT_UP, [&button, &list](wxMouseEvent& event) {
        event.Skip();
        if (button.HasFocus()) list.SetFocus();
    });
}

void ignoreTextAfterClick(ButtonBase& button) {
    const auto isClicked = std::make_shared<bool>(false);
    button.Bind(wxEVT_LEFT_UP, [isClicked](wxMouseEvent& event) {
        event.Skip();
        *isClicked = true;
    });
    button.Bind(wxEVT_KILL_FOCUS, [isClicked](wxFocusEvent& event) {
        event.Skip();
        *isClicked = false;
    });
    button.Bind(wxEVT_CHAR_HOOK, [isClicked](wxKeyEvent& event) {
        const int key = event.GetKeyCode();
        const bool isText = (key >= WXK_SPACE && key < WXK_DELETE) || key == WXK_RETURN ||
                            key == WXK_NUMPAD_ENTER || event.GetUnicodeKey() > WXK_DELETE;
        event.Skip(!*isClicked || !isText || (event.GetModifiers() & ~wxMOD_SHIFT));
    });
}

} // namespace qwx
