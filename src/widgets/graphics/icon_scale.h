#pragma once

namespace qwx {

/// Icons grow with the desktop's texts, in steps at which their lines stay sharp. They never get smaller than
/// they were drawn.
void fitIconsToTexts(int textPercent);
/// A length that an icon needs, such as its side, which is 16 for texts of usual size.
int iconLength(int usual);

} // namespace qwx
