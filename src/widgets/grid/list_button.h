#pragma once

namespace qwx {

class AbstractGrid;
class ButtonBase;

/// Gives the focus to a list after each mouse click on a button that changes the list. Otherwise the next key
/// would press the button again.
void keepKeyboardInList(ButtonBase& button, AbstractGrid& list);

} // namespace qwx
