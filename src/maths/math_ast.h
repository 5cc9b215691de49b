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

/// A part of a formula with all that it is made of. It is moved, never copied by accident.
struct AstNode {
    MathOp kind = MathOp::PushF64;
    double number = 0;                         ///< of a `PushF64`
    unsigned input = 0;                        ///< of a `PushInputVariable` or `PushChannelName`
    quor::String channel;                      ///< of a `PushChannelName`
    const DisplayFunction* function = nullptr; ///< of a `Call`
    std::vector<AstNode> arguments;            ///< in the order of the script
    size_t size = 1;                           ///< its nodes, itself included

    static AstNode ofNumber(double number);
    static AstNode ofInput(unsigned input);
    static AstNode ofChannel(const quor::String& name);
    static AstNode ofOperator(MathOp op, std::vector<AstNode> operands);
    /// "pow" becomes the operator that it is to displays.
    static AstNode ofCall(const DisplayFunction& function, std::vector<AstNode> arguments);

    AstNode() = default;
    AstNode(AstNode&&) = default;
    AstNode& operator=(AstNode&&) = default;
    AstNode clone() const;

    bool isNumber() const { return kind == MathOp::PushF64; }
    /// Whether it depends on no input.
    bool isConstant() const;
};

/// A formula for a display: arithmetic, functions of `display_operators.h`, and at most 64 inputs.
class MathAst {
  public:
    static constexpr unsigned mostInputs = 64;
    /// Far more than a display's 64 inputs need, and few enough for a setup to hold and for a stack to walk.
    static constexpr size_t mostNodes = 5000;

    /// Whether channels may be named; they get the free numbers then. Otherwise a name is an error.
    bool allowsChannelNames = false;

    /// Throws MathVMException when the formula would have more than `mostNodes`.
    void push(AstNode node);
    /// Takes the last parts, the earliest first. Too few are an error, and zeros stand in for the others.
    std::vector<AstNode> take(size_t count);
    void addError(const quor::String& message, ScriptRange place = {});

    /// Computes what needs no input, and numbers the channels. Call it once all is pushed.
    void finish();

    const std::vector<AstNode>& expressions() const { return stack; }
    const std::vector<MathParseResult>& errors() const { return problems; }
    /// How many inputs the formula has, the unused ones below the last included.
    unsigned inputCount() const { return usedInputs.empty() ? 0 : *usedInputs.rbegin() + 1; }
    const std::map<quor::String, unsigned>& inputOfChannel() const { return channelInputs; }

    /// What a display computes. Empty when there are errors.
    MathOperatorList toOperatorList() const;
    /// The formula as a script. Inputs without a name are written as "$1" and so on.
    quor::String toScript(const quor::StringList& channelNames = {}) const;

  private:
    void nameInputs(AstNode& node) const;

    std::vector<AstNode> stack;
    size_t nodeCount = 0; ///< of the whole stack
    std::vector<MathParseResult> problems;
    std::set<unsigned> usedInputs;
    quor::StringList channels; ///< in the order of the script
    std::map<quor::String, unsigned> channelInputs;
};

} // namespace qtr
