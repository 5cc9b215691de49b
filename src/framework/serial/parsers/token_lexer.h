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

/// The base of all lexers, with the current token and the next one. A derived class reads the tokens of its
/// language. The symbol 0 stands for the end or an invalid token.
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
    /// Returns the token that was accepted last.
    const Token<Symbol>& last() const { return taken; }
    /// True after an error that ends the reading, such as an unexpected symbol.
    bool hasStopped() const { return isStopped; }

    /// Takes the current token if it has this symbol.
    bool accept(Symbol symbol) {
        if (isStopped || now.symbol != symbol) return false;
        take();
        return true;
    }
    /// Like `accept`, but reports any other symbol.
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
    /// Reads the first tokens. The constructor of a derived class calls this.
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
