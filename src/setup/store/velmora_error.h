#pragma once

#include <cstdint>

#include "framework/base/exception.h"

namespace Velmora5 {
class Session;
}

/// Thrown when the store fails. The message ends with the store's own text.
class VelmoraError : public quor::Exception {
  public:
    explicit VelmoraError(const Velmora5::Session& session);
    VelmoraError(const quor::String& context, const Velmora5::Session& session);

    /// Returns the session's last error, a VM5_Error.
    uint32_t code() const { return errorCode; }

  private:
    uint32_t errorCode;
};
