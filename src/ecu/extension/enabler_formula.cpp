#include "ecu/extension/enabler_formula.h"

#include "ecu/model/ecu_object.h"
#include "ecu/model/i_calibration.h"

namespace quorcom {

void EnablerFormula::setCalibration(ICalibration* other) {
    if (calibration == other) return;
    calibration = other;
    rebind();
}

void EnablerFormula::setFormula(std::string text) {
    if (text == formula) return;
    formula = std::move(text);
    rebind();
}

void EnablerFormula::report(const std::exception& error) {
    const quor::parsers::Message message{quor::parsers::Code::Internal, {}, error.what()};
    // The same error may occur after every change, and is reported only once.
    if (messages().empty() || messages().back() != message) reporter.report(message);
}

void EnablerFormula::rebind() {
    reporter = {};
    machine.reset();
    try {
        if (calibration && !formula.empty()) machine.compile(formula, calibration.get(), &reporter);
    } catch (const std::exception& error) {
        report(error);
    }
    watchAndEvaluate();
}

// After a change, the formula may read other bytes, as options can set the sizes and the inputs of tables.
void EnablerFormula::watchAndEvaluate() {
    receiver.setService(calibration ? calibration->notificationService() : nullptr);
    std::vector<DataRef> ranges;
    try {
        for (const EcuObject* const object : machine.referencedObjects()) addWatchedRanges(ranges, *object);
    } catch (const std::exception& error) {
        report(error);
    }
    receiver.watchOnly(std::move(ranges));
    evaluate();
}

bool EnablerFormula::evaluate() {
    if (formula.empty()) return true;
    bool result = true;
    try {
        // A formula that reads no object is only evaluated to report its errors.
        result = !calibration || !machine.isCompiled() || machine.evaluate() != 0 ||
                 machine.referencedObjects().empty();
    } catch (const std::exception& error) {
        report(error);
        return true;
    }
    if (resultCallback) resultCallback(result);
    return result;
}

} // namespace quorcom
