#pragma once

#include <exception>

#include "ecu/model/i_calibration.h"

namespace quorcom {

/// Collects the changes of a calibration. They are announced together when the outermost batch is destroyed.
/// The destructor may throw exceptions of slots and callbacks.
class ChangeBatch {
  public:
    explicit ChangeBatch(ICalibration& calibration) : calibration(&calibration) {
        calibration.beginChanges();
    }
    ChangeBatch(const ChangeBatch&) = delete;
    ChangeBatch& operator=(const ChangeBatch&) = delete;
    ~ChangeBatch() noexcept(false) {
        try {
            if (calibration) calibration->endChanges();
        } catch (...) {
            if (std::uncaught_exceptions() == exceptionsBefore) throw;
        }
    }

  private:
    quor::GuardedPtr<ICalibration> calibration;
    const int exceptionsBefore = std::uncaught_exceptions();
};

} // namespace quorcom
