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

/// Whether a text can stand in such a file without quotes and still be a text.
bool isJsonWord(std::string_view text);

/// Reads JSON as people write it: with comments ("#", "//", "/* */"), a comma after the last element, bare
/// words, quotes of three kinds, and whole numbers such as 0x1F, 0b101 and 0o17. The caller asks for what it
/// expects; a question that doesn't fit takes nothing. A `require` that doesn't fit is an error, and ends the
/// reading. At most 1,000 objects and arrays may be nested.
class JsonReader : public TokenLexer<JsonSymbol> {
  public:
    explicit JsonReader(SourceStack& source, Reporter* reporter = nullptr);

    bool beginObject() { return begin(JsonSymbol::BeginObject); }
    bool endObject() { return end(JsonSymbol::EndObject); }
    bool beginArray() { return begin(JsonSymbol::BeginArray); }
    bool endArray() { return end(JsonSymbol::EndArray); }
    /// Any key, whose name is `last().text` then, or the one of that name.
    bool key();
    bool key(std::string_view name);
    /// A value of just this kind.
    bool literal(JsonSymbol kind);
    bool number() { return literal(JsonSymbol::IntegerLiteral) || literal(JsonSymbol::DoubleLiteral); }
    bool text() { return literal(JsonSymbol::StringLiteral) || literal(JsonSymbol::Identifier); }
    /// Goes over a whole value; false when there is none.
    bool skipValue();

    void requireObject();
    void requireEndObject();
    void requireText();
    /// The text has to end here.
    void requireEnd();

    /// The number that was read last. What is no number is reported, and reads as 0.
    JsonNumber numberValue();

    /// A place to come back to. An error stays an error.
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

    std::vector<JsonSymbol> scopes; ///< the brackets that close them, the innermost last
};

} // namespace quor::parsers
