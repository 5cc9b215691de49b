#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "framework/serial/parsers/reporter.h"
#include "framework/serial/parsers/source_stack.h"

namespace quor::parsers {

template <class Symbol>
struct Token {
    Symbol symbol{};
    SourceView source = {}; ///< as it is written
    std::string text = {};  ///< what it means, in UTF-8
};

/// What all lexers share: tokens with one to look ahead, and messages with their places. Each language tells
/// how a token is read and what its symbols are called; the symbol 0 stands for no token at all.
template <class Symbol>
class TokenLexer {
  public:
    /// Without a reporter, the first error throws a ReporterError.
    TokenLexer(SourceStack& source, Reporter* reporter)
        : source(source), reporter(reporter ? reporter : &throwing) {}
    TokenLexer(const TokenLexer&) = delete;
    TokenLexer& operator=(const TokenLexer&) = delete;
    virtual ~TokenLexer() = default;

    const Token<Symbol>& current() const { return now; }
    const Token<Symbol>& next() const { return ahead; }
    /// What was accepted last.
    const Token<Symbol>& last() const { return taken; }
    /// After an unexpected symbol nothing more is read.
    bool hasStopped() const { return isStopped; }

    /// Takes the current token when it is this one.
    bool accept(Symbol symbol) {
        if (isStopped || now.symbol != symbol) return false;
        take();
        return true;
    }
    /// The same, but any other one is reported.
    bool expect(Symbol symbol) {
        if (accept(symbol)) return true;
        reportExpected(symbol);
        return false;
    }

    void report(Code code, std::string text, SourceView place) {
        reporter->report({code, source.location(place), std::move(text)});
    }
    void report(Code code, std::string text) { report(code, std::move(text), now.source); }
    void reportUnexpected() { stop(unexpected()); }
    void reportExpected(Symbol expected) {
        const std::string name(nameOf(expected));
        stop(now.source.empty() ? "Expected " + name : unexpected() + " Expected " + name);
    }

  protected:
    /// Reads the first tokens. The language's own constructor calls this.
    void start() {
        now = read();
        ahead = read();
    }
    void take() { taken = std::exchange(now, std::exchange(ahead, read())); }
    void stop(std::string text, Code code, SourceView place) {
        if (!std::exchange(isStopped, true)) report(code, std::move(text), place);
    }
    void stop(std::string text, Code code = Code::UnexpectedSymbol) {
        stop(std::move(text), code, now.source);
    }

    virtual Token<Symbol> read() = 0;
    virtual std::string_view nameOf(Symbol symbol) const = 0;

    SourceStack& source;
    Token<Symbol> now;
    Token<Symbol> ahead;
    Token<Symbol> taken;

  private:
    std::string unexpected() const {
        return "Unexpected symbol: " + std::string(nameOf(now.symbol)) + " \"" + std::string(now.source) +
               "\".";
    }

    ThrowingReporter throwing;
    Reporter* const reporter;
    bool isStopped = false;
};

} // namespace quor::parsers
