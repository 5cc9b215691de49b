#pragma once

#include <functional>

namespace qwx {

class AbstractGrid;
class AbstractModelGrid;
class ButtonBase;

/// For a button that changes a list: once the mouse lets it go, the list has the keyboard, or else what is
/// typed next would press the button again. Whoever presses it by a key stays on it.
void keepKeyboardInList(ButtonBase& button, AbstractGrid& list);

/// Runs what adds a row, and opens the first of its cells that takes a text: that is what the user types
/// next. Who has chosen the row in a dialog has told enough.
void addAndEdit(AbstractModelGrid& list, const std::function<void()>& add);

/// For a button that adds a row. After a click, texts typed at once press nothing, nor do they look for
/// another row of the list, in which Enter would then change something. Arrows are meant for the list, and
/// would otherwise lead to what stands beside the button.
void ignoreTextAfterClick(ButtonBase& button, AbstractGrid& list);

} // namespace qwx
