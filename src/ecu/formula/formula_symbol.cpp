/*
 * Keeps the name, text and precedence of each formula symbol in one constant table, with the
 * enumerator as the index. factsOf() therefore needs no search, and a check at compile time keeps
 * the table in the order of the enumeration. Markers such as KEYWORD_MIN and KEYWORD_MAX bound the
 * parts that findKeyword() and operatorAt() search, so a new keyword or operator has to stand
 * between its markers.
 */
#include "ecu/formula/formula_symbol.h"

#include <algorithm>
#include <span>

namespace quor::parsers::lang_formula_a2l {

namespace {

using enum Symbol;

// A higher precedence binds tighter: 2 + 3 * 4 is 14, as Star has 10 and Plus 9. Symbols with 0
// don't join two values.
constexpr SymbolFacts symbols[] = {
    {Undefined, "Undefined"},
    {EndInclude, "EndInclude"},
    {Comment, "Comment"},
    {IntLiteral, "IntLiteral"},
    {DoubleLiteral, "DoubleLiteral"},
    {StringLiteral, "StringLiteral"},
    {Identifier, "Identifier"},
    {OPERATOR_MIN, "OPERATOR_MIN"},
    {BRACKET_OPERATOR_MIN, "BRACKET_OPERATOR_MIN"},
    {LeftParen, "LeftParen", "("},
    {RightParen, "RightParen", ")"},
    {BRACKET_OPERATOR_MAX, "BRACKET_OPERATOR_MAX"},
    // Operators of two characters have to come before those of one, as the first match counts.
    {ShiftRight, "ShiftRight", ">>", 8},
    {ShiftLeft, "ShiftLeft", "<<", 8},
    {LogicalAnd, "LogicalAnd", "&&", 2},
    {LogicalOr, "LogicalOr", "||", 1},
    {LeOp, "LeOp", "<=", 7},
    {GeOp, "GeOp", ">=", 7},
    {EqOp, "EqOp", "==", 6},
    {NeOp, "NeOp", "!=", 6},
    {Comma, "Comma", ","},
    {Colon, "Colon", ":"},
    {And, "And", "&", 5},
    {Bang, "Bang", "!"},
    {Minus, "Minus", "-", 9},
    {Plus, "Plus", "+", 9},
    {Star, "Star", "*", 10},
    {Slash, "Slash", "/", 10},
    {Percent, "Percent", "%", 10},
    {LtOp, "LtOp", "<", 7},
    {GtOp, "GtOp", ">", 7},
    {Xor, "Xor", "^", 4},
    {BitOr, "BitOr", "|", 3},
    {Question, "Question", "?"},
    {OPERATOR_MAX, "OPERATOR_MAX"},
    {KEYWORD_MIN, "KEYWORD_MIN"},
    {Sysc, "Sysc", "sysc"},
    {OptionReference, "OptionReference", "option"},
    {TableReference, "TableReference", "table"},
    {MapReference, "MapReference", "map"},
    {ChannelReference, "ChannelReference", "channel"},
    {EcuStringReference, "EcuStringReference", "ecu_string"},
    {Exists, "Exists", "exists"},
    {KEYWORD_MAX, "KEYWORD_MAX"},
    {FunctionCall, "FunctionCall"},
    {InputVariable, "InputVariable"},
    {ObjectReference, "ObjectReference"},
    {Negate, "Negate"},
    {LogicalNot, "LogicalNot"},
    {Number, "Number"},
    {Expression, "Expression"},
    {ArgumentList, "ArgumentList"},
    {JumpIfZero, "JumpIfZero"},
    {Jump, "Jump"},
    {LAST, "LAST"},
};
// The size reveals an entry missing at the end, and the comparison of addresses one that is
// missing or swapped further up.
static_assert(std::size(symbols) == size_t(LAST) + 1 &&
              std::ranges::all_of(symbols, [](const SymbolFacts& each) {
                  return &each == symbols + int(each.symbol);
              }));

// Both markers are left out of the result.
std::span<const SymbolFacts> between(Symbol before, Symbol behind) {
    return {symbols + int(before) + 1, symbols + int(behind)};
}

} // namespace

const SymbolFacts& factsOf(Symbol symbol) {
    return symbols[size_t(symbol)];
}

std::optional<Symbol> findKeyword(std::string_view word) {
    for (const SymbolFacts& each : between(KEYWORD_MIN, KEYWORD_MAX))
        if (each.text == word) return each.symbol;
    return std::nullopt;
}

std::optional<Symbol> operatorAt(std::string_view text) {
    // The bracket markers lie in this range without a text. Every string starts with an empty one,
    // so they would match first if they weren't skipped. For "<=5", LeOp is found before LtOp is
    // reached.
    for (const SymbolFacts& each : between(OPERATOR_MIN, OPERATOR_MAX))
        if (!each.text.empty() && text.starts_with(each.text)) return each.symbol;
    return std::nullopt;
}

} // namespace quor::parsers::lang_formula_a2l
