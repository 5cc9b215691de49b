#pragma once

#include <string_view>
#include <vector>

#include "framework/serial/parsers/token_lexer.h"

namespace quor {
class JsonNumber;
}

namespace quor::parsers {

enum class JsonSymbol {
    Undefined,
    IntegerLiteral,
    DoubleLiteral,
    StringLiteral,
    Identifier,
    BeginObject,
    EndObject,
    BeginArray,
    EndArray,
    Comma,
    Colon,
    True,
    False,
    Null,
    Key,
    NumericLiteral,
    StringLiteralOrNumber,
    StringLiteralOrObject,
    ObjectOrArray,
    Value,
};

/// True if a text needs no quotes in a file that `JsonReader` reads.
bool isJsonWord(std::string_view text);

/// Reads JSON as people write it: with comments, a comma after the last element, words without quotes, and
/// numbers such as 0x1F. Each function reads one thing, and returns false if the text has something else. The
/// `require` functions report an error instead.
class JsonReader : public TokenLexer<JsonSymbol> {
  public:
    explicit JsonReader(SourceStack& source, Reporter* reporter = nullptr);

    bool beginObject() { return begin(JsonSymbol::BeginObject); }
    bool endObject() { return end(JsonSymbol::EndObject); }
    bool beginArray() { return begin(JsonSymbol::BeginArray); }
    bool endArray() { return end(JsonSymbol::EndArray); }
    /// Reads any key, or the one with this name. `last().text` is then the key.
    bool key();
    bool key(std::string_view name);
    /// Reads a value of exactly this kind.
    bool literal(JsonSymbol kind);
    bool number() { return literal(JsonSymbol::IntegerLiteral) || literal(JsonSymbol::DoubleLiteral); }
    bool text() { return literal(JsonSymbol::StringLiteral) || literal(JsonSymbol::Identifier); }
    /// Skips a whole value. Returns false if there is none.
    bool skipValue();

    void requireObject();
    void requireEndObject();
    void requireText();
    /// Reports an error if the text doesn't end here.
    void requireEnd();

    /// Returns the number that was read last. If it isn't valid, reports an error and returns 0.
    JsonNumber numberValue();

    /// A position to return to.
    struct Position {
        const char* place;
        Token<JsonSymbol> now, ahead, taken;
        std::vector<JsonSymbol> scopes;
    };
    Position savePosition() const { return {source.position(), now, ahead, taken, scopes}; }
    void restorePosition(const Position& position);

  private:
    Token<JsonSymbol> read() override;
    std::string_view nameOf(JsonSymbol symbol) const override;

    void skipBlanks();
    Token<JsonSymbol> readNumber();
    Token<JsonSymbol> readQuoted();
    void readEscape(std::string& text);
    Token<JsonSymbol> token(JsonSymbol symbol, size_t length);

    bool begin(JsonSymbol bracket);
    bool end(JsonSymbol bracket);
    void requireClosing(JsonSymbol bracket);
    void require(bool isThere, JsonSymbol expected);

    /// The closing brackets of all open objects and arrays, the innermost last.
    std::vector<JsonSymbol> scopes;
};

} // namespace quor::parsers
