#pragma once

#include <optional>
#include <vector>

#include "setup/model/setup_item.h"
#include "setup/sensors/sensor_value_names.h"

/// A channel that a setup refers to and doesn't have.
struct LostChannel {
    uint16_t tid = 0;
    quor::String name;

    bool operator==(const LostChannel&) const = default;
};

/// Whether a tolerance means something to it. None asks whether the channel is on.
bool takesTolerance(Comparator comparator);

/// One comparison of a condition: of an LED rule, or of a logic channel.
struct LogicTerm {
    quor::RCPtr<SetupItem> channel;
    Comparator comparator{}; ///< 0 until one is chosen
    std::optional<double> limit;
    std::optional<double> tolerance;
    LogicOperator logic = LogicOperator::None; ///< joins the next term
    std::optional<LostChannel> lostChannel{};  ///< in place of the channel

    bool operator==(const LogicTerm&) const = default;

    /// Whether a value meets it. Without a comparator, it asks whether the channel is on.
    bool isMet(double value) const;
};

using LogicTerms = std::vector<LogicTerm>;

/// Nothing unless there is a reference that leads nowhere, be it over stages.
std::optional<LostChannel> findLostChannel(const SetupItem& item, uint16_t number);

/// As tables show it; empty for nothing.
quor::String lostChannelText(const std::optional<LostChannel>& lost);

/// Those of a logic channel, a term for each condition. One without an input has lost it.
LogicTerms readLogicChannelTerms(const SetupItem& channel);

/// What a display has to evaluate, from the first term to the last and without precedence: terms that have
/// channels, are complete, and say the same. A term that has lost its channel never holds, nor does what no
/// channel decides. A term without any is a row that was never filled in, and doesn't count. The one without
/// an operator is the last.
///
/// Answers no terms for a condition that always holds, since none was ever filled in, and nothing for one
/// that never does.
std::optional<LogicTerms> evaluatedTerms(const LogicTerms& terms);
