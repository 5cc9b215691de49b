#pragma once

#include <string_view>

namespace qtr {

/// The words and signs of a script, and the steps of what it is compiled to.
enum class MathOp {
    None, ///< the end of a script, or what can't stand in one
    Error,
    Stop,
    Negate,
    LogicalNot,
    BitwiseNot,
    Add,
    Subtract,
    Multiply,
    Divide,
    ShiftLeft,
    ShiftRight,
    Modulo,
    Power,
    BitwiseAnd,
    BitwiseOr,
    BitwiseXor,
    LogicalAnd,
    LogicalOr,
    Equal,
    NotEqual,
    Greater,
    Less,
    GreaterEqual,
    LessEqual,
    PushInt,
    PushUInt,
    PushF64,
    PushChannelName,
    PushChannel,
    ConvertUnitsUnresolved,
    PushVariable,
    PushInputVariable,
    Call,
    MultiplyConst,
    AddConst,
    SubtractFromConst,
    DivideConst,
    Assign,
    AddAssign,
    SubtractAssign,
    MultiplyAssign,
    DivideAssign,
    ShiftLeftAssign,
    ShiftRightAssign,
    ModuloAssign,
    AndAssign,
    OrAssign,
    XorAssign,
    ConvertUnits,
    ConvertUnitsByLayer,
    EnterLayer,
    LeaveLayer,
    End,
    Expression = 63, ///< names what is missing; no word is one
    OpenParen,
    CloseParen,
    Comma,
    Comment,
    Identifier,
    SingleQuotedString,
    DoubleQuotedString,
    Colon,
    Semicolon,
    Question,
};

/// How deep parentheses, calls and signs may stand in one another, in a script as in a stored formula.
inline constexpr int deepestNesting = 1000;

/// As messages call it.
std::string_view nameOf(MathOp op);
/// How loosely an operator binds: 1 binds tightest, an operand has 0. Throws MathVMException for what is
/// neither.
int GetPrecedenceOf(MathOp op);
/// The number of operands, or -1 for what has none or brings its own number.
int operandCount(MathOp op);

} // namespace qtr
