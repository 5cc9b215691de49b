#pragma once

#include <stdexcept>
#include <string>

namespace quor {

/// Where a character of a JSON text stands.
struct JsonPosition {
    int line = 1;   ///< the first is 1
    int column = 0; ///< in bytes; the first is 0
};

/// A text is no JSON, or holds something else than its reader expects.
class JsonParserException : public std::runtime_error {
  public:
    JsonParserException(const std::string& message, JsonPosition position)
        : std::runtime_error(message), position(position) {}

    const JsonPosition position;
};

} // namespace quor
