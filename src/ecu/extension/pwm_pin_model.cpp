/*
 * Builds one row per PWM from the definition's options and finds the pin of a row in two ways: by
 * the PWM number, or else through the output that the assignment option currently selects.
 */
#include "ecu/extension/pwm_pin_model.h"

#include "ecu/extension/ecu_def_extension.h"
#include "ecu/model/i_calibration.h"
#include "ecu/model/option.h"
#include "ecu/model/qin.h"
#include "framework/base/translate.h"

namespace quorcom {

PwmPinModel::PwmPinModel(ICalibration& calibration) : PinModel(calibration, "PWM Channel") {
    rebuild();
}

std::vector<PinModel::Row> PwmPinModel::makeRows(const Qin& definition) {
    std::vector<Row> made{namedRow(0, quor::translate("Unassigned"))};
    // Counting ends at the first number that has neither option, so with PWMs 1, 2 and 4 only two
    // are listed.
    for (int number = 1;; ++number) {
        const Option* const assignment = definition.find<Option>(String("Out PWM%0").arg(number));
        if (!assignment && !definition.find<Option>(String("PWM%0").arg(number))) break;
        made.push_back(namedRow(number, String("PWM %0").arg(number)));
        made.back().assignment = assignment;
    }
    highestValue = made.back().number;
    lowestValue = -highestValue;
    return made;
}

void PwmPinModel::fillRow(Row& row, const EcuDefExtension& extension) const {
    if (row.number == 0) return fillWithoutPin(row, {});
    const edx::Pin* pin = extension.findPinByPwm(row.number);
    std::optional<int> output = pin ? pin->outPin : std::nullopt;
    if (!pin && row.assignment) {
        output = selectedPinNumber(*row.assignment, calibration.get());
        pin = extension.findPinByOutPin(*output);
        // Output 0 without a pin means none, so no "(O0)" is shown.
        if (!pin && output == 0) output.reset();
    }
    pin ? fillFromPin(row, *pin) : fillWithoutPin(row, {.pwm = row.number, .outPin = output});
    // This appends, so it has to follow the fill, which overwrites the connector pin if there is
    // one.
    if (output) row.connectorPin += String(pin ? " (O%0)" : "(O%0)").arg(*output).text();
}

} // namespace quorcom
