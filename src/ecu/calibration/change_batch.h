#pragma once

#include <exception>

#include "ecu/model/i_calibration.h"

namespace quorcom {

/// The changes made while it lives are announced together, when the outermost one ends. What a listener
/// throws then reaches its owner, unless another exception is under way.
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
