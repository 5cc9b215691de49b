/*
 * Answers what an operator is called, how tightly it binds and how many operands it takes. The
 * three public functions share one constant table, which factsOf() searches for the row of the
 * operator. An operator without a row gets a substitute row, so a name and an operand count can be
 * given for any value, whereas GetPrecedenceOf() throws if the row has no precedence.
 */
#include "maths/math_op.h"

#include <algorithm>
#include <iterator>

#include "maths/math_errors.h"

namespace qtr {

namespace {

// Marks a missing precedence. It must stay outside the range of real ones, which begins at 0 for
// operands.
constexpr int noOperator = -1;

// In `operands`, -1 means that the operator itself doesn't fix a count, which is unrelated to
// `noOperator` in `precedence`.
struct Facts {
    MathOp op;
    std::string_view text;
    int precedence;
    int operands;
};

// Rows are found by their `op`, so their order is free, but a new operator needs a row to get more
// than the substitute. Lower precedences bind first: in "1 + 2 * 3", Multiply has 3 and Add has 4,
// so the product comes first. Operators with equal numbers, such as "*" and "**", aren't ranked by
// this table.
constexpr Facts table[] = {
    {MathOp::None, "INVALID", 0, -1},
    {MathOp::Negate, "Symbol", 2, 1},
    {MathOp::LogicalNot, "!", 2, 1},
    {MathOp::BitwiseNot, "~", 2, 1},
    {MathOp::Add, "+", 4, 2},
    {MathOp::Subtract, "-", 4, 2},
    {MathOp::Multiply, "*", 3, 2},
    {MathOp::Divide, "/", 3, 2},
    {MathOp::ShiftLeft, "<<", 5, 2},
    {MathOp::ShiftRight, ">>", 5, 2},
    {MathOp::Modulo, "%", 3, 2},
    {MathOp::Power, "**", 3, 2},
    {MathOp::BitwiseAnd, "&", 8, 2},
    {MathOp::BitwiseOr, "|", 10, 2},
    {MathOp::BitwiseXor, "^", 9, 2},
    {MathOp::LogicalAnd, "&&", 11, 2},
    {MathOp::LogicalOr, "||", 12, 2},
    {MathOp::Equal, "==", 7, 2},
    {MathOp::NotEqual, "!=", 7, 2},
    {MathOp::Greater, ">", 6, 2},
    {MathOp::Less, "<", 6, 2},
    {MathOp::GreaterEqual, ">=", 6, 2},
    {MathOp::LessEqual, "<=", 6, 2},
    {MathOp::PushInt, "Integer", 0, 0},
    {MathOp::PushUInt, "Unsigned Integer", 0, 0},
    {MathOp::PushF64, "Real Number", 0, 0},
    {MathOp::PushChannelName, "Channel", 0, 0},
    {MathOp::PushChannel, "Symbol", 0, 0},
    {MathOp::ConvertUnitsUnresolved, "Symbol", 1, 1},
    {MathOp::PushVariable, "Variable", 0, 0},
    {MathOp::PushInputVariable, "Input Variable", 0, 0},
    {MathOp::Call, "Function Call", 1, -1},
    {MathOp::MultiplyConst, "Symbol", 3, 1},
    {MathOp::AddConst, "Symbol", 4, 1},
    {MathOp::SubtractFromConst, "Symbol", 4, 1},
    {MathOp::DivideConst, "Symbol", 3, 1},
    {MathOp::Assign, "=", 14, 2},
    {MathOp::AddAssign, "+=", 14, 2},
    {MathOp::SubtractAssign, "-=", 14, 2},
    {MathOp::MultiplyAssign, "*=", 14, 2},
    {MathOp::DivideAssign, "/=", 14, 2},
    {MathOp::ShiftLeftAssign, "<<=", 14, 2},
    {MathOp::ShiftRightAssign, ">>=", 14, 2},
    {MathOp::ModuloAssign, "%=", 14, 2},
    {MathOp::AndAssign, "&=", 14, 2},
    {MathOp::OrAssign, "|=", 14, 2},
    {MathOp::XorAssign, "^=", 14, 2},
    {MathOp::ConvertUnits, "Symbol", 1, 1},
    {MathOp::ConvertUnitsByLayer, "Symbol", 1, 1},
    {MathOp::EnterLayer, "layer", 1, 1},
    {MathOp::LeaveLayer, "Symbol", 1, 0},
    {MathOp::Expression, "Expression", noOperator, -1},
    {MathOp::OpenParen, "(", noOperator, -1},
    {MathOp::CloseParen, ")", noOperator, -1},
    {MathOp::Comma, ",", noOperator, -1},
    {MathOp::Comment, "Comment", noOperator, -1},
    {MathOp::Identifier, "Identifier", noOperator, -1},
    {MathOp::SingleQuotedString, "Single Quoted String", noOperator, -1},
    {MathOp::DoubleQuotedString, "Double Quoted String", noOperator, -1},
    {MathOp::Colon, ":", noOperator, -1},
    {MathOp::Semicolon, ";", noOperator, -1},
    {MathOp::Question, "?", noOperator, -1},
};

Facts factsOf(MathOp op) {
    const Facts* const found = std::ranges::find(table, op, &Facts::op);
    // Error, Stop and End have no row and end up here. They are called "Symbol" in messages, and
    // asking for their precedence throws.
    return found == std::end(table) ? Facts{op, "Symbol", noOperator, -1} : *found;
}

} // namespace

std::string_view nameOf(MathOp op) {
    return factsOf(op).text;
}

int GetPrecedenceOf(MathOp op) {
    const int precedence = factsOf(op).precedence;
    if (precedence == noOperator) throw MathVMException("GetPrecedenceOf: operator not handled");
    return precedence;
}

int operandCount(MathOp op) {
    return factsOf(op).operands;
}

} // namespace qtr
