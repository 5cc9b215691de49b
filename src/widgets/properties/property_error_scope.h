#pragma once

#include "widgets/properties/property_errors.h"

namespace quor {

/// While it lives, errors of writing values are passed to another handler.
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
