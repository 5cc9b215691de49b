#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "ecu/formula/formula_program.h"
#include "framework/serial/parsers/message.h"

namespace quor::parsers {
class Reporter;
}

namespace quorcom {

class FormulaA2LLexer;
class ICalibration;

/// Compiles one formula. Names, system constants and tests of the version are settled now, by the context;
/// without one, nothing is found. What follows a complete formula is ignored.
class FormulaA2LParser {
  public:
    /// Of parentheses, signs, conditionals, calls and constants.
    static constexpr int deepestNesting = 1000;

    /// The reporter hears of versions that can't be read, which match nothing.
    FormulaA2LParser(FormulaProgram& program, const ICalibration* context, quor::parsers::Reporter* reporter)
        : program(program), context(context), reporter(reporter) {}

    /// Adds to the program. Answers the first error, which ends it.
    std::optional<quor::parsers::Message> parse(std::string_view formula);
    /// Of the system constants that it has read, each as often as it was named.
    size_t bytesOfConstants() const { return constantBytes; }

  private:
    class Level;

    FormulaSymbol ahead();
    bool accept(FormulaSymbol symbol);
    void expect(FormulaSymbol symbol);
    void expectAtOnce(FormulaSymbol symbol);
    void fail(quor::parsers::Code code, std::string text, std::string_view place);
    size_t emit(FormulaSymbol code);
    void push(FormulaA2LValue value);

    void parseConditional();
    void parseNested();
    void parseOperators(int lowestPrecedence);
    void parseUnary();
    void parsePrimary();
    void parseInputVariable();
    void parseReference(bool isOnlyAsked);
    void parseCall();
    bool parseVersionTest();
    void parseSystemConstant();
    void parseConstantText(const std::string& name, const std::string& text);

    FormulaProgram& program;
    const ICalibration* context;
    quor::parsers::Reporter* reporter;
    FormulaA2LLexer* lexer = nullptr; ///< of the innermost text
    int depth = 0;
    std::vector<std::string> openConstants;
    size_t constantCount = 0, constantBytes = 0;
};

} // namespace quorcom
