/*
 * Builds formulas as trees on a stack, simplifies them and writes them as display entries or
 * script text. `take` removes operands so that they can be joined under a new node and pushed
 * again. `finish` then folds constants and gives named channels free input numbers; it has to run
 * before the formula is written, as channel nodes have no number until then. Both outputs share
 * one walk over the tree, which calls a writer for each piece and places the parentheses.
 */
#include "maths/math_ast.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>

#include "framework/base/translate.h"
#include "maths/math_errors.h"
#include "maths/setup_script.h"

namespace qtr {

namespace {

bool isNumber(const AstNode& node, double number) {
    return node.isNumber() && node.number == number;
}

/// Returns a simpler node for the operator, or nothing if there is none.
std::optional<AstNode> simpler(MathOp op, AstNode& left, AstNode& right) {
    // Divisions by 0 and overflows are left to the display.
    const auto computed = [&](double value) -> std::optional<AstNode> {
        // The value is computed before this check, even from nodes that aren't numbers, so it has
        // to be discarded here. 1 / 0 gives infinity and stays a division.
        if (!left.isNumber() || !right.isNumber() || !std::isfinite(value)) return {};
        return AstNode::ofNumber(value);
    };
    switch (op) {
        case MathOp::Add:
            if (isNumber(left, 0)) return std::move(right);
            if (isNumber(right, 0)) return std::move(left);
            return computed(left.number + right.number);
        case MathOp::Subtract:
            if (isNumber(right, 0)) return std::move(left);
            return computed(left.number - right.number);
        case MathOp::Multiply:
            if (isNumber(right, 1)) return std::move(left);
            if (isNumber(left, 1)) return std::move(right);
            if (isNumber(left, 0) || isNumber(right, 0)) return AstNode::ofNumber(0);
            return computed(left.number * right.number);
        case MathOp::Divide:
            if (isNumber(right, 1)) return std::move(left);
            return computed(left.number / right.number);
        // Only these cases are simplified: x ** 1 is x, while x ** 0 and 1 ** x are 1. Other
        // powers of two numbers, such as 2 ** 3, stay as they are.
        case MathOp::Power:
            if (isNumber(right, 1)) return std::move(left);
            if (isNumber(right, 0) || isNumber(left, 1)) return AstNode::ofNumber(1);
            return {};
        default:
            return {};
    }
}

size_t sizeOf(const std::vector<AstNode>& nodes) {
    size_t size = 0;
    for (const AstNode& node : nodes) size += node.size;
    return size;
}

/// Simplifies a node whose arguments are simplified. Not inlined, so the recursive `fold` uses little stack.
[[gnu::noinline]] void simplify(AstNode& node) {
    std::vector<AstNode>& parts = node.arguments;
    // The arguments may have shrunk since the node was made, so its size is counted again.
    node.size = 1 + sizeOf(parts);
    if (node.kind == MathOp::Negate && parts[0].isNumber()) {
        node = AstNode::ofNumber(-parts[0].number);
    } else if (parts.size() == 2) {
        // The result is a separate object, so it survives when the assignment replaces the old
        // arguments. `parts` refers into the node and must not be used afterwards.
        if (std::optional<AstNode> result = simpler(node.kind, parts[0], parts[1])) node = std::move(*result);
    }
}

// Goes from the leaves up, as `simplify` expects: in x * (3 - 2), the difference becomes 1 first,
// and then the product becomes x.
void fold(AstNode& node) {
    for (AstNode& argument : node.arguments) fold(argument);
    simplify(node);
}

/// Visits a formula in the order in which it is written. Calls the writer for each number, input and sign.
template <class Writer>
class Walk {
  public:
    explicit Walk(Writer& writer) : writer(writer) {}

    void write(const AstNode& node, MathOp parent = MathOp::None) {
        switch (node.kind) {
            case MathOp::PushF64:
                return writer.number(node.number);
            case MathOp::PushChannelName:
            case MathOp::PushInputVariable:
                return writer.input(node.input);
            case MathOp::Negate:
                writer.negation();
                return write(node.arguments[0], MathOp::Negate);
            case MathOp::Call:
                return writeCall(node);
            default:
                return writeOperator(node, parent);
        }
    }

  private:
    /// True if an operator needs parentheses within its parent. Powers and products need them within each
    /// other: displays evaluate both from left to right.
    static bool needsParentheses(const AstNode& node, MathOp parent) {
        if (parent == MathOp::None) return false;
        // Any difference in precedence gets parentheses, even where scripts need none: 2 + 3 * 4
        // is written as 2 + (3 * 4), because from left to right it would give 20 instead of 14.
        return GetPrecedenceOf(node.kind) != GetPrecedenceOf(parent) ||
               (node.kind == MathOp::Power) != (parent == MathOp::Power);
    }

    void writeEnclosed(const AstNode& node) {
        writer.open();
        write(node);
        writer.close();
    }

    void writeOperator(const AstNode& node, MathOp parent) {
        const bool isEnclosed = needsParentheses(node, parent);
        if (isEnclosed) writer.open();
        write(node.arguments[0], node.kind);
        writer.sign(node.kind);
        const AstNode& right = node.arguments[1];
        // With equal precedence, the right side still needs parentheses after - and /: 10 - (4 -
        // 3) is 9, while 10 - 4 - 3 is 3.
        const bool isOrdered = node.kind == MathOp::Subtract || node.kind == MathOp::Divide;
        const bool isOperator = operandCount(right.kind) == 2;
        // The right side of a power is enclosed whatever it is, even a number. 2 ** (3 ** 2) is
        // 512, but from left to right 2 ** 3 ** 2 would be 64.
        if (node.kind == MathOp::Power ||
            (isOrdered && isOperator && GetPrecedenceOf(right.kind) == GetPrecedenceOf(node.kind))) {
            writeEnclosed(right);
        } else {
            write(right, node.kind);
        }
        if (isEnclosed) writer.close();
    }

    void writeCall(const AstNode& node) {
        const DisplayFunction& function = *node.function;
        writer.function(function);
        // PI is written without parentheses, and `FormulaEvaluator` reads it without them.
        if (function.mostArguments == 0) return;
        std::vector<const AstNode*> arguments;
        for (const AstNode& argument : node.arguments) arguments.push_back(&argument);
        // Reverses pointers, so the tree itself keeps the order of scripts: derivative(x, 2)
        // becomes derivative(2, x) for displays.
        if (Writer::isForDisplay && function.hasNumberFirst) std::ranges::reverse(arguments);
        // With a single argument, the 2 in derivative(2 * x) would be taken for a separate
        // argument, so it is written as derivative((2 * x)).
        const bool isAmbiguous = Writer::isForDisplay && function.hasNumberFirst && arguments.size() == 1 &&
                                 beginsWithNumber(*arguments.front());
        writer.open();
        for (const AstNode* argument : arguments) {
            if (argument != arguments.front()) writer.comma();
            if (isAmbiguous)
                writeEnclosed(*argument);
            else
                write(*argument);
        }
        writer.close();
    }

    /// True if the text of an expression begins with a fixed number. Without parentheses, displays take the
    /// number for the first of two arguments.
    static bool beginsWithNumber(const AstNode& node) {
        return operandCount(node.kind) == 2 ? beginsWithNumber(node.arguments[0]) : node.isConstant();
    }

    Writer& writer;
};

struct EntryWriter {
    static constexpr bool isForDisplay = true;

    void number(double value) { entries.push_back({DisplayOperator::Number, value}); }
    void input(unsigned index) { entries.push_back(MathOperatorEntry::input(index)); }
    // Negation and subtraction share a code. `FormulaEvaluator` tells them apart by place: it is a
    // negation where an operand is due.
    void negation() { put(DisplayOperator::Subtract); }
    void open() { put(DisplayOperator::OpenParen); }
    void close() { put(DisplayOperator::CloseParen); }
    void comma() { put(DisplayOperator::Comma); }
    void function(const DisplayFunction& function) { put(function.code); }
    void sign(MathOp op) {
        put(op == MathOp::Add        ? DisplayOperator::Add
            : op == MathOp::Subtract ? DisplayOperator::Subtract
            : op == MathOp::Multiply ? DisplayOperator::Multiply
            : op == MathOp::Divide   ? DisplayOperator::Divide
                                     : DisplayOperator::Power);
    }
    void put(DisplayOperator code) { entries.push_back({code}); }

    std::vector<MathOperatorEntry> entries = {};
};

struct TextWriter {
    static constexpr bool isForDisplay = false;

    void number(double value) { text += scriptOfNumber(value); }
    void input(unsigned index) { text += scriptOfInput(index, names); }
    void negation() { text += '-'; }
    void open() { text += '('; }
    void close() { text += ')'; }
    void comma() { text += ", "; }
    void function(const DisplayFunction& function) { text += function.name; }
    void sign(MathOp op) {
        text += ' ';
        text += nameOf(op);
        text += ' ';
    }

    const quor::StringList& names;
    std::string text = {};
};

} // namespace

AstNode AstNode::ofNumber(double number) {
    AstNode node;
    node.number = number;
    return node;
}

AstNode AstNode::ofInput(unsigned input) {
    AstNode node;
    node.kind = MathOp::PushInputVariable;
    node.input = input;
    return node;
}

AstNode AstNode::ofChannel(const quor::String& name) {
    AstNode node;
    node.kind = MathOp::PushChannelName;
    node.channel = name;
    return node;
}

AstNode AstNode::ofOperator(MathOp op, std::vector<AstNode> operands) {
    AstNode node;
    node.kind = op;
    // Has to come before the move, which leaves `operands` empty.
    node.size += sizeOf(operands);
    node.arguments = std::move(operands);
    return node;
}

AstNode AstNode::ofCall(const DisplayFunction& function, std::vector<AstNode> arguments) {
    // Turns pow(a, b) into a ** b, so it is simplified and enclosed like the operator and never
    // becomes a call node.
    if (function.code == DisplayOperator::Power) return ofOperator(MathOp::Power, std::move(arguments));
    AstNode node = ofOperator(MathOp::Call, std::move(arguments));
    node.function = &function;
    return node;
}

// Copies field by field, so a new field of AstNode has to be added here as well.
AstNode AstNode::clone() const {
    AstNode copy;
    copy.kind = kind;
    copy.number = number;
    copy.input = input;
    copy.channel = channel;
    copy.function = function;
    copy.size = size;
    copy.arguments.reserve(arguments.size());
    for (const AstNode& argument : arguments) copy.arguments.push_back(argument.clone());
    return copy;
}

bool AstNode::isConstant() const {
    return kind != MathOp::PushInputVariable && kind != MathOp::PushChannelName &&
           std::ranges::all_of(arguments, &AstNode::isConstant);
}

void MathAst::push(AstNode node) {
    // Checked before anything changes, so a node that is too large leaves the stack as it was.
    // `nodeCount` is the sum of the sizes on the stack.
    if (nodeCount + node.size > mostNodes)
        throw MathVMException(quor::translate("The formula is too long for a display"));
    nodeCount += node.size;
    if (node.kind == MathOp::PushInputVariable) usedInputs.insert(node.input);
    if (node.kind == MathOp::PushChannelName) channels.push_back(node.channel);
    stack.push_back(std::move(node));
}

// Returns the topmost nodes in the order in which they were pushed. Lowering the count keeps
// joined operands from counting twice: two numbers count 2, taking them leaves 0, and pushing
// their sum gives 3.
std::vector<AstNode> MathAst::take(size_t count) {
    if (count > stack.size()) addError("Stack underflow");
    const auto first = stack.end() - ptrdiff_t(std::min(count, stack.size()));
    std::vector<AstNode> taken(std::make_move_iterator(first), std::make_move_iterator(stack.end()));
    stack.erase(first, stack.end());
    nodeCount -= sizeOf(taken);
    // After an underflow, default nodes fill the gap, so callers can still index `count` operands.
    // They were never on the stack, so the count is lowered before.
    taken.resize(count);
    return taken;
}

void MathAst::addError(const quor::String& message, ScriptRange place) {
    problems.push_back({false, place, message});
}

void MathAst::finish() {
    for (AstNode& expression : stack) fold(expression);
    nodeCount = sizeOf(stack);
    for (const quor::String& channel : channels) {
        if (channelInputs.contains(channel)) continue;
        // Takes the lowest number that isn't in use: if the script uses inputs 0 and 2 itself, the
        // first two channels get 1 and 3.
        unsigned free = 0;
        while (usedInputs.contains(free)) ++free;
        if (free >= mostInputs) return addError(quor::translate("The script has too many inputs"));
        usedInputs.insert(free);
        channelInputs.emplace(channel, free);
    }
    for (AstNode& expression : stack) nameInputs(expression);
}

void MathAst::nameInputs(AstNode& node) const {
    if (node.kind == MathOp::PushChannelName) node.input = channelInputs.at(node.channel);
    for (AstNode& argument : node.arguments) nameInputs(argument);
}

MathOperatorList MathAst::toOperatorList() const {
    // With problems, the tree may hold filler nodes or channels without an input, so the list
    // stays empty.
    if (!problems.empty()) return {};
    EntryWriter writer;
    for (const AstNode& expression : stack) Walk(writer).write(expression);
    MathOperatorList list{std::move(writer.entries)};
    // Names are placed by input number. Inputs that the script uses by number keep an empty name.
    list.channelNames.resize(inputCount());
    for (const auto& [name, input] : channelInputs) list.channelNames[input] = name;
    return list;
}

quor::String MathAst::toScript(const quor::StringList& channelNames) const {
    TextWriter writer{channelNames};
    for (const AstNode& expression : stack) Walk(writer).write(expression);
    return writer.text;
}

} // namespace qtr
