/*
 * Each pause restores the value that it found, so nested pauses must end in reverse order, as
 * local objects do.
 */
#include "widgets/windows/typing_pause.h"

#include <utility>

#include "widgets/windows/typed_text.h"

namespace qwx {

static bool isGoingOn = false;

TypingPause::TypingPause(bool goesOn) : before(std::exchange(isGoingOn, goesOn)) {}

TypingPause::~TypingPause() {
    isGoingOn = before;
}

bool doesTypingGoOn() {
    return isGoingOn;
}

} // namespace qwx
