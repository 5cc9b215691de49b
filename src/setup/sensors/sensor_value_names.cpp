/*
 * Converts sensor settings between their stored numbers, their names in XML files and the texts
 * that users see, and evaluates comparisons with a limit. Each setting has a constant table, and
 * the templates below work on every table whose rows have a code and a fileName. Setups may hold
 * numbers without a row, so each conversion has a result for a failed search: an empty text or
 * "unknown" when writing, and nothing when reading.
 */
#include "setup/sensors/sensor_value_names.h"

#include <algorithm>
#include <iterator>

#include "framework/base/translate.h"

using quor::String;

namespace {

// The rows must stay in the order of the codes, since comparisonOperators hands out this table and
// promises that order. The symbols are also accepted when files are read.
constexpr ComparisonOperatorInfo comparatorTable[] = {
    {Comparator::Less, "Less", "<", "Less than"},
    {Comparator::Greater, "Greater", ">", "Greater than"},
    {Comparator::Equal, "Equal", "=", "Equal to"},
    {Comparator::NotEqual, "NotEqual", "<>", "Not equal to"},
    {Comparator::LessEqual, "LessEqual", "<=", "Less than or equal to"},
    {Comparator::GreaterEqual, "GreaterEqual", ">=", "Greater than or equal to"},
};

struct LogicOperatorInfo {
    LogicOperator code;
    const char* fileName;
    const char* name;        // for users of any language
    const char* description; // in English
};
// None has a file name but no text for users. logicOperatorName therefore returns an empty string
// for None and for an unknown number alike, while logicToText tells them apart as "None" and
// "unknown".
constexpr LogicOperatorInfo logicTable[] = {
    {LogicOperator::None, "None", "", ""},
    {LogicOperator::And, "And", "AND", "True if inputs A AND B are true"},
    {LogicOperator::Or, "Or", "OR", "True if inputs A OR B are true"},
    {LogicOperator::Nor, "Nor", "NOR", "True if neither inputs A OR B are true"},
    {LogicOperator::Xor, "Xor", "XOR", "True if only one of inputs A or B are true"},
    {LogicOperator::Not, "Not", "NOT", "True if input is false"},
};

struct RollingModifierInfo {
    RollingModifier code;
    const char* fileName;
};
constexpr RollingModifierInfo rollingModifierTable[] = {
    {RollingModifier::Maximum, "max"},
    {RollingModifier::Minimum, "min"},
    {RollingModifier::Average, "avg"},
    {RollingModifier::Hold, "hold"},
};

struct ResetTriggerInfo {
    FilterResetTrigger code;
    const char* fileName; // also shown to users, in their language
};
// Each text is both the name in files and the source text for the translation, so a new spelling
// affects the reading of existing files as well as what users see.
constexpr ResetTriggerInfo resetTriggerTable[] = {
    {FilterResetTrigger::RisingEdge, "Rising Edge"}, {FilterResetTrigger::FallingEdge, "Falling Edge"},
    {FilterResetTrigger::LevelOn, "Level: ON"},      {FilterResetTrigger::LevelOff, "Level: OFF"},
    {FilterResetTrigger::AnyEdge, "Any Edge"},
};

// Returns the row for a code, or null if the number has none. The pointer leads into a constant
// table and stays valid.
template <class Info, size_t size, class Code>
const Info* findInfo(const Info (&table)[size], Code code) {
    const Info* const found = std::ranges::find(table, code, &Info::code);
    return found == std::end(table) ? nullptr : found;
}

/// Returns one of the texts for a number. Empty for unknown numbers.
template <class Info, size_t size, class Code>
const char* textOf(const Info (&table)[size], Code code, const char* Info::* text) {
    const Info* const info = findInfo(table, code);
    return info ? info->*text : "";
}

// "unknown" is no row's file name, so reading it back gives nothing: a number without a row is
// lost on the way through an XML file.
template <class Info, size_t size, class Code>
String toFileName(const Info (&table)[size], Code code) {
    const Info* const info = findInfo(table, code);
    return info ? info->fileName : "unknown";
}

// Ignores case and surrounding blanks, so " lessequal " gives LessEqual and "MAX" gives Maximum.
// The rest must match in full.
template <class Info, size_t size>
std::optional<decltype(Info::code)> fromFileName(const Info (&table)[size], const String& text) {
    const String wanted = String::fromTrimmed(text).lower();
    const Info* const found = std::ranges::find_if(
        table, [&](const Info& info) { return String(info.fileName).lower() == wanted; });
    return found == std::end(table) ? std::nullopt : std::optional(found->code);
}

} // namespace

std::span<const ComparisonOperatorInfo> comparisonOperators() {
    return comparatorTable;
}

String comparisonOperatorSymbol(Comparator comparator) {
    return textOf(comparatorTable, comparator, &ComparisonOperatorInfo::symbol);
}

String comparisonOperatorName(Comparator comparator) {
    return quor::translate(textOf(comparatorTable, comparator, &ComparisonOperatorInfo::name));
}

// Compares exactly, without a tolerance: 0.1 + 0.2 isn't Equal to 0.3. If either number is NaN,
// only NotEqual is true. The last line is reached just for numbers outside the enumeration, as
// each enumerator returns from its case.
bool compareByOperator(double value, Comparator comparator, double limit) {
    switch (comparator) {
        case Comparator::Less:
            return value < limit;
        case Comparator::Greater:
            return value > limit;
        case Comparator::Equal:
            return value == limit;
        case Comparator::NotEqual:
            return value != limit;
        case Comparator::LessEqual:
            return value <= limit;
        case Comparator::GreaterEqual:
            return value >= limit;
    }
    return false;
}

String logicOperatorName(LogicOperator logic) {
    return textOf(logicTable, logic, &LogicOperatorInfo::name);
}

String logicOperatorDescription(LogicOperator logic) {
    return quor::translate(textOf(logicTable, logic, &LogicOperatorInfo::description));
}

String filterResetTriggerName(FilterResetTrigger trigger) {
    return quor::translate(textOf(resetTriggerTable, trigger, &ResetTriggerInfo::fileName));
}

String comparatorToText(Comparator comparator) {
    return toFileName(comparatorTable, comparator);
}

// Tries the symbols first and then the names, so both "<=" and "LessEqual" give LessEqual. Symbols
// are compared as a whole, so "<" can't match the beginning of "<=".
std::optional<Comparator> comparatorFromText(const String& text) {
    const String symbol = String::fromTrimmed(text);
    for (const ComparisonOperatorInfo& info : comparatorTable)
        if (symbol == info.symbol) return info.code;
    return fromFileName(comparatorTable, text);
}

String logicToText(LogicOperator logic) {
    return toFileName(logicTable, logic);
}

std::optional<LogicOperator> logicFromText(const String& text) {
    return fromFileName(logicTable, text);
}

String rollingModifierToText(RollingModifier modifier) {
    return toFileName(rollingModifierTable, modifier);
}

std::optional<RollingModifier> rollingModifierFromText(const String& text) {
    return fromFileName(rollingModifierTable, text);
}

// Writes the English text in whatever language the user works. An unknown number gives an empty
// string here, not "unknown" as with the other settings.
String resetTriggerToText(FilterResetTrigger trigger) {
    return textOf(resetTriggerTable, trigger, &ResetTriggerInfo::fileName);
}

// The translated names are compared first, with their exact case, and then the English ones
// without regard to case. Only the current language is tried: a name that was written in a third
// language gives nothing.
std::optional<FilterResetTrigger> resetTriggerFromText(const String& text) {
    const String wanted = String::fromTrimmed(text);
    for (const ResetTriggerInfo& info : resetTriggerTable)
        if (filterResetTriggerName(info.code) == wanted) return info.code;
    return fromFileName(resetTriggerTable, text);
}
