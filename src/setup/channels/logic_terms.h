#pragma once

#include <optional>
#include <vector>

#include "setup/model/setup_item.h"
#include "setup/sensors/sensor_value_names.h"
#include "setup/store/reference_labels.h"

/// A missing channel that an item of the setup still refers to.
struct LostChannel {
    uint16_t tid = 0;
    quor::String name;

    bool operator==(const LostChannel&) const = default;
};

/// True if the comparator can have a tolerance.
bool takesTolerance(Comparator comparator);

/// A comparison in the condition of an LED rule or of a logic channel.
struct LogicTerm {
    quor::RCPtr<SetupItem> channel;
    Comparator comparator{}; ///< 0 if none has been chosen
    std::optional<double> limit;
    std::optional<double> tolerance;
    LogicOperator logic = LogicOperator::None; ///< the operator between this term and the next one
    std::optional<LostChannel> lostChannel{};  ///< set if the channel is missing
    ReferenceLabels labels{};                  ///< of an LED rule's term, so that they move with it

    bool operator==(const LogicTerm&) const = default;

    /// True if a value meets the comparison. Without a comparator, true if the channel is on.
    bool isMet(double value) const;
};

using LogicTerms = std::vector<LogicTerm>;

/// Returns the missing channel to which a reference leads, or nothing if no channel is missing.
std::optional<LostChannel> findLostChannel(const SetupItem& item, uint16_t number);

/// Returns what tables show for a missing channel. Empty if there is none.
quor::String lostChannelText(const std::optional<LostChannel>& lost);

/// Returns a term for each condition of a logic channel.
LogicTerms readLogicChannelTerms(const SetupItem& channel);

/// Converts the terms of a condition for a display, which evaluates them without precedence. Terms with a
/// missing channel count as false.
///
/// Returns an empty list if no row was filled in: an LED rule is then always active. Returns std::nullopt if
/// the condition is never true.
std::optional<LogicTerms> evaluatedTerms(const LogicTerms& terms);
