/*
 * Writes a stored operator list as script text in two ways. scriptText() joins the words of the
 * entries in their stored order, while scriptTextFromTree() parses the list first and lets the
 * resulting formula write itself.
 */
#include "maths/math_operator_list.h"

#include "maths/operator_list_parser.h"
#include "maths/setup_script.h"

namespace qtr {

namespace {

/// Returns the text of an entry; empty for an unknown code.
std::string wordOfEntry(const MathOperatorEntry& entry, const quor::StringList& channelNames) {
    using enum DisplayOperator;
    // Inputs and numbers come first because their words depend on the entry's data, not just on
    // its code.
    if (entry.isInput()) return scriptOfInput(entry.inputIndex(), channelNames);
    if (entry.code == Number) return scriptOfNumber(entry.constant);
    if (const std::string_view sign = signOf(entry.code); !sign.empty()) return std::string(sign);
    const DisplayFunction* const function = findDisplayFunction(entry.code);
    return function ? std::string(function->name) : std::string();
}

bool isBlankBetween(DisplayOperator before, DisplayOperator code) {
    using enum DisplayOperator;
    if (before == OpenParen || code == CloseParen || code == Comma) return false;
    // A function name touches its parenthesis, as in "f(a, b)". Pi and Power are excluded, so a
    // parenthesis behind them is set apart.
    const bool isCall = code == OpenParen && findDisplayFunction(before) && before != Pi && before != Power;
    return !isCall;
}

} // namespace

quor::String MathOperatorList::scriptText() const {
    std::string text;
    DisplayOperator before = DisplayOperator::Nothing;
    for (const MathOperatorEntry& entry : entries) {
        const std::string word = wordOfEntry(entry, channelNames);
        // An unknown code has an empty word and adds no blank of its own.
        if (!word.empty() && !text.empty() && isBlankBetween(before, entry.code)) text += ' ';
        text += word;
        before = entry.code;
    }
    return text;
}

quor::String MathOperatorList::scriptTextFromTree() const {
    return parseOperatorList(*this).toScript(channelNames);
}

} // namespace qtr
