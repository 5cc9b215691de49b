#pragma once

#include <stdexcept>

#include "framework/base/string.h"

namespace quor {

/// The base of nearly every failure of the program. Making one writes its message to the log; copying
/// doesn't.
class Exception : public std::runtime_error {
  public:
    explicit Exception(const String& message);
    Exception(const Exception&) = default;

    const String& message() const { return text; }

  private:
    String text;
};

} // namespace quor
