/*
 * Fills the output table with a fixed list of numbers, whatever the definition holds, and looks up
 * the pin of a row only when the base class asks for that row.
 */
#include "ecu/extension/out_pin_model.h"

#include "ecu/extension/ecu_def_extension.h"
#include "ecu/model/ecu_object.h"
#include "framework/base/translate.h"

namespace quorcom {

OutPinModel::OutPinModel(ICalibration& calibration) : PinModel(calibration, "Output Pin") {
    rebuild();
}

std::vector<PinModel::Row> OutPinModel::makeRows(const Qin&) {
    constexpr int lastOutput = 126;
    std::vector<Row> made{namedRow(0, quor::translate("Unassigned"))};
    for (int number = 1; number <= lastOutput; ++number)
        made.push_back(namedRow(number, String("O%0").arg(number)));
    return made;
}

void OutPinModel::fillRow(Row& row, const EcuDefExtension& extension) const {
    const edx::Pin* const pin = extension.findPinByOutPin(row.number);
    // An undeclared output from 1 up still passes its number, so options that select it are found.
    pin ? fillFromPin(row, *pin) : fillWithoutPin(row, {.outPin = row.number});
}

} // namespace quorcom
