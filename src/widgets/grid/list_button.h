#pragma once

namespace qwx {

class AbstractGrid;
class ButtonBase;

/// For a button that changes a list: gives the focus to the list after a click with the mouse. Otherwise the
/// next key would press the button again. After a press by a key, the button keeps the focus.
void keepKeyboardInList(ButtonBase& button, AbstractGrid& list);

} // namespace qwx
