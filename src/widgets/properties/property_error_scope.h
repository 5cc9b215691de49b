#pragma once

#include "widgets/properties/property_errors.h"

namespace quor {

/// Passes property errors to another handler while the scope exists.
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
