#pragma once

#include <functional>
#include <string>

#include "ecu/formula/formula_a2l_vm.h"
#include "ecu/model/notification_service.h"
#include "framework/serial/parsers/reporter.h"

namespace quorcom {

class ICalibration;

/// A condition that depends on the values of a calibration, and is evaluated again when they change. It is
/// false if the formula's value is 0. A formula with an error or without objects counts as true.
class EnablerFormula : public quor::GuardedObject {
  public:
    /// Sets a function that gets the result of each successful evaluation.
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
