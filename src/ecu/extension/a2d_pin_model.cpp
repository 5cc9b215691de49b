/*
 * Builds one row per analogue input of the definition, then fills each row from the extension's
 * pin with the same A2D number.
 */
#include "ecu/extension/a2d_pin_model.h"

#include "ecu/extension/ecu_def_extension.h"
#include "ecu/model/parameter.h"
#include "ecu/model/qin.h"

namespace quorcom {

A2DPinModel::A2DPinModel(ICalibration& calibration) : PinModel(calibration, "Analog Channel") {
    // Channels count from 0. The table is built here because a base constructor can't reach this
    // class's overrides.
    lowestValue = 0;
    rebuild();
}

std::vector<PinModel::Row> A2DPinModel::makeRows(const Qin& definition) {
    std::vector<Row> made;
    // Inputs 0, 1 and 3 give two rows, as 2 is missing.
    for (int number = 0; number <= highestValue && definition.analogInput(number); ++number) {
        const Parameter* const channel = definition.analogInput(number);
        const String name = Qin::analogInputName(number), purpose = channel->attribute("input_name");
        made.push_back({.number = number,
                        .name = name,
                        .text = String("A%0: %1").arg(number).arg(purpose.empty() ? name : purpose),
                        .object = channel});
    }
    return made;
}

void A2DPinModel::fillRow(Row& row, const EcuDefExtension& extension) const {
    const edx::Pin* const pin = extension.findPinByA2d(row.number);
    pin ? fillFromPin(row, *pin) : fillWithoutPin(row, {.a2d = row.number});
}

} // namespace quorcom
