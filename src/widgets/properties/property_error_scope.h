#pragma once

#include "widgets/properties/property_errors.h"

namespace quor {

/// While it lives, another handler hears why values couldn't be written.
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
