#pragma once

#include <functional>

#include "features/leds/led_condition_table.h"
#include "features/leds/led_logic_terms.h"
#include "widgets/properties/choice_policies.h"

namespace quor::units {
struct NumberKind;
}

/// The logic terms of a condition, a row each. A blank row for the next term follows an operator.
class LEDRuleLogicModel final : public LEDConditionTable {
  public:
    enum Column { ChannelColumn, ComparatorColumn, LimitColumn, ToleranceColumn, LogicColumn };

    explicit LEDRuleLogicModel(Item condition) : LEDConditionTable(std::move(condition)) {}

    /// As it is shown; a blank one for a row without a term.
    LogicTerm term(int row) const;
    /// Whether the condition was made without a channel. One that has lost its channels never holds.
    bool isAlwaysActive() const;
    /// Such as "RPM >= 7000 AND".
    quor::String termSummary(int row) const;
    quor::String summaryText() const;

    // Each edit is one step. The row behind the last term makes a new one; those further down do nothing.

    /// A term without a comparator gets "<>".
    void setTermChannel(int row, const Item& channel);
    void setTermComparator(int row, Comparator comparator);
    void setTermLimit(int row, std::optional<double> limit);
    void setTermTolerance(int row, std::optional<double> tolerance);
    void setTermLogic(int row, LogicOperator logic);
    /// The terms below move up. What was joined to the last ones is the last one then.
    bool eraseSelection(const quor::ModelSelection& selection) override;

    /// Moves the element "terms". Terms in the older format have none: they are values of the condition.
    void serializeTerms(quor::Archive& archive);

    quor::RCPtr<quor::Property> createProperty(int row, int column) override;
    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    quor::Variant getValue(const quor::ModelIndex& index, quor::ValueRole role) const override;
    quor::Variant getHeaderValue(const quor::ModelIndex& index, quor::ValueRole role) const override;
    int getFlags(const quor::ModelIndex& index) const override;
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override;
    int columnCount(const quor::ModelIndex& parent = {}) const override;

  private:
    void editTerm(int row, const char* stepName, const std::function<void(LogicTerm&)>& edit);
    void setLostChannel(int row, const quor::String& name);
    quor::units::NumberKind kindOfLimit(int row) const;
    void serializeTerm(int row, quor::Archive& archive);
    quor::RCPtr<quor::Property> createTermProperty(int row, int column);
};

/// One column with the summaries of those rows.
class LEDRuleLogicSummaryModel final : public quor::Model {
  public:
    explicit LEDRuleLogicSummaryModel(quor::RCPtr<SetupItem> condition);

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override { return terms.rowCount(parent); }
    int columnCount(const quor::ModelIndex& = {}) const override { return 1; }

  private:
    LEDRuleLogicModel terms;
};

/// The operators that may join terms, behind none.
quor::ChoicePolicy<uint8_t> ledLogicChoices();
/// The symbols of comparators, by their codes.
quor::ChoicePolicy<uint8_t> ledComparatorChoices(std::initializer_list<uint8_t> codes);
