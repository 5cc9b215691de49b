#pragma once

#include <cstdint>
#include <vector>

#include "framework/base/string.h"
#include "maths/math_info.h"
#include "maths/math_op.h"

namespace qtr {

/// Bytes of a script's UTF-8 form.
struct ScriptRange {
    int offset = 0;
    int length = 0;
};

/// Takes a script as it is parsed, each operator after its operands. Nothing comes after a syntax error, so
/// no operator or call ever lacks an operand.
class IMathProgramBuilder {
  public:
    virtual ~IMathProgramBuilder() = default;

    virtual void emitOperator(MathOp op) = 0;
    virtual void emitInteger(std::int64_t value) = 0;
    virtual void emitUnsigned(std::uint64_t value) = 0;
    /// A number that is too large for a double is infinite.
    virtual void emitReal(double value) = 0;
    virtual void emitChannel(const quor::String& name, ScriptRange place) = 0;
    /// Converts the operand before it. The text is that between the brackets.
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
    ScriptRange ignored = {}; ///< of a sound script: what follows its last whole statement
};

/// What a script names, for whoever shows or changes it.
struct MathTokenRecord {
    ScriptRange place;
    quor::String text;
    MathOp kind;
    int argumentCount = 0;   ///< of a `Call`
    std::uint64_t input = 0; ///< of a `PushInputVariable`, from 0 on
};

/// Reads statements, separated by ";". What follows a whole statement and can't belong to it is ignored. What
/// a builder throws ends the parse as an error.
MathParseResult parseMathScript(const quor::String& script, IMathProgramBuilder& builder,
                                std::vector<MathTokenRecord>* records = nullptr);

} // namespace qtr
