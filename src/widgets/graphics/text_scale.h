#pragma once

#include "framework/base/signal.h"

namespace qwx {

/// By how much the desktop enlarges all texts. Icons grow with them, in steps at which their lines stay
/// sharp. They never get smaller than they were drawn.
void setTextScale(int percent);

/// How large texts are now, beside what they were.
struct TextGrowth {
    double factor;
    int lineBefore, line; ///< the height of one

    /// What becomes of a length that leaves room for some text. What is shorter than a line is high holds
    /// none.
    int width(int before) const;
    /// What holds one line keeps the margins around it.
    int height(int before) const;
};

/// Windows forget now what they have measured. Their least sizes have grown already.
const quor::Signal<const TextGrowth&>& textsResized();

/// What becomes of a length that suits texts of usual size, such as 16 for the side of an icon.
int lengthForTexts(int usual);

} // namespace qwx
