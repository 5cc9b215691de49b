#include "maths/math_ast.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iterator>

#include "framework/base/translate.h"
#include "maths/setup_script.h"

namespace qtr {

namespace {

AstNode numberNode(double number) {
    AstNode node;
    node.number = number;
    return node;
}

bool isNumber(const AstNode& node, double number) {
    return node.isNumber() && node.number == number;
}

/// What a sum, product or power comes to where that doesn't depend on inputs; the node itself otherwise.
AstNode simplified(AstNode node) {
    auto& parts = node.arguments;
    if (node.kind == MathOp::Negate) return parts[0].isNumber() ? numberNode(-parts[0].number) : node;
    if (parts.size() != 2) return node;
    AstNode &left = parts[0], &right = parts[1];
    const bool areNumbers = left.isNumber() && right.isNumber();
    const auto moved = [](AstNode& part) { return AstNode(std::move(part)); };
    // Infinity has no written form.
    const auto computed = [&](double value) {
        return areNumbers && std::isfinite(value) ? numberNode(value) : node;
    };
    switch (node.kind) {
        case MathOp::Add:
            if (isNumber(left, 0)) return moved(right);
            if (isNumber(right, 0)) return moved(left);
            return computed(left.number + right.number);
        case MathOp::Subtract:
            if (isNumber(right, 0)) return moved(left);
            return computed(left.number - right.number);
        case MathOp::Multiply:
            if (isNumber(right, 1)) return moved(left);
            if (isNumber(left, 1)) return moved(right);
            if (isNumber(left, 0) || isNumber(right, 0)) return numberNode(0);
            return computed(left.number * right.number);
        case MathOp::Divide:
            if (isNumber(right, 1)) return moved(left);
            return computed(left.number / right.number);
        case MathOp::Power:
            if (isNumber(right, 1)) return moved(left);
            return isNumber(right, 0) || isNumber(left, 1) ? numberNode(1) : node;
        default:
            return node;
    }
}

void fold(AstNode& node) {
    for (AstNode& argument : node.arguments) fold(argument);
    if (node.kind != MathOp::Call) node = simplified(std::move(node));
}

std::string textOf(double number) {
    char text[32];
    return std::string(text, std::to_chars(text, std::end(text), number, std::chars_format::general).ptr);
}

/// Goes through a formula as it is written, and tells the writer of numbers, inputs and signs.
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
    /// Displays read a power like a product, from the left, so it stands alone.
    static bool needsParentheses(const AstNode& node, MathOp parent) {
        if (parent == MathOp::None) return false;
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
        const bool isOrdered = node.kind == MathOp::Subtract || node.kind == MathOp::Divide;
        const bool isOperator = operandCount(right.kind) == 2;
        if (node.kind == MathOp::Power ||
            (isOrdered && isOperator && GetPrecedenceOf(right.kind) == GetPrecedenceOf(node.kind))) {
            writeEnclosed(right);
        } else {
            write(right, node.kind);
        }
        if (isEnclosed) writer.close();
    }

    void writeCall(const AstNode& node) {
        const DisplayFunction& function = *findDisplayFunction(node.name.toUtf8());
        writer.function(function);
        if (function.mostArguments == 0) return;
        std::vector<const AstNode*> arguments;
        for (const AstNode& argument : node.arguments) arguments.push_back(&argument);
        if (Writer::isForDisplay && function.hasNumberFirst) std::ranges::reverse(arguments);
        writer.open();
        for (const AstNode* argument : arguments) {
            if (argument != arguments.front()) writer.comma();
            write(*argument);
        }
        writer.close();
    }

    Writer& writer;
};

struct EntryWriter {
    static constexpr bool isForDisplay = true;

    void number(double value) { entries.push_back({DisplayOperator::Number, value}); }
    void input(unsigned index) { entries.push_back(MathOperatorEntry::input(index)); }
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

    void number(double value) { text += textOf(value); }
    void input(unsigned index) {
        const bool hasName = index < names.size() && !names[index].empty();
        text += hasName ? quoteChannelName(names[index]).toUtf8() : "$" + std::to_string(index + 1);
    }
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

bool AstNode::isConstant() const {
    return kind != MathOp::PushInputVariable && kind != MathOp::PushChannelName &&
           std::ranges::all_of(arguments, &AstNode::isConstant);
}

void MathAst::push(AstNode node) {
    if (node.kind == MathOp::PushInputVariable) usedInputs.insert(node.input);
    if (node.kind == MathOp::PushChannelName) channels.push_back(node.name);
    stack.push_back(std::move(node));
}

std::vector<AstNode> MathAst::take(size_t count) {
    if (count > stack.size()) {
        addError("Stack underflow");
        count = stack.size();
    }
    const auto first = stack.end() - ptrdiff_t(count);
    std::vector<AstNode> taken(std::make_move_iterator(first), std::make_move_iterator(stack.end()));
    stack.erase(first, stack.end());
    return taken;
}

void MathAst::addError(const quor::String& message, ScriptRange place) {
    problems.push_back({false, place, message});
}

void MathAst::finish() {
    if (stack.size() > 1) addError(quor::translate("A script for a display is one expression"));
    for (AstNode& expression : stack) fold(expression);
    for (const quor::String& channel : channels) {
        if (channelInputs.contains(channel)) continue;
        unsigned free = 0;
        while (usedInputs.contains(free)) ++free;
        if (free >= mostInputs) return addError(quor::translate("The script has too many inputs"));
        usedInputs.insert(free);
        channelInputs.emplace(channel, free);
    }
    for (AstNode& expression : stack) nameInputs(expression);
}

void MathAst::nameInputs(AstNode& node) const {
    if (node.kind == MathOp::PushChannelName) node.input = channelInputs.at(node.name);
    for (AstNode& argument : node.arguments) nameInputs(argument);
}

MathOperatorList MathAst::toOperatorList() const {
    if (!problems.empty()) return {};
    EntryWriter writer;
    for (const AstNode& expression : stack) Walk(writer).write(expression);
    MathOperatorList list{std::move(writer.entries), {}};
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
