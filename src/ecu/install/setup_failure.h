#pragma once

#include "framework/base/exception.h"

namespace quorcom {

/// A definition can't be installed, or the manifest can't be read or written.
class SetupFailure : public quor::Exception {
  public:
    explicit SetupFailure(const quor::String& message, quor::String details = {})
        : Exception(message), secondText(std::move(details)) {}

    /// May be empty.
    const quor::String& details() const { return secondText; }

  private:
    quor::String secondText;
};

} // namespace quorcom
