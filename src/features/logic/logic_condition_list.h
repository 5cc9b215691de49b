#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"
#include "setup/sensors/sensor_value_names.h"

class LogicChannelInfo;

/// The conditions of a logic channel, by their positions from 0. They are entries of the channel's sensor,
/// while their inputs are references of the channel's own item: this keeps both in step.
///
/// It names the channel, and reads all else from the setup. A position without a condition reads as the
/// defaults and takes nothing. Each change is one undo step, in which the channel gets a sensor of its own if
/// it shared one; what is so already makes none.
class LogicConditionList {
  public:
    /// As many as a channel has inputs.
    static constexpr uint32_t mostConditions = 64;

    /// Null has no conditions.
    explicit LogicConditionList(quor::RCPtr<SetupItem> channelItem = {}) : channel(std::move(channelItem)) {}
    explicit LogicConditionList(const LogicChannelInfo& info);

    uint32_t count() const;
    /// Null past the end.
    quor::RCPtr<SetupItem> conditionAt(uint32_t position) const;

    /// The item of the channel that is compared; null without one.
    quor::RCPtr<SetupItem> input(uint32_t position) const;
    /// Nothing happens for null, and for the logic channel itself. Throws as `setSourceItem` does.
    void setInput(uint32_t position, const quor::RCPtr<SetupItem>& newInput) const;

    Comparator comparator(uint32_t position) const;
    void setComparator(uint32_t position, Comparator newComparator) const;

    double limit(uint32_t position) const;
    /// What is no number changes nothing.
    void setLimit(uint32_t position, double newLimit) const;
    quor::units::UnitID limitUnits(uint32_t position) const;
    void setLimitUnits(uint32_t position, const quor::units::UnitID& units) const;

    /// How far from the limit an input still counts as equal.
    std::optional<double> tolerance(uint32_t position) const;
    void setTolerance(uint32_t position, std::optional<double> newTolerance) const;

    /// What joins the condition to the next one; none for the last.
    LogicOperator logic(uint32_t position) const;
    void setLogic(uint32_t position, LogicOperator newLogic) const;

    /// A new last one, joined to the others by "and"; null without a sensor. Throws NoFreeAlarmSlotsException
    /// when the channel has the most already.
    quor::RCPtr<SetupItem> addCondition() const;
    /// The others keep their inputs, and the channel keeps its delays as long as it has a condition.
    void removeConditions(std::vector<uint32_t> positions) const;
    void removeCondition(uint32_t position) const { removeConditions({position}); }

  private:
    template <class Value>
    Value read(uint32_t position, uint16_t vid, Value fallback) const;
    template <class Value>
    void write(uint32_t position, uint16_t vid, Value value, const char* stepName) const;
    void removeInput(uint32_t position) const;

    quor::RCPtr<SetupItem> channel;
};
