#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "framework/serial/json/json_writer.h"
#include "framework/serial/parsers/message.h"

namespace quor {

/// A real number, or a whole number of 64 bits.
class JsonNumber {
  public:
    JsonNumber(double number = 0) : value(number) {}
    JsonNumber(std::int64_t number) : value(number) {}
    JsonNumber(std::uint64_t number) : value(number) {}

    bool isReal() const { return std::holds_alternative<double>(value); }
    /// Returns the nearest double.
    double toDouble() const;
    /// Returns nothing if the type can't hold exactly this number.
    template <class Number>
    std::optional<Number> to() const;

    template <class Visitor>
    auto visit(Visitor visitor) const {
        return std::visit(visitor, value);
    }

    bool operator==(const JsonNumber&) const = default;

  private:
    std::variant<double, std::int64_t, std::uint64_t> value;
};

class JsonValue;
using JsonArray = std::vector<JsonValue>;

/// Values with names, in the order of the text. If a name occurs twice, the first value is found.
class JsonObject {
  public:
    using Member = std::pair<std::string, JsonValue>;

    const JsonValue* find(std::string_view key) const;
    /// Returns the value with this name. If it is missing, adds a null value.
    JsonValue& member(std::string_view key);
    void append(std::string key, JsonValue value);

    const std::vector<Member>& members() const { return content; }
    bool empty() const;
    std::string toText(JsonWriter::Layout layout = JsonWriter::Layout::Compact) const;

    bool operator==(const JsonObject& other) const;

  private:
    std::vector<Member> content;
};

struct JsonParseResult;

/// A JSON value in memory. Texts are UTF-8.
class JsonValue {
  public:
    JsonValue() = default;
    JsonValue(std::same_as<bool> auto truth) : content(truth) {}
    JsonValue(std::signed_integral auto number) : content(JsonNumber(std::int64_t(number))) {}
    JsonValue(std::unsigned_integral auto number)
        requires(!std::same_as<decltype(number), bool>)
        : content(JsonNumber(std::uint64_t(number))) {}
    JsonValue(double number) : content(JsonNumber(number)) {}
    JsonValue(JsonNumber number) : content(number) {}
    JsonValue(std::string text) : content(std::move(text)) {}
    JsonValue(const char* text) : content(std::string(text)) {}
    JsonValue(JsonArray elements) : content(std::move(elements)) {}
    JsonValue(JsonObject members) : content(std::move(members)) {}

    bool isNull() const { return std::holds_alternative<std::monostate>(content); }
    // Null if the value is of another kind.
    const bool* boolean() const { return std::get_if<bool>(&content); }
    const JsonNumber* number() const { return std::get_if<JsonNumber>(&content); }
    const std::string* string() const { return std::get_if<std::string>(&content); }
    const JsonArray* array() const { return std::get_if<JsonArray>(&content); }
    const JsonObject* object() const { return std::get_if<JsonObject>(&content); }
    JsonArray* array() { return std::get_if<JsonArray>(&content); }
    JsonObject* object() { return std::get_if<JsonObject>(&content); }

    /// Returns the value as text. Arrays and objects become only "array" and "object".
    std::string toString() const;
    void write(JsonWriter& writer) const;

    /// Reads a text that consists of one object. Accepts everything that `parsers::JsonReader` does, such as
    /// comments. For an invalid text, the result has a message.
    static JsonParseResult parse(std::string_view utf8);

    /// Also compares the order of names, and the type of each number.
    bool operator==(const JsonValue& other) const { return content == other.content; }

    /// The value's position in the text from which it was read.
    std::int64_t offset = 0;

  private:
    std::variant<std::monostate, bool, JsonNumber, std::string, JsonArray, JsonObject> content;
};

struct JsonParseResult {
    JsonObject object;
    parsers::Message message;

    explicit operator bool() const { return message.code == parsers::Code::None; }
};

template <class Number>
std::optional<Number> JsonNumber::to() const {
    return visit([](auto number) -> std::optional<Number> {
        if constexpr (std::integral<decltype(number)> && std::integral<Number>) {
            return std::in_range<Number>(number) ? std::optional(Number(number)) : std::nullopt;
        } else if constexpr (std::integral<Number>) {
            // Both limits are 0 or powers of two, which a double holds exactly.
            const double beyond = std::ldexp(1.0, std::numeric_limits<Number>::digits);
            const bool fits = number >= double(std::numeric_limits<Number>::min()) && number < beyond;
            return fits && std::trunc(number) == number ? std::optional(Number(number)) : std::nullopt;
        } else {
            const auto real = Number(number);
            const bool isSame = std::isnan(double(number)) || static_cast<long double>(real) == number;
            return isSame ? std::optional(real) : std::nullopt;
        }
    });
}

} // namespace quor
