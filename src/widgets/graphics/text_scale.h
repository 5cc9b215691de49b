#pragma once

namespace qwx {

/// Sets by how much the desktop enlarges all texts. Icons grow with them, in steps at which their lines stay
/// sharp. They never get smaller than their usual size.
void setTextScale(int percent);

/// Returns a length that is enlarged like texts, such as 16 for the side of an icon.
int lengthForTexts(int usual);

} // namespace qwx
