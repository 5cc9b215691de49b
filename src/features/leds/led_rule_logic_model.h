#pragma once

#include <functional>

#include "features/leds/led_condition_table.h"
#include "features/leds/led_logic_terms.h"
#include "widgets/properties/choice_policies.h"

namespace quor::units {
struct NumberKind;
}

/// The logic terms of a condition, one in each row. If the last one has an operator, an empty row for the
/// next term follows.
class LEDRuleLogicModel final : public LEDConditionTable {
  public:
    enum Column { ChannelColumn, ComparatorColumn, LimitColumn, ToleranceColumn, LogicColumn };

    explicit LEDRuleLogicModel(Item condition) : LEDConditionTable(std::move(condition)) {}

    /// Returns the term in a row; an empty one if there is none.
    LogicTerm term(int row) const;
    /// True if the terms refer to no channel, and so are always true.
    bool isAlwaysActive() const;
    /// Returns a text such as "RPM >= 7000 AND".
    quor::String termSummary(int row) const;
    quor::String summaryText() const;

    // Each edit is one undo step. An edit in the row after the last term makes a new term.

    void setTermChannel(int row, const Item& channel);
    void setTermComparator(int row, Comparator comparator);
    void setTermLimit(int row, std::optional<double> limit);
    void setTermTolerance(int row, std::optional<double> tolerance);
    void setTermLogic(int row, LogicOperator logic);
    bool eraseSelection(const quor::ModelSelection& selection) override;

    /// Reads or writes the element "terms".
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

/// One column with the summaries of the terms.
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

/// Returns the choices for the operator between two terms.
quor::ChoicePolicy<uint8_t> ledLogicChoices();
/// Returns choices for the comparators with these codes.
quor::ChoicePolicy<uint8_t> ledComparatorChoices(std::initializer_list<uint8_t> codes);
