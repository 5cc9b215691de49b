#include "widgets/properties/property_errors.h"

#include "framework/base/log.h"

namespace quor {

namespace {

PropertyErrorHandler installedHandler;

} // namespace

void setPropertyErrorHandler(PropertyErrorHandler handler) {
    installedHandler = std::move(handler);
}

void handlePropertyError(const std::exception_ptr& failure) {
    try {
        std::rethrow_exception(failure);
    } catch (const std::exception& exception) {
        if (installedHandler) return installedHandler(exception);
        logging::Log::writeError("HandlePropertyException:", exception.what());
    }
}

} // namespace quor
