#pragma once

namespace qwx {

/// By how much the desktop enlarges all texts. Icons grow with them, in steps at which their lines stay
/// sharp. They never get smaller than they were drawn.
void setTextScale(int percent);

/// What becomes of a length that suits texts of usual size, such as 16 for the side of an icon.
int lengthForTexts(int usual);

} // namespace qwx
