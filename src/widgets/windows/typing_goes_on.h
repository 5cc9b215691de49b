#pragma once

namespace qwx {

/// Whether `finishTyping` is committing what is being typed, for a command such as Save. The user hasn't
/// confirmed it, and may type on.
bool doesTypingGoOn();

} // namespace qwx
