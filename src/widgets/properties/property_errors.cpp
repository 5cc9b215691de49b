#include "widgets/properties/property_errors.h"

#include "framework/base/log.h"

namespace quor {

namespace {

PropertyErrorHandler installedHandler;

} // namespace

void setPropertyErrorHandler(PropertyErrorHandler handler) {
    installedHandler = std::move(handler);
}

void handlePropertyError(const std::exception& failure) {
    if (installedHandler) return installedHandler(failure);
    logging::Log::writeError("HandlePropertyException:", failure.what());
}

} // namespace quor
