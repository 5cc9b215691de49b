#pragma once

#include <cstdint>

#include "framework/base/exception.h"

namespace Display {

/// Thrown when an operation with a display fails. If no text is given, the message is the standard text of
/// the code.
class Error : public quor::Exception {
  public:
    enum class Code : int32_t {
        Succeeded,
        Aborted,
        Failed,
        DeviceRead,
        DeviceWrite,
        FileRead,
        FileWrite,
        NotOpen,
        NoData,
        NotSupported
    };

    explicit Error(Code code, const quor::String& text = {});

    Code code() const { return errorCode; }
    static quor::String standardText(Code code);

  private:
    Code errorCode;
};

} // namespace Display
