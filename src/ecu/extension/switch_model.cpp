/*
 * Builds the rows of the switch table and fills them from the extension's pins. `makeRows` starts
 * with the two fixed rows and a plain row for each of the first switches. `nameSwitches` then
 * replaces or appends rows for the bits of the switch channels that the definition has. The row
 * index follows from the switch number, so both steps must keep the same layout.
 */
#include "ecu/extension/switch_model.h"

#include <algorithm>

#include "ecu/extension/ecu_def_extension.h"
#include "ecu/model/parameter.h"
#include "ecu/model/qin.h"
#include "framework/base/translate.h"

namespace quorcom {

namespace {

constexpr int lastPlainSwitch = 127, mostSwitchGroups = 17;
constexpr size_t fixedSwitchRows = 2;

/// Returns the rank of a name. A name that describes the purpose of the switch has the highest.
int nameRank(const String& name) {
    // The longer prefix is tested first, as such names also start with "Switch".
    if (name.view().starts_with(L"Switches")) return 2;
    return name.empty() ? 0 : name.view().starts_with(L"Switch") ? 1 : 3;
}

PinModel::Row rowOfBit(int number, const Parameter& group, unsigned bit,
                       const std::vector<const EcuObject*>& neighbours) {
    PinModel::Row row{.number = number, .object = &group, .bit = uint64_t(1) << bit};
    for (const EcuObject* const other : neighbours) {
        // A mask of 0 fits each bit, and another mask must be exactly this bit. For bit 3, the
        // mask 8 fits and 12 doesn't.
        if (other == &group || (other->bitMask() != 0 && other->bitMask() != row.bit)) continue;
        String name = other->displayName(nullptr);
        if (other->bitMask() == 0) name += quor::translate(", Bit %0").arg(bit).text();
        // Among names of equal rank, the first one stays.
        if (nameRank(name) <= nameRank(row.name)) continue;
        row.name = name;
        row.bitMask = other->bitMask();
    }
    row.text = String("S%0").arg(number).text() + (row.name.empty() ? String() : ": " + row.name);
    return row;
}

void nameSwitches(std::vector<PinModel::Row>& rows, const Qin& definition, const char* groupNames) {
    int number = 1;
    for (int index = 1; index <= mostSwitchGroups; ++index) {
        const Parameter* const group = definition.find<Parameter>(String(groupNames).arg(index));
        // A missing channel uses up no switch numbers.
        if (!group) continue;
        const DataRef& bytes = group->storage().dataRef;
        const std::vector<const EcuObject*> neighbours = definition.objectsAt(bytes);
        for (unsigned bit = 0; bit < 8 * std::min(bytes.size, EcuRaw::mostBytes); ++bit, ++number) {
            // With two channels of one byte, the second starts at S9, which gets the index 2 + 9 -
            // 1 = 10.
            const size_t place = fixedSwitchRows + size_t(number) - 1;
            rows.resize(std::max(rows.size(), place + 1));
            rows[place] = rowOfBit(number, *group, bit, neighbours);
        }
    }
}

} // namespace

SwitchModel::SwitchModel(ICalibration& calibration) : PinModel(calibration, "Switch") {
    // A virtual call from the constructor of PinModel wouldn't reach the overrides of this class.
    rebuild();
}

std::vector<PinModel::Row> SwitchModel::makeRows(const Qin& definition) {
    std::vector<Row> made{namedRow(alwaysOff, quor::translate("Always OFF")),
                          namedRow(alwaysOn, quor::translate("Always ON"))};
    made[0].stateText = quor::translate("OFF");
    made[1].stateText = quor::translate("ON");
    for (int number = 1; number <= lastPlainSwitch; ++number)
        made.push_back(namedRow(number, String("S%0").arg(number)));
    // Both naming schemes count from S1, so the second one overwrites rows of the first if a
    // definition has both.
    for (const char* const groupNames : {"Switches#%0", "Switches group %0"})
        nameSwitches(made, definition, groupNames);
    return made;
}

void SwitchModel::fillRow(Row& row, const EcuDefExtension& extension) const {
    const edx::Pin* const pin = extension.findPinBySwitch(row.number);
    pin ? fillFromPin(row, *pin) : fillWithoutPin(row, {.swt = row.number});
}

} // namespace quorcom
