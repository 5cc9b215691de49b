#pragma once

#include "framework/base/exception.h"

namespace quorcom {

/// A calibration's data doesn't fit its definition.
class CalibrationException : public quor::Exception {
  public:
    using Exception::Exception;
    explicit CalibrationException(const quor::Exception& cause) : Exception(cause) {}
};

/// A file is no calibration, or doesn't contain the identity of its ECU.
class BadCalibration : public CalibrationException {
    using CalibrationException::CalibrationException;
};

/// A calibration is for another ECU.
class IncorrectCalibration : public CalibrationException {
    using CalibrationException::CalibrationException;
};

} // namespace quorcom
