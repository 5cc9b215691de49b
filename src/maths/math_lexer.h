#pragma once

#include "framework/serial/parsers/token_lexer.h"
#include "maths/math_op.h"

namespace qtr {

/// Splits a maths script into tokens. An invalid word becomes a token `Error`, whose text is the message.
class MathLexer : public quor::parsers::TokenLexer<MathOp> {
  public:
    using Token = quor::parsers::Token<MathOp>;

    MathLexer(quor::parsers::SourceStack& source, quor::parsers::Reporter* reporter);

    /// Stops the parser, and reports the current token's error, or else that `expected` is missing.
    void fail(MathOp expected);
    /// Reports a message about a token, and stops the parser.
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
