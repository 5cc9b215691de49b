#pragma once

#include "framework/base/exception.h"

namespace quorcom {

/// A calibration file can't be opened.
class CalibrationException : public quor::Exception {
  public:
    using Exception::Exception;
    explicit CalibrationException(const quor::Exception& cause) : Exception(cause) {}
};

/// A file is too short for a calibration, or doesn't contain the identity of its ECU.
class BadCalibration : public CalibrationException {
    using CalibrationException::CalibrationException;
};

/// A calibration is for another ECU, or the file has another format.
class IncorrectCalibration : public CalibrationException {
    using CalibrationException::CalibrationException;
};

} // namespace quorcom
