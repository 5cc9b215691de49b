#pragma once

#include "ecu/formula/formula_symbol.h"
#include "framework/serial/parsers/token_lexer.h"

namespace quorcom {

/// Splits a formula into tokens, including comments. `Undefined` stands for the end and for invalid text.
class FormulaA2LLexer : public quor::parsers::TokenLexer<FormulaSymbol> {
  public:
    using Token = quor::parsers::Token<FormulaSymbol>;

    FormulaA2LLexer(quor::parsers::SourceStack& source, quor::parsers::Reporter* reporter);

    /// Goes to the next token, and reports an invalid number.
    void advance();
    quor::parsers::Location locationOf(quor::parsers::SourceView place) const {
        return source.location(place);
    }

  private:
    Token read() override;
    std::string_view nameOf(FormulaSymbol symbol) const override { return formulaSymbolName(symbol); }

    void reportSpoiltNumber();
    Token token(FormulaSymbol symbol, size_t length);
    Token readString();
    Token readNumber();
    Token readIdentifier();
};

/// The blanks that the lexer skips, and that the function `trim` of formulas removes.
inline constexpr std::string_view formulaBlanks = " \t\n\v\f\r";

} // namespace quorcom
