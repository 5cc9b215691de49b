#include "features/logic/logic_condition_model.h"

#include <cmath>

#include "setup/channels/channel_limits.h"
#include "setup/channels/logic_terms.h"
#include "setup/store/ids.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/properties/cell_editors.h"

namespace {

/// What settings know the columns by.
enum ConditionColumnId { InputId, ConditionId, LimitId, LogicId, ToleranceId };

template <class Code>
quor::ChoicePolicy<Code> operatorChoices(std::initializer_list<Code> codes, quor::String (*labelOf)(Code)) {
    quor::ChoiceList<Code> choices;
    for (const Code code : codes) choices.emplace_back(labelOf(code), code);
    return quor::ChoicePolicy<Code>(std::move(choices));
}

} // namespace

template <class Value, class Setter>
std::function<void(const Value&)> LogicConditionModel::setterOf(const Row& condition, Setter set) const {
    return [list = conditions(), condition, set](const Value& value) {
        (list.*set)(positionOf(condition), value);
    };
}

LogicConditionModel::LogicConditionModel() {
    addInputColumn(
        InputId, "LogicConditionModel/Input",
        [this](const Row& row) { return InputPlace{channel(), uint16_t(RID_INPUT + positionOf(row))}; },
        [this](const Row& row) { return setterOf<Row>(row, &LogicConditionList::setInput); });
    addConditionColumn();
    addLimitColumn();
    addToleranceColumn();
    addLogicColumn();
}

void LogicConditionModel::addConditionColumn() {
    const auto get = [this](const Row& row) { return conditions().comparator(positionOf(row)); };
    Column& column = addColumn(ConditionId, "LogicConditionModel/Condition", {},
                               [get](const Row& row) { return comparisonOperatorSymbol(get(row)); });
    column.secondTextGetter = [get](const Row& row) { return comparisonOperatorName(get(row)); };
    column.editorFactory = [this, get](const Row& row, const auto& cell) {
        using enum Comparator;
        const auto choices = operatorChoices({NotEqual, Equal, Less, LessEqual, Greater, GreaterEqual},
                                             comparisonOperatorSymbol);
        return quor::createChoiceBox(cell, choices, get(row),
                                     setterOf<Comparator>(row, &LogicConditionList::setComparator));
    };
}

void LogicConditionModel::addLimitColumn() {
    const auto get = [this](const Row& row) { return conditions().limit(positionOf(row)); };
    Column& column = addColumn(LimitId, "LogicConditionModel/Limit", "999999.999", [=, this](const Row& row) {
        return textWithUnit(get(row), limitKind(conditions().input(positionOf(row))));
    });
    column.editorFactory = [this, get](const Row& row, const auto& cell) {
        return quor::createDoubleEdit(
            cell, get(row), setterOf<double>(row, &LogicConditionList::setTypedLimit),
            [list = conditions(), row] { return limitKind(list.input(positionOf(row))); });
    };
}

void LogicConditionModel::addToleranceColumn() {
    const auto get = [this](const Row& row) { return conditions().tolerance(positionOf(row)); };
    const auto isUsed = [this](const Row& row) {
        return takesTolerance(conditions().comparator(positionOf(row)));
    };
    Column& column = addColumn(ToleranceId, "LogicConditionModel/Tolerance", {}, [=, this](const Row& row) {
        const std::optional<double> tolerance = get(row);
        return tolerance && isUsed(row)
                   ? textWithUnit(*tolerance, limitKind(conditions().input(positionOf(row)), true))
                   : quor::String();
    });
    column.editorFactory = [this, get, isUsed](const Row& row, const auto& cell) -> wxWindow* {
        if (!isUsed(row)) return nullptr;
        const double shown = get(row).value_or(std::nan(""));
        auto* const edit = static_cast<qwx::DoubleEdit*>(quor::createDoubleEdit(
            cell, shown, setterOf<double>(row, &LogicConditionList::setTolerance),
            [list = conditions(), row] { return limitKind(list.input(positionOf(row)), true); }));
        edit->setAllowEmpty(true);
        edit->setValue(shown);
        edit->SelectAll();
        return edit;
    };
}

void LogicConditionModel::addLogicColumn() {
    const auto get = [this](const Row& row) { return conditions().logic(positionOf(row)); };
    Column& column = addColumn(LogicId, "LogicConditionModel/Logic", {},
                               [get](const Row& row) { return logicOperatorName(get(row)); });
    column.secondTextGetter = [get](const Row& row) { return logicOperatorDescription(get(row)); };
    column.editorFactory = [this, get](const Row& row, const auto& cell) -> wxWindow* {
        using enum LogicOperator;
        if (get(row) == None) return nullptr;
        return quor::createChoiceBox(cell, operatorChoices({And, Or, Nor}, logicOperatorName), get(row),
                                     setterOf<LogicOperator>(row, &LogicConditionList::setLogic));
    };
}

void LogicConditionModel::removeEntries(const std::vector<uint32_t>& positions) {
    conditions().removeConditions(positions);
}
