#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"
#include "setup/sensors/sensor_value_names.h"

class LogicChannelInfo;

/// The conditions of a logic channel, by their positions from 0. The conditions are stored in the channel's
/// sensor, and their inputs in the channel's own item.
///
/// If a position has no condition, getters return defaults and setters do nothing. Each change is one undo
/// step. If the channel shares its sensor, the change gives it a sensor of its own.
class LogicConditionList {
  public:
    /// The number of inputs that a channel can have.
    static constexpr uint32_t mostConditions = 64;

    /// If the item is null, the list has no conditions.
    explicit LogicConditionList(quor::RCPtr<SetupItem> channelItem = {}) : channel(std::move(channelItem)) {}
    explicit LogicConditionList(const LogicChannelInfo& info);

    uint32_t count() const;
    /// Returns null if there is no such position.
    quor::RCPtr<SetupItem> conditionAt(uint32_t position) const;

    /// Returns the item of the channel that is compared; null if there is none.
    quor::RCPtr<SetupItem> input(uint32_t position) const;
    /// Does nothing for null, and for the logic channel itself. Throws if the input depends on the channel.
    void setInput(uint32_t position, const quor::RCPtr<SetupItem>& newInput) const;

    Comparator comparator(uint32_t position) const;
    void setComparator(uint32_t position, Comparator newComparator) const;

    double limit(uint32_t position) const;
    /// Does nothing for NaN.
    void setLimit(uint32_t position, double newLimit) const;
    quor::units::UnitID limitUnits(uint32_t position) const;
    void setLimitUnits(uint32_t position, const quor::units::UnitID& units) const;

    /// How far an equal input may be from the limit.
    std::optional<double> tolerance(uint32_t position) const;
    void setTolerance(uint32_t position, std::optional<double> newTolerance) const;

    /// The operator between this condition and the next one; `None` for the last.
    LogicOperator logic(uint32_t position) const;
    void setLogic(uint32_t position, LogicOperator newLogic) const;

    /// Appends a condition. Returns null if there is no sensor. Throws NoFreeAlarmSlotsException if there are
    /// already `mostConditions`.
    quor::RCPtr<SetupItem> addCondition() const;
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
