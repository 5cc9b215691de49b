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

/// Compiles one formula. Objects, system constants and versions are looked up in the context during the
/// compilation. Without a context, none are found. Text after a complete formula is ignored.
class FormulaA2LParser {
  public:
    /// The limit for nested parentheses, signs, conditionals, calls and constants.
    static constexpr int deepestNesting = 1000;

    /// The reporter gets errors in version ranges, which then match no version.
    FormulaA2LParser(FormulaProgram& program, const ICalibration* context, quor::parsers::Reporter* reporter)
        : program(program), context(context), reporter(reporter) {}

    /// Adds the instructions of a formula to the program. Stops at the first error and returns it.
    std::optional<quor::parsers::Message> parse(std::string_view formula);
    /// Returns the total size of the system constants that were read.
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
    FormulaA2LLexer* lexer = nullptr; ///< the lexer of the text being read
    int depth = 0;
    std::vector<std::string> openConstants;
    size_t constantCount = 0, constantBytes = 0;
};

} // namespace quorcom
