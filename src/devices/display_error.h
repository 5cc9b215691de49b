#pragma once

#include <cstdint>

#include "framework/base/exception.h"

namespace Display {

/// Why a step with a display has failed. Without a text of its own, its message is that of its code.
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
