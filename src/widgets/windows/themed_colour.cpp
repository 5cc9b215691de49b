/*
 * Observes its own copy of a colour, and hands the present value to a function at the start and
 * after each change.
 */
#include "widgets/windows/themed_colour.h"

namespace qwx {

ThemedColour::ThemedColour(const SmartColour& colour, Apply apply)
    : followed(colour), apply(std::move(apply)) {
    followed.addObserver(this);
    // The parameter hides the member and has been moved from.
    this->apply(followed.toWx());
}

ThemedColour::~ThemedColour() {
    followed.removeObserver(this);
}

ThemedColour& ThemedColour::operator=(const SmartColour& other) {
    followed.removeObserver(this); // otherwise a new colour would be applied twice
    followed.assign(other);
    followed.addObserver(this);
    apply(followed.toWx());
    return *this;
}

} // namespace qwx
