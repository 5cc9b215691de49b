#pragma once

#include <string_view>

namespace qtr {

/// The words and signs of a script, and the instructions to which it is compiled.
enum class MathOp {
    None, ///< the end of a script, or an invalid character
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
    Expression = 63, ///< only for messages about a missing expression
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

/// The limit for nested parentheses, calls and signs, in scripts and in stored formulas.
inline constexpr int deepestNesting = 1000;

/// Returns the sign of an operator, or the name that messages use.
std::string_view nameOf(MathOp op);
/// Returns the precedence of an operator. The lowest number is evaluated first. An operand has 0. Throws
/// MathVMException for anything else.
int GetPrecedenceOf(MathOp op);
/// Returns the number of operands; -1 for calls, and for signs that aren't operators.
int operandCount(MathOp op);

} // namespace qtr
