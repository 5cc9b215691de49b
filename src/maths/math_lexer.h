#pragma once

#include "framework/serial/parsers/token_lexer.h"
#include "maths/math_op.h"

namespace qtr {

/// Takes a maths script apart. What is wrong in a word makes it a token of the kind `Error`, whose text is
/// the message; it counts only when the parser gets there.
class MathLexer : public quor::parsers::TokenLexer<MathOp> {
  public:
    using Token = quor::parsers::Token<MathOp>;

    MathLexer(quor::parsers::SourceStack& source, quor::parsers::Reporter* reporter);

    /// Reports what the current token has to say, or else that something else was expected, and stops.
    void fail(MathOp expected);
    /// The same with a message about a token.
    void fail(std::string message, quor::parsers::SourceView place);

  private:
    Token read() override;
    std::string_view nameOf(MathOp op) const override { return qtr::nameOf(op); }

    void skipBlanks();
    Token take(MathOp op, size_t length);
    Token takeError(const char* message, size_t length);
    Token readNumber();
    Token readVariable();
    Token readQuoted(MathOp op);
    Token readUnits();
};

} // namespace qtr
