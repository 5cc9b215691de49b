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

/// A part of a formula with all that it is made of.
struct AstNode {
    MathOp kind = MathOp::PushF64;
    double number = 0;                   ///< of a `PushF64`
    unsigned input = 0;                  ///< of a `PushInputVariable` or `PushChannelName`
    quor::String name = {};              ///< of a function or a channel
    std::vector<AstNode> arguments = {}; ///< in the order of the script

    bool isNumber() const { return kind == MathOp::PushF64; }
    /// Whether it depends on no input.
    bool isConstant() const;
};

/// A formula for a display: arithmetic, functions of `display_operators.h`, and at most 64 inputs.
class MathAst {
  public:
    static constexpr unsigned mostInputs = 64;

    /// Whether channels may be named; they get the free numbers then. Otherwise a name is an error.
    bool allowsChannelNames = false;

    void push(AstNode node);
    /// Takes the last parts, the earliest first. Too few are an error, and then there are fewer.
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
    std::vector<MathParseResult> problems;
    std::set<unsigned> usedInputs;
    quor::StringList channels; ///< in the order of the script
    std::map<quor::String, unsigned> channelInputs;
};

} // namespace qtr
