#pragma once

#include <optional>
#include <vector>

#include "setup/model/setup_item.h"
#include "setup/sensors/sensor_value_names.h"

/// One comparison in the logic of an LED rule's condition. Terms are evaluated from the first to the last,
/// without precedence.
struct LEDLogicTerm {
    quor::RCPtr<SetupItem> channel;
    Comparator comparator{}; ///< 0 until one is chosen
    std::optional<double> limit;
    std::optional<double> tolerance;
    LogicOperator logic = LogicOperator::None; ///< joins the next term

    bool operator==(const LEDLogicTerm&) const = default;
};

using LEDLogicTerms = std::vector<LEDLogicTerm>;

/// The older format, which all displays know, keeps up to two terms without tolerances in the condition's own
/// values. The newer one has a child for each term.
bool hasLegacyTerms(const SetupItem& condition);
/// The older format has a first term at any time, and a second one when any of its values is stored.
LEDLogicTerms readLogicTerms(SetupItem& condition);
/// Writes what differs, in the older format whenever the terms fit it, and in the caller's step.
void writeLogicTerms(SetupItem& condition, const LEDLogicTerms& terms);
