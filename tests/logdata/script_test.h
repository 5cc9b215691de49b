#pragma once

#include <cmath>

#include <gmock/gmock.h>

#include "logdata/evaluation/math_program.h"
#include "logdata/evaluation/math_vm.h"
#include "logdata/memory_log.h"

namespace qtr {

inline const double none = std::nan("");

inline void PrintTo(const MathValue& value, std::ostream* stream) {
    *stream << value.toReal() << " (kind " << int(value.kind) << ", bits " << value.payload << ")";
}

inline auto areNear(const std::vector<double>& expected, double tolerance = 1e-9) {
    return testing::Pointwise(testing::NanSensitiveDoubleNear(tolerance), expected);
}

class ScriptTest : public testing::Test, protected MemoryLog {
  protected:
    using Series = std::pair<const char*, std::vector<double>>;

    /// Compiles a script. Throws if the script is wrong.
    std::unique_ptr<MathProgram> prepared(const quor::String& script) {
        auto program = std::make_unique<MathProgram>(host.context, script);
        if (!program->parse().ok || !program->prepare({{makeLayer(source.get())}}))
            throw std::logic_error(script.toUtf8());
        return program;
    }
    /// Returns the script's value at the first sample.
    MathValue valueOf(const quor::String& script, const std::vector<MathValue>& inputs = {}) {
        MathVM machine;
        for (size_t index = 0; index < inputs.size(); ++index) machine.setInputVariable(index, inputs[index]);
        return machine.run(*prepared(script), 0, 1)[0];
    }
    std::vector<double> seriesOf(const quor::String& script, const Edit& edit = {}) {
        const auto channel = maths("Result", script, edit);
        EXPECT_EQ(channel->compile().message, "") << script;
        const std::vector<double> values = valuesOf(channel);
        EXPECT_EQ(channel->mathsState().message, "") << script;
        source->removeChannel(channel);
        return values;
    }
    void expectSeries(const std::vector<Series>& cases) {
        for (const auto& [script, values] : cases) EXPECT_THAT(seriesOf(script), areNear(values)) << script;
    }
    /// Returns the error message of compiling the channel or, without one, of computing its samples.
    static quor::String failureOf(const quor::RCPtr<MathChannel>& channel) {
        const MathParseResult status = channel->compile();
        if (!status.ok) return status.message;
        valuesOf(channel);
        return channel->mathsState().message;
    }
    quor::String failureOf(const quor::String& script) { return failureOf(maths("Result", script)); }
};

} // namespace qtr
