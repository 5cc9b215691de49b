#pragma once

#include "features/logic/logic_condition_list.h"
#include "features/logic/sensor_entry_model.h"
#include "widgets/properties/real_property_policy.h"

/// The conditions of a logic channel as a table that the user edits.
class LogicConditionModel final : public SensorEntryModel {
  public:
    /// The columns by their positions.
    enum Place { Input, Condition, Limit, Tolerance, Logic };

    LogicConditionModel();

    LogicConditionList conditions() const { return LogicConditionList(channel()); }

  private:
    void addConditionColumn();
    void addLimitColumn();
    void addToleranceColumn();
    void addLogicColumn();
    void removeEntries(const std::vector<uint32_t>& positions) override;
    /// Returns the policy for a condition's limit and tolerance.
    quor::RealPropertyPolicy numberInUnitsOf(const Row& row) const;
};
