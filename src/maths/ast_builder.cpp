/*
 * Builds an expression tree on the stack of a `MathAst`, in the order in which a script's parts
 * arrive. Each operator or call takes its operands off the stack and pushes one node in their
 * place. Comparisons and logic are put together from arithmetic, absolute value, minimum and
 * maximum by the table `emulations`, which `emitOperator` and `emitCall` prefer to a display's own
 * functions. After an error, a 0 is usually pushed instead, so that the rest of the script can
 * still be read and its errors found.
 */
#include "maths/ast_builder.h"

#include <algorithm>
#include <iterator>
#include <limits>

#include "framework/base/translate.h"

namespace qtr::VelmoraMath {

namespace {

using Nodes = std::vector<AstNode>;

AstNode number(double value) {
    return AstNode::ofNumber(value);
}

/// Returns a list of nodes. A list in braces would have to copy the nodes.
template <class... Node>
Nodes listOf(Node... nodes) {
    Nodes list;
    list.reserve(sizeof...(nodes));
    (list.push_back(std::move(nodes)), ...);
    return list;
}

AstNode operator-(AstNode left, AstNode right) {
    return AstNode::ofOperator(MathOp::Subtract, listOf(std::move(left), std::move(right)));
}
AstNode operator+(AstNode left, AstNode right) {
    return AstNode::ofOperator(MathOp::Add, listOf(std::move(left), std::move(right)));
}
AstNode operator*(AstNode left, AstNode right) {
    return AstNode::ofOperator(MathOp::Multiply, listOf(std::move(left), std::move(right)));
}

AstNode called(DisplayOperator function, Nodes arguments) {
    return AstNode::ofCall(*findDisplayFunction(function), std::move(arguments));
}
AstNode absolute(AstNode value) {
    return called(DisplayOperator::Absolute, listOf(std::move(value)));
}
AstNode smaller(AstNode left, AstNode right) {
    return called(DisplayOperator::Minimum, listOf(std::move(left), std::move(right)));
}
AstNode larger(AstNode left, AstNode right) {
    return called(DisplayOperator::Maximum, listOf(std::move(left), std::move(right)));
}

/// The arguments of an emulated function. Each can be taken once.
struct Arguments {
    AstNode operator[](size_t index) { return std::move(nodes[index]); }

    Nodes nodes;
};

/// Moves every value except 0 beyond 1 or -1, so that limits can turn it into a truth value.
AstNode enlarged(AstNode value) {
    // In double arithmetic 0.001 becomes about 1.8e305, and 5 becomes infinity; both are limited
    // to 1 later, while 0 stays 0.
    return std::move(value) * number(std::numeric_limits<double>::max());
}

AstNode isPositive(AstNode value) {
    // 3 is limited to 1 from above, and -3 to 0 from below. 0 stays 0.
    return larger(smaller(enlarged(std::move(value)), number(1)), number(0));
}
AstNode isNotZero(AstNode value) {
    return smaller(absolute(enlarged(std::move(value))), number(1));
}
AstNode opposite(AstNode truth) {
    // Takes only 0 or 1: 1 gives 0, and 0 gives 1.
    return number(1) - std::move(truth);
}
AstNode limited(AstNode value, AstNode lowest, AstNode highest) {
    // The upper limit is applied last and so wins if the limits cross: 5 between 10 and 3 gives 3.
    return smaller(std::move(highest), larger(std::move(lowest), std::move(value)));
}
AstNode isApart(Arguments& of) {
    // For 10, 7 and 2 this is 3 - 2 = 1, so the values are apart. With a tolerance of 3 it is 0,
    // so a difference equal to the tolerance is still near.
    return isPositive(absolute(of[0] - of[1]) - of[2]);
}

AstNode signum(Arguments& of) {
    const auto limitedTo1 = [](AstNode value) {
        return smaller(larger(std::move(value), number(0)), number(1));
    };
    AstNode value = of[0];
    // The value is used twice, and a node can only be moved once, hence the clone. For -4 this
    // part is 0 and the part subtracted is 1, which gives -1.
    AstNode positive = limitedTo1(enlarged(value.clone()));
    return std::move(positive) - limitedTo1(std::move(value) * number(-std::numeric_limits<double>::max()));
}

// Is found by `op` for an operator in a script and by `name` for a call. Those with `MathOp::None`
// have no operator of their own.
struct Emulation {
    const char* name;
    MathOp op; ///< the operator with the same meaning
    size_t argumentCount;
    AstNode (*make)(Arguments& of);

    AstNode operator()(Nodes arguments) const {
        // `make` indexes without a check, so there must be exactly `argumentCount` arguments.
        // `emitOperator` takes that many, and `emitCall` compares the count first.
        Arguments of{std::move(arguments)};
        return make(of);
    }
};

// Comparisons that allow equality are the opposite of the reverse one: 2 >= 2 is 1 - (2 - 2 > 0),
// which is 1.
constexpr Emulation emulations[] = {
    {"sgn", MathOp::None, 1, signum},
    {"gt", MathOp::Greater, 2, [](Arguments& of) { return isPositive(of[0] - of[1]); }},
    {"ge", MathOp::GreaterEqual, 2, [](Arguments& of) { return opposite(isPositive(of[1] - of[0])); }},
    {"lt", MathOp::Less, 2, [](Arguments& of) { return isPositive(of[1] - of[0]); }},
    {"le", MathOp::LessEqual, 2, [](Arguments& of) { return opposite(isPositive(of[0] - of[1])); }},
    {"eq", MathOp::Equal, 2, [](Arguments& of) { return opposite(isNotZero(of[0] - of[1])); }},
    {"ne", MathOp::NotEqual, 2, [](Arguments& of) { return isNotZero(of[0] - of[1]); }},
    {"not", MathOp::LogicalNot, 1,
     [](Arguments& of) { return opposite(smaller(enlarged(absolute(of[0])), number(1))); }},
    {"near", MathOp::None, 3, [](Arguments& of) { return opposite(isApart(of)); }},
    {"not_near", MathOp::None, 3, isApart},
    {"clamp", MathOp::None, 3, [](Arguments& of) { return limited(of[0], of[1], of[2]); }},
    {"and", MathOp::LogicalAnd, 2,
     [](Arguments& of) { return limited(enlarged(absolute(of[0] * of[1])), number(0), number(1)); }},
    {"or", MathOp::LogicalOr, 2,
     [](Arguments& of) {
         // Adds absolute values, since 3 and -3 would otherwise cancel out to 0, which is false.
         return limited(enlarged(absolute(of[0]) + absolute(of[1])), number(0), number(1));
     }},
};

template <class Value>
const Emulation* findEmulation(Value Emulation::* field, const Value& value) {
    const auto found = std::ranges::find(emulations, value, field);
    return found == std::end(emulations) ? nullptr : found;
}

const Emulation* findEmulation(const quor::String& name) {
    // As a `std::string`, so that == compares the characters and not the addresses.
    const std::string text = name.toUtf8();
    const auto found =
        std::ranges::find_if(emulations, [&](const Emulation& each) { return each.name == text; });
    return found == std::end(emulations) ? nullptr : found;
}

bool isArithmetic(MathOp op) {
    return op == MathOp::Negate || op == MathOp::Add || op == MathOp::Subtract || op == MathOp::Multiply ||
           op == MathOp::Divide || op == MathOp::Power;
}

constexpr const char* namesAreRefused =
    "Channels may not be referenced by name.  Use argument variables (e.g. $1, $2...$N)";
constexpr const char* inputIsTooHigh =
    "Only function argument variables ($0, $1, $2...$N) from 0 to 64 are supported";

} // namespace

void AstBuilder::emitOperator(MathOp op) {
    if (op == MathOp::End) {
        if (ast.expressions().size() > 1)
            ast.addError(quor::translate("The script must be a single expression"));
        return;
    }
    if (op == MathOp::LeaveLayer) {
        ast.take(1); // drops the expression, for which `EnterLayer` has pushed a 0
        return;
    }
    const Emulation* const emulation = findEmulation(&Emulation::op, op);
    const size_t count = emulation ? emulation->argumentCount : size_t(std::max(operandCount(op), 0));
    // Taken even if the operator is then refused, so that the 0 pushed below replaces the
    // operands.
    Nodes operands = ast.take(count);
    if (emulation) {
        ast.push((*emulation)(std::move(operands)));
    } else if (isArithmetic(op)) {
        ast.push(AstNode::ofOperator(op, std::move(operands)));
    } else {
        ast.addError(quor::translate("Displays can't compute '%0'").arg(std::string(nameOf(op))).text());
        ast.push(number(0));
    }
}

void AstBuilder::emitReal(double value) {
    ast.push(number(value));
}

void AstBuilder::emitChannel(const quor::String& name, ScriptRange place) {
    if (!ast.allowsChannelNames) ast.addError(quor::translate(namesAreRefused), place);
    ast.push(AstNode::ofChannel(name));
}

void AstBuilder::emitUnits(const quor::String& units, ScriptRange place) {
    ast.addError(quor::translate("Unit expressions are not supported: [%0]").arg(units).text(), place);
}

void AstBuilder::emitVariable(const quor::String&, ScriptRange place) {
    ast.addError(quor::translate("Only function argument variables ($0, $1, $2...$N) are supported"), place);
    ast.push(number(0));
}

void AstBuilder::emitInputVariable(std::uint64_t index, ScriptRange place) {
    // Is tested before the cast, which could otherwise wrap a huge index to a valid one.
    if (index < MathAst::mostInputs) return ast.push(AstNode::ofInput(unsigned(index)));
    ast.addError(quor::translate(inputIsTooHigh), place);
    ast.push(number(0));
}

void AstBuilder::emitCall(const quor::String& name, int argumentCount, ScriptRange place) {
    Nodes arguments = ast.take(size_t(argumentCount));
    const Emulation* const emulation = findEmulation(name);
    const DisplayFunction* const function = findDisplayFunction(name.toUtf8());
    // An emulation goes before a display function of the same name. The 0 for an unknown name is
    // never compared, as that case is handled first.
    const int fewest = emulation ? int(emulation->argumentCount) : function ? function->fewestArguments : 0;
    const int most = emulation ? fewest : function ? function->mostArguments : 0;
    // Scripts in older setups have the number first.
    if (function && function->hasNumberFirst && argumentCount == 2 && arguments[0].isConstant() &&
        !arguments[1].isConstant())
        std::swap(arguments[0], arguments[1]);
    if (!emulation && !function) {
        ast.addError(quor::translate("Undefined function: %0").arg(name).text(), place);
        ast.push(number(0));
    } else if (argumentCount < fewest || argumentCount > most) {
        ast.addError(quor::translate("Function %0 requires %1 argument(s)").arg(name).arg(fewest).text(),
                     place);
        ast.push(number(0));
    } else if (emulation) {
        ast.push((*emulation)(std::move(arguments)));
    } else if (function->hasNumberFirst && argumentCount == 2 && !arguments[1].isConstant()) {
        // Is reached only if neither argument is a constant, since the swap above has already
        // turned (2, $1) into ($1, 2).
        ast.addError(quor::translate("The last argument of %0 has to be a constant").arg(name).text(), place);
        ast.push(number(0));
    } else {
        ast.push(AstNode::ofCall(*function, std::move(arguments)));
    }
}

void AstBuilder::emitConstant(const quor::String& name, ScriptRange place) {
    const MathConstant* const constant = findConstant(builtInConstants(), name);
    if (!constant) ast.addError(quor::translate("Undefined constant: '%0'.").arg(name).text(), place);
    // An unknown constant still pushes a 0, as an operator after it needs an operand.
    emitReal(constant ? std::visit([](auto value) { return double(value); }, constant->value) : 0);
}

} // namespace qtr::VelmoraMath
