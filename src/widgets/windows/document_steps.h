#pragma once

#include <functional>

namespace quor {
class UndoHandler;
}

namespace qwx {

/// Answers the steps in which the open document was edited, or null. The program sets it, for Escape: a text
/// that it takes back may have changed more than its own value.
inline std::function<quor::UndoHandler*()> documentSteps;

} // namespace qwx
