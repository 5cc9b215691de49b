#pragma once

#include <exception>
#include <functional>

#include "framework/base/exception.h"

namespace quor {

/// Thrown when a property refuses a value, or can't convert its own value to a text or a variant.
class PropertyError : public Exception {
    using Exception::Exception;
};

/// Tells the user that a value couldn't be written. Until the program sets a handler, errors are logged.
using PropertyErrorHandler = std::function<void(const std::exception& failure)>;
void setPropertyErrorHandler(PropertyErrorHandler handler);

/// Passes an error to the handler, which may open a message box. Update the property's editors first.
void handlePropertyError(const std::exception& failure);

} // namespace quor
