#pragma once

namespace qwx {

class AbstractGrid;
class ButtonBase;

/// For a button that changes a list: once the mouse lets it go, the list has the keyboard, or else what is
/// typed next would press the button again. Whoever presses it by a key stays on it.
void keepKeyboardInList(ButtonBase& button, AbstractGrid& list);

} // namespace qwx
