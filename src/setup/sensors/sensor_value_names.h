#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "framework/base/string.h"

// Settings of sensors that setups store as numbers. XML files mostly contain their names, and users see names
// in their own language. Setups may contain unknown numbers.

/// The comparison of a channel with a limit.
enum class Comparator : uint8_t { Less = 1, Greater, Equal, NotEqual, LessEqual, GreaterEqual };

struct ComparisonOperatorInfo {
    Comparator code;
    const char* fileName;
    const char* symbol;
    const char* name; ///< in English
};
/// Returns all operators in the order of their codes.
std::span<const ComparisonOperatorInfo> comparisonOperators();

/// Return the texts for users. Empty for unknown numbers.
quor::String comparisonOperatorSymbol(Comparator comparator);
quor::String comparisonOperatorName(Comparator comparator);
/// Returns false for an unknown comparator.
bool compareByOperator(double value, Comparator comparator, double limit);

/// The operator between two conditions, or between the inputs of a logic channel.
enum class LogicOperator : uint8_t { None, And, Or, Nor, Xor, Not };

/// Return the texts for users. Empty for unknown numbers.
quor::String logicOperatorName(LogicOperator logic);
quor::String logicOperatorDescription(LogicOperator logic);

/// What a filter computes from a period's values.
enum class RollingModifier : uint16_t { Maximum, Minimum, Average, Hold };

/// When a reset source resets its filter.
enum class FilterResetTrigger : uint16_t { RisingEdge, FallingEdge, LevelOn, LevelOff, AnyEdge };
/// Returns the text for users. Empty for unknown numbers.
quor::String filterResetTriggerName(FilterResetTrigger trigger);

// Convert between values and their names in XML files. Reading returns nothing for an unknown name.

quor::String comparatorToText(Comparator comparator);
std::optional<Comparator> comparatorFromText(const quor::String& text);
quor::String logicToText(LogicOperator logic);
std::optional<LogicOperator> logicFromText(const quor::String& text);
quor::String rollingModifierToText(RollingModifier modifier);
std::optional<RollingModifier> rollingModifierFromText(const quor::String& text);
quor::String resetTriggerToText(FilterResetTrigger trigger);
/// Also accepts names in the user's language, which older files contain.
std::optional<FilterResetTrigger> resetTriggerFromText(const quor::String& text);
