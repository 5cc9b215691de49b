#pragma once

#include "ecu/formula/formula_symbol.h"
#include "framework/serial/parsers/token_lexer.h"

namespace quorcom {

/// Takes a formula apart. Comments are tokens, too. Characters that form no token are `Undefined`, as is the
/// end; so is a spoilt number, whose text is the message for it.
class FormulaA2LLexer : public quor::parsers::TokenLexer<FormulaSymbol> {
  public:
    using Token = quor::parsers::Token<FormulaSymbol>;

    FormulaA2LLexer(quor::parsers::SourceStack& source, quor::parsers::Reporter* reporter);

    /// Goes on to the next token. A spoilt number is reported when it becomes the current one.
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

/// What trimming and the lexer pass over, in any locale.
inline constexpr std::string_view formulaBlanks = " \t\n\v\f\r";

} // namespace quorcom
