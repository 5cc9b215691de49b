#pragma once

#include <stdexcept>
#include <string>

namespace quor {

/// The position of a character in a JSON text.
struct JsonPosition {
    int line = 1;   ///< the first is 1
    int column = 0; ///< in bytes; the first is 0
};

/// Thrown when a text is no JSON, or has another content than its reader expects.
class JsonParserException : public std::runtime_error {
  public:
    JsonParserException(const std::string& message, JsonPosition position)
        : std::runtime_error(message), position(position) {}

    const JsonPosition position;
};

} // namespace quor
