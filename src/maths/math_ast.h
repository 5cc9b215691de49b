#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <vector>

#include "framework/base/string.h"
#include "maths/math_op.h"
#include "maths/math_operator_list.h"
#include "maths/math_parser.h"

namespace qtr {

/// A part of a formula, with its arguments.
struct AstNode {
    MathOp kind = MathOp::PushF64;
    double number = 0;                         ///< for `PushF64`
    unsigned input = 0;                        ///< for `PushInputVariable` and `PushChannelName`
    quor::String channel;                      ///< for `PushChannelName`
    const DisplayFunction* function = nullptr; ///< for `Call`
    std::vector<AstNode> arguments;            ///< in the order of the script
    size_t size = 1;                           ///< the number of nodes, including this one

    static AstNode ofNumber(double number);
    static AstNode ofInput(unsigned input);
    static AstNode ofChannel(const quor::String& name);
    static AstNode ofOperator(MathOp op, std::vector<AstNode> operands);
    /// Returns a call, or the operator "**" for "pow".
    static AstNode ofCall(const DisplayFunction& function, std::vector<AstNode> arguments);

    AstNode() = default;
    AstNode(AstNode&&) = default;
    AstNode& operator=(AstNode&&) = default;
    AstNode clone() const;

    bool isNumber() const { return kind == MathOp::PushF64; }
    /// True if the value doesn't depend on an input.
    bool isConstant() const;
};

/// A formula for a display: arithmetic, functions of `display_operators.h`, and at most 64 inputs.
class MathAst {
  public:
    static constexpr unsigned mostInputs = 64;
    /// Formulas up to this number of nodes can be stored in a setup, and processed by recursive functions.
    static constexpr size_t mostNodes = 5000;

    /// Whether the formula may contain names of channels. They get the free input numbers.
    bool allowsChannelNames = false;

    /// Throws MathVMException if the formula would have more than `mostNodes`.
    void push(AstNode node);
    /// Removes and returns the last parts. Missing parts are an error, and are returned as zeros.
    std::vector<AstNode> take(size_t count);
    void addError(const quor::String& message, ScriptRange place = {});

    /// Simplifies the arithmetic, and gives channels their input numbers. Call this after everything has been
    /// pushed.
    void finish();

    const std::vector<AstNode>& expressions() const { return stack; }
    const std::vector<MathParseResult>& errors() const { return problems; }
    /// Returns the number of inputs, including gaps in their numbers.
    unsigned inputCount() const { return usedInputs.empty() ? 0 : *usedInputs.rbegin() + 1; }
    const std::map<quor::String, unsigned>& inputOfChannel() const { return channelInputs; }

    /// Returns the formula in the form of displays. It is empty if there are errors.
    MathOperatorList toOperatorList() const;
    /// Returns the formula as a script. Inputs without a name are written as "$1" and so on.
    quor::String toScript(const quor::StringList& channelNames = {}) const;

  private:
    void nameInputs(AstNode& node) const;

    std::vector<AstNode> stack;
    size_t nodeCount = 0; ///< the number of nodes in the whole stack
    std::vector<MathParseResult> problems;
    std::set<unsigned> usedInputs;
    quor::StringList channels; ///< in the order of the script
    std::map<quor::String, unsigned> channelInputs;
};

} // namespace qtr
