/*
 * Runs the LED program stored in the items of a gauge and collects which LEDs get which colour, so
 * that tests can compare the outcome with their own prediction. One pass reads the records in
 * stored order: a rule sets the LED mask, conditions update one running truth value, and states
 * light LEDs while that value is true. The helpers that evaluate comparators and operators also
 * serve the tests that make the prediction.
 */
#pragma once

#include <functional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "setup/model/item_references.h"
#include "setup/model/setup_group.h"
#include "setup/sensors/sensor_value_names.h"
#include "setup/store/ids.h"

// Interprets the LED program of a gauge as a display does.

/// The names of the rules in the order in which they run, each with the LEDs and colours that its conditions
/// set.
using Lights = std::vector<std::pair<std::string, std::set<std::pair<int, int>>>>;

// Comparators count from 1, so the answers stand in the order of their numbers. The tolerance
// widens equality alone: with value 5, limit 4 and tolerance 1, equal holds, and so does greater.
inline bool compares(double value, Comparator comparator, double limit, double tolerance = 0) {
    const bool isEqual = std::abs(value - limit) <= tolerance;
    const bool answers[] = {value<limit, value> limit, isEqual, !isEqual, value <= limit, value >= limit};
    return answers[int(comparator) - 1];
}

// None yields the right side alone, so it starts a new chain and a value left over from an earlier
// rule has no effect.
inline bool joined(bool left, LogicOperator logic, bool right) {
    const bool answers[] = {right, left && right, left || right, !(left || right), left != right};
    return answers[int(logic)];
}

/// Returns what the program lights, or throws if the program is wrong.
inline Lights interpretLeds(SetupItem& gauge,
                            const std::function<double(const SetupItem& channel)>& valueOf) {
    // A channel with a bitmask sensor is worked out here from its source channel: 5 with mask 4
    // gives 4.
    const auto readValue = [&](const quor::RCPtr<SetupItem>& channel) {
        const quor::RCPtr<SetupItem> sensor = channel->getReference(RID_SENSOR);
        if (!sensor || sensor->getTid() != TID_BITMASK) return valueOf(*channel);
        return double(uint32_t(valueOf(*channel->getReference(1))) & sensor->getInteger(VID_LONG_BITMASK));
    };
    Lights lights;
    uint64_t mask = 0;
    bool holds = false;
    auto pending = LogicOperator::None;
    for (const quor::RCPtr<SetupItem>& record : gauge.getGroup(TID_GROUP)->items()) {
        if (record->hasValue(VID_CONDITION_INDEX)) {
            const auto number = uint16_t(record->getInteger(VID_REF_INDEX));
            if (number && !gauge.getReference(number)) throw std::runtime_error("a term has no channel");
            // Number 0 stands for a term without a channel, which is true; the short circuit keeps
            // it from being looked up.
            holds = joined(holds, pending,
                           !number || compares(readValue(gauge.getReference(number)),
                                               Comparator(record->getInteger(VID_COMPARATOR)),
                                               record->getValueOr<double>(VID_DOUBLE, 0),
                                               record->getValueOr<double>(VID_TOLERANCE, 0)));
            pending = LogicOperator(record->getInteger(VID_LOGIC));
            continue;
        }
        if (pending != LogicOperator::None) throw std::runtime_error("an operator joins nothing");
        if (record->hasValue(VID_RULE_INDEX)) {
            lights.push_back({record->getUtf8String(VID_NAME), {}});
            mask = record->getInteger(VID_BITMASK_64);
            continue;
        }
        // Bits outside the mask of the rule are dropped: with rule mask 4, a state for LEDs 2 and
        // 5 lights just LED 2.
        for (int led = 0; led < 64 && holds && record->hasValue(VID_STATE_INDEX); ++led)
            if ((record->getInteger(VID_BITMASK_64) & mask) >> led & 1)
                lights.back().second.emplace(led, record->getInteger(VID_FILL_COLOUR));
    }
    return lights;
}
