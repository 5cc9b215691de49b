#pragma once

#include <optional>
#include <string_view>

namespace quor::parsers::lang_formula_a2l {

/// The tokens of formulas, the instructions that they are compiled to, and the kinds of their values.
enum class Symbol {
    Undefined,
    EndInclude,
    Comment,
    IntLiteral,
    DoubleLiteral,
    StringLiteral,
    Identifier,
    OPERATOR_MIN,
    BRACKET_OPERATOR_MIN,
    LeftParen,
    RightParen,
    BRACKET_OPERATOR_MAX,
    ShiftRight,
    ShiftLeft,
    LogicalAnd,
    LogicalOr,
    LeOp,
    GeOp,
    EqOp,
    NeOp,
    Comma,
    Colon,
    And,
    Bang,
    Minus,
    Plus,
    Star,
    Slash,
    Percent,
    LtOp,
    GtOp,
    Xor,
    BitOr,
    Question,
    OPERATOR_MAX,
    KEYWORD_MIN,
    Sysc,
    OptionReference,
    TableReference,
    MapReference,
    ChannelReference,
    EcuStringReference,
    Exists,
    KEYWORD_MAX,
    FunctionCall,
    InputVariable,
    ObjectReference,
    Negate,
    LogicalNot,
    Number,
    Expression,
    ArgumentList,
    JumpIfZero,
    Jump,
    LAST,
};

struct SymbolFacts {
    Symbol symbol;
    std::string_view name;      ///< the name in messages
    std::string_view text = {}; ///< the text of an operator or a keyword
    int precedence = 0;         ///< for operators between two values; the highest is evaluated first
};

const SymbolFacts& factsOf(Symbol symbol);
inline std::string_view formulaSymbolName(Symbol symbol) {
    return factsOf(symbol).name;
}
std::optional<Symbol> findKeyword(std::string_view word);
/// Returns the longest operator with which the text begins.
std::optional<Symbol> operatorAt(std::string_view text);

} // namespace quor::parsers::lang_formula_a2l

namespace quorcom {
using FormulaSymbol = quor::parsers::lang_formula_a2l::Symbol;
}
