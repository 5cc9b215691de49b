#pragma once

#include "widgets/properties/property_errors.h"

namespace quor {

/// Passes errors of writing values to another handler while it lives.
class PropertyErrorScope {
  public:
    explicit PropertyErrorScope(PropertyErrorHandler handler);
    PropertyErrorScope(const PropertyErrorScope&) = delete;
    PropertyErrorScope& operator=(const PropertyErrorScope&) = delete;
    ~PropertyErrorScope();

  private:
    PropertyErrorHandler former;
};

} // namespace quor
