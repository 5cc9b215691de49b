#pragma once

namespace qwx {

/// Stores how much the desktop enlarges all texts. Icons grow with them, in steps at which their lines stay
/// sharp.
void setTextScale(int percent);

/// Returns a length that grows with texts: 20 for the usual 16 if texts are 25 percent larger.
int lengthForTexts(int usual);

} // namespace qwx
