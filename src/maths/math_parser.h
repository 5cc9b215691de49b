#pragma once

#include <cstdint>
#include <vector>

#include "framework/base/string.h"
#include "maths/math_info.h"
#include "maths/math_op.h"

namespace qtr {

/// A range of bytes in the UTF-8 text of a script.
struct ScriptRange {
    int offset = 0;
    int length = 0;
};

/// Receives the parts of a script while it is parsed. Operators come after their operands. Nothing is
/// received after a syntax error.
class IMathProgramBuilder {
  public:
    virtual ~IMathProgramBuilder() = default;

    virtual void emitOperator(MathOp op) = 0;
    virtual void emitInteger(std::int64_t value) = 0;
    virtual void emitUnsigned(std::uint64_t value) = 0;
    /// A number that is too large for a double is infinite.
    virtual void emitReal(double value) = 0;
    virtual void emitChannel(const quor::String& name, ScriptRange place) = 0;
    /// Converts the previous operand. `units` is the text between the brackets.
    virtual void emitUnits(const quor::String& units, ScriptRange place) = 0;
    /// The name includes the "$".
    virtual void emitVariable(const quor::String& name, ScriptRange place) = 0;
    /// "$1" and "x" are the input 0.
    virtual void emitInputVariable(std::uint64_t index, ScriptRange place) = 0;
    virtual void emitCall(const quor::String& name, int argumentCount, ScriptRange place) = 0;
    virtual void emitConstant(const quor::String& name, ScriptRange place) = 0;
};

struct MathParseResult {
    bool ok = true;
    ScriptRange error = {};
    quor::String message = {};
    ScriptRange ignored = {}; ///< in a script without errors: the text after the last complete statement
};

/// A name in a script, for code that shows or changes the script.
struct MathTokenRecord {
    ScriptRange place;
    quor::String text;
    MathOp kind;
    int argumentCount = 0;   ///< for `Call`
    std::uint64_t input = 0; ///< for `PushInputVariable`, from 0 on
};

/// Reads the statements of a script, which are separated by ";". Text after the last complete statement is
/// ignored. An exception of the builder is returned as an error.
MathParseResult parseMathScript(const quor::String& script, IMathProgramBuilder& builder,
                                std::vector<MathTokenRecord>* records = nullptr);

} // namespace qtr
