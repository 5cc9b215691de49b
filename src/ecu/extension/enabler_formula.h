#pragma once

#include <functional>
#include <string>

#include "ecu/formula/formula_a2l_vm.h"
#include "ecu/model/notification_service.h"
#include "framework/serial/parsers/reporter.h"

namespace quorcom {

class ICalibration;

/// A condition that depends on the values of a calibration. It is evaluated again whenever an object that it
/// reads has changed. It is false only if its value is 0. If it reads no object, or can't be compiled or
/// evaluated, it is true. Errors are added to its messages.
class EnablerFormula : public quor::GuardedObject {
  public:
    /// Sets a function that gets the result of each evaluation. It isn't called if the formula is empty or
    /// can't be evaluated.
    void setResultCallback(std::function<void(bool)> callback) { resultCallback = std::move(callback); }
    // Both functions compile and evaluate the condition, unless nothing has changed.
    void setCalibration(ICalibration* calibration);
    void setFormula(std::string text);

    bool evaluate();
    /// Returns the errors since the last compilation. Their locations are relative to the beginning of the
    /// formula.
    const std::vector<quor::parsers::Message>& messages() const { return reporter.messages(); }
    size_t bytesOfConstants() const { return machine.bytesOfConstants(); }

  private:
    void rebind();
    void watchAndEvaluate();
    void report(const std::exception& error);

    std::string formula;
    quor::parsers::ListReporter reporter;
    FormulaA2LVM machine;
    quor::GuardedPtr<ICalibration> calibration;
    NotificationReceiver receiver{[this] { watchAndEvaluate(); }};
    std::function<void(bool)> resultCallback;
};

} // namespace quorcom
