/*
 * Presents the conditions of a logic channel as grid rows with columns for input, comparator,
 * limit, tolerance and operator. Getters turn a row into its position and read from the condition
 * list each time, so the model holds no copy of the values. For editing, a column makes a cell
 * property whose setter calls the list, which also takes care of undo steps. The limit and
 * tolerance columns share numberInUnitsOf, so both show the same units.
 */
#include "features/logic/logic_condition_model.h"

#include <cmath>

#include "features/leds/led_rule_logic_model.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/logic_terms.h"
#include "setup/panels/cell_property.h"
#include "setup/store/ids.h"

namespace {

/// The ids under which the columns' settings are saved.
enum ConditionColumnId { InputId, ConditionId, LimitId, LogicId, ToleranceId };

} // namespace

// The columns are added in another order than that of their ids: Tolerance comes before Logic
// although its id is higher. Settings are saved by id, so the order here may change but the ids
// must not.
LogicConditionModel::LogicConditionModel() {
    addInputColumn(
        InputId, "LogicConditionModel/Input",
        [this](const Row& row) { return InputPlace{channel(), uint16_t(RID_INPUT + positionOf(row))}; },
        [this](const Row& row, const Row& input) { conditions().setInput(positionOf(row), input); });
    addConditionColumn();
    addLimitColumn();
    addToleranceColumn();
    addLogicColumn();
}

void LogicConditionModel::addConditionColumn() {
    const auto get = [this](const Row& row) { return conditions().comparator(positionOf(row)); };
    Column& column = addColumn(
        ConditionId, "LogicConditionModel/Condition", {},
        [get](const Row& row) { return comparisonOperatorSymbol(get(row)); },
        [this, get](const Row& row) {
            // The property works with the comparator's number, so it is cast on the way in and
            // out. The setter holds its own copy of the list and thus keeps writing to the channel
            // for which the cell was opened, even if the model moves on to another.
            return makeCellProperty(
                *this, row, [get, row] { return uint8_t(get(row)); },
                [list = conditions(), row](uint8_t code) {
                    list.setComparator(positionOf(row), Comparator(code));
                },
                ledComparatorChoices({4, 3, 1, 5, 2, 6}));
        });
    column.secondTextGetter = [get](const Row& row) { return comparisonOperatorName(get(row)); };
}

quor::RealPropertyPolicy LogicConditionModel::numberInUnitsOf(const Row& row) const {
    quor::RealPropertyPolicy number;
    // The kind is a function and not a fixed value, so the units are worked out anew at each call
    // and follow a change of the input.
    number.kind = [list = conditions(), row] {
        quor::units::NumberKind kind = limitKind(list.input(positionOf(row)));
        const quor::units::UnitID written = list.limitUnits(positionOf(row));
        // With an input in °C, a limit written in °F is shown in °C, since both are temperatures.
        // A limit written in bar stays in bar, because it can't be converted to the input's
        // quantity. An input without units also leaves the written ones in force.
        if (kind.unit.isEmpty() || (!written.isEmpty() && written.quantity != kind.unit.quantity))
            kind.unit = written; // the limit is still in these units
        return kind;
    };
    return number;
}

void LogicConditionModel::addLimitColumn() {
    const auto get = [this](const Row& row) { return conditions().limit(positionOf(row)); };
    addColumn(
        LimitId, "LogicConditionModel/Limit", "999999.999",
        [this, get](const Row& row) { return textWithUnit(get(row), numberInUnitsOf(row).kind()); },
        [this, get](const Row& row) {
            return makeCellProperty(
                *this, row, [get, row] { return get(row); },
                [list = conditions(), row](double limit) { list.setLimit(positionOf(row), limit); },
                numberInUnitsOf(row));
        });
}

void LogicConditionModel::addToleranceColumn() {
    // The cell deals in plain numbers, so NaN stands for a blank one. setTolerance turns it back
    // into no tolerance.
    const auto get = [this](const Row& row) {
        return conditions().tolerance(positionOf(row)).value_or(std::nan(""));
    };
    // Changing the comparator doesn't delete a stored tolerance. It is only hidden while the
    // comparator takes none, and shows again afterwards.
    const auto isUsed = [this](const Row& row) {
        return takesTolerance(conditions().comparator(positionOf(row)));
    };
    Column& column = addColumn(
        ToleranceId, "LogicConditionModel/Tolerance", {},
        [this, get, isUsed](const Row& row) {
            const double tolerance = get(row);
            return isUsed(row) && !std::isnan(tolerance)
                       ? textWithUnit(tolerance, numberInUnitsOf(row).kind())
                       : quor::String();
        },
        [this, get, isUsed](const Row& row) -> quor::RCPtr<quor::Property> {
            // Without a property there is nothing to edit, which agrees with the read-only flag
            // below.
            if (!isUsed(row)) return nullptr;
            quor::RealPropertyPolicy numberOrBlank = numberInUnitsOf(row);
            // Blank must be allowed here, unlike for the limit, as it is the way to remove a
            // tolerance.
            numberOrBlank.allowsEmpty = true;
            return makeCellProperty(
                *this, row, [get, row] { return get(row); },
                [list = conditions(), row](double tolerance) {
                    list.setTolerance(positionOf(row), tolerance);
                },
                numberOrBlank);
        });
    column.flagsGetter = [isUsed](const Row& row) {
        return isUsed(row) ? quor::ModelFlag::OrdinaryCell : quor::ModelFlag::ReadOnlyCell;
    };
}

void LogicConditionModel::addLogicColumn() {
    const auto get = [this](const Row& row) { return conditions().logic(positionOf(row)); };
    Column& column = addColumn(
        LogicId, "LogicConditionModel/Logic", {},
        [get](const Row& row) { return logicOperatorName(get(row)); },
        [this, get](const Row& row) -> quor::RCPtr<quor::Property> {
            // `None` means that no condition follows, so there is nothing to choose.
            if (get(row) == LogicOperator::None) return nullptr;
            quor::ChoiceList<uint8_t> choices;
            // `None` isn't offered, so the user can't cut the link between two conditions here.
            // The list sets it itself when a removal leaves a new last condition.
            for (const LogicOperator logic : {LogicOperator::And, LogicOperator::Or, LogicOperator::Nor})
                choices.emplace_back(logicOperatorName(logic), uint8_t(logic));
            return makeCellProperty(
                *this, row, [get, row] { return uint8_t(get(row)); },
                [list = conditions(), row](uint8_t code) {
                    list.setLogic(positionOf(row), LogicOperator(code));
                },
                quor::ChoicePolicy<uint8_t>(choices));
        });
    column.secondTextGetter = [get](const Row& row) { return logicOperatorDescription(get(row)); };
    // Uses the same test as the property above, so a cell without an editor doesn't look editable.
    column.flagsGetter = [get](const Row& row) {
        return get(row) == LogicOperator::None ? quor::ModelFlag::ReadOnlyCell
                                               : quor::ModelFlag::OrdinaryCell;
    };
}

// Removal is left to the list, which also moves the inputs up and hands on the delays of the first
// condition.
void LogicConditionModel::removeEntries(const std::vector<uint32_t>& positions) {
    conditions().removeConditions(positions);
}
