#pragma once

#include <exception>
#include <functional>

#include "framework/base/exception.h"

namespace quor {

/// A property refuses a value, or has no text or variant for its own.
class PropertyError : public Exception {
    using Exception::Exception;
};

/// Tells the user that a value couldn't be written. Until the program installs it, failures go to the log.
using PropertyErrorHandler = std::function<void(const std::exception& failure)>;
void setPropertyErrorHandler(PropertyErrorHandler handler);

/// The property has kept or taken what it could by then, and its editors show that.
void handlePropertyError(const std::exception& failure);

} // namespace quor
