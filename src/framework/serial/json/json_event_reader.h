#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/serial/json/json_errors.h"

namespace quor {

enum class JsonEvent { BeginObject, EndObject, BeginArray, EndArray, Key, Value };
enum class JsonScalar { String, Number, True, False, Null };

/// Reads JSON byte by byte, and passes its parts to a handler, without storing them. Also accepts comments,
/// hexadecimal numbers and keys without quotes. At most 64 objects and arrays may be nested.
class JsonEventReader {
  public:
    using Handler = std::function<void(JsonEvent event)>;

    explicit JsonEventReader(Handler handler) : handler(std::move(handler)) {}

    /// Reads the next character. Returns false once the text is invalid. A zero character ends the text.
    bool feed(char character);
    /// Reads a whole text. Throws a JsonParserException if it is no JSON.
    void read(std::string_view utf8);

    /// Returns the last key, string or number, in UTF-8.
    const std::string& text() const { return token; }
    /// Returns the kind of the last value.
    JsonScalar scalar() const { return kind; }
    /// Returns the position of the next character.
    const JsonPosition& position() const { return place; }

  private:
    enum class State {
        Value,
        FirstElement, // a value, or the end of its array
        AfterValue,
        Key,
        BareKey,
        AfterKey,
        Quoted,
        Escape,
        Unicode,
        Word, // a number, true, false or null
    };
    enum class Comment { None, Slash, Line, Block, Star };
    enum class Container { Object, Array };

    bool isInQuotes() const;
    bool stepOutsideQuotes(char character);
    bool step(char character);
    bool beginValue(char character);
    bool afterValue(char character);
    bool beginKey(char character);
    bool inBareKey(char character);
    bool afterKey(char character);
    bool inQuotes(char character);
    bool escaped(char character);
    bool unicodeDigit(char character);
    bool inWord(char character);
    bool open(Container container);
    bool close(Container container);
    bool beginText(State kindOfText, char firstCharacter);
    void flushUnits();
    bool tell(JsonEvent event, State next);
    bool tellValue(JsonScalar scalar);

    Handler handler;
    JsonPosition place;
    State state = State::Value;
    Comment comment = Comment::None;
    bool failed = false;
    bool isKey = false;
    std::vector<Container> containers;
    std::string token;
    JsonScalar kind = JsonScalar::Null;
    std::u16string units; // escaped UTF-16 units; two may form one character
    int unicodeDigits = 0;
};

} // namespace quor
