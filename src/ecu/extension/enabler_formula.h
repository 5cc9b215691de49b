#pragma once

#include <functional>
#include <string>

#include "ecu/formula/formula_a2l_vm.h"
#include "ecu/model/notification_service.h"
#include "framework/serial/parsers/reporter.h"

namespace quorcom {

class ICalibration;

/// A condition that follows the values of a calibration: it is evaluated again whenever an object that it
/// reads has changed. It is true unless its value is 0, and also when it reads no object, or can't be
/// compiled or evaluated; why not goes to its messages.
class EnablerFormula : public quor::GuardedObject {
  public:
    /// Gets the result of each evaluation that succeeds.
    void setResultCallback(std::function<void(bool)> callback) { resultCallback = std::move(callback); }
    // Another one of either compiles and evaluates it.
    void setCalibration(ICalibration* calibration);
    void setFormula(std::string text);

    bool evaluate();
    /// Since it was last compiled. Their places count from the beginning of its text.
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
