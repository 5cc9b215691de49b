#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "framework/base/string.h"

// What sensors are set to by number in setups, by name in XML files, and by a name in their own language for
// users. Setups may hold numbers without a name.

/// How a condition compares a channel with its limit.
enum class Comparator : uint8_t { Less = 1, Greater, Equal, NotEqual, LessEqual, GreaterEqual };

struct ComparisonOperatorInfo {
    Comparator code;
    const char* fileName;
    const char* symbol;
    const char* name; ///< in English
};
/// In the order of their codes.
std::span<const ComparisonOperatorInfo> comparisonOperators();

/// For users; both are empty for a number without a name.
quor::String comparisonOperatorSymbol(Comparator comparator);
quor::String comparisonOperatorName(Comparator comparator);
/// False for a number without a name.
bool compareByOperator(double value, Comparator comparator, double limit);

/// What joins a condition to the next one, and the inputs of a logic channel.
enum class LogicOperator : uint8_t { None, And, Or, Nor, Xor, Not };

struct LogicOperatorInfo {
    LogicOperator code;
    const char* fileName;
    const char* name;        ///< for users of any language; none for LogicOperator::None
    const char* description; ///< in English
};
/// In the order of their codes, without LogicOperator::None.
std::span<const LogicOperatorInfo> logicOperators();

/// For users; both are empty for a number without a name.
quor::String logicOperatorName(LogicOperator logic);
quor::String logicOperatorDescription(LogicOperator logic);

/// What a filter gives for the values of a period.
enum class RollingModifier : uint16_t { Maximum, Minimum, Average, Hold };

/// When the reset source of a filter resets it.
enum class FilterResetTrigger : uint16_t { RisingEdge, FallingEdge, LevelOn, LevelOff, AnyEdge };
/// For users; empty for a number without a name.
quor::String filterResetTriggerName(FilterResetTrigger trigger);

// The names in XML files. Reading passes over white space around a name and over the case of letters. Nothing
// has a text that is no name.

quor::String comparatorToText(Comparator comparator);
std::optional<Comparator> comparatorFromText(const quor::String& text);
quor::String logicToText(LogicOperator logic);
std::optional<LogicOperator> logicFromText(const quor::String& text);
quor::String rollingModifierToText(RollingModifier modifier);
std::optional<RollingModifier> rollingModifierFromText(const quor::String& text);
quor::String resetTriggerToText(FilterResetTrigger trigger);
/// Also knows the names in the user's language: older files have them in that of their writer.
std::optional<FilterResetTrigger> resetTriggerFromText(const quor::String& text);
