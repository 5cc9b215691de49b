/*
 * Keeps one handler in a variable that the setter and the scopes share. A scope swaps its handler
 * in and puts the former one back, so nested scopes must end in reverse order.
 */
#include "widgets/properties/property_errors.h"

#include <utility>

#include "framework/base/log.h"
#include "widgets/properties/property_error_scope.h"

namespace quor {

namespace {

PropertyErrorHandler installedHandler;

} // namespace

void setPropertyErrorHandler(PropertyErrorHandler handler) {
    installedHandler = std::move(handler);
}

PropertyErrorScope::PropertyErrorScope(PropertyErrorHandler handler)
    : former(std::exchange(installedHandler, std::move(handler))) {}

PropertyErrorScope::~PropertyErrorScope() {
    // A handler that was set during the scope is dropped here, too.
    installedHandler = std::move(former);
}

void handlePropertyError(const std::exception& failure) {
    if (installedHandler) return installedHandler(failure);
    logging::Log::writeError("HandlePropertyException:", failure.what());
}

} // namespace quor
