#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "framework/base/string.h"

namespace quor {

/// Writes JSON piece by piece, in the order of the calls. Each number reads back equal. NaN and infinities
/// are written as texts.
class JsonWriter {
  public:
    enum class Layout {
        Compact,  ///< no blanks at all
        Indented, ///< a line for each key, and for each object in an array
    };
    enum class Words {
        Quoted,
        Bare, ///< keys and texts that are words have no quotes
    };

    /// Appends to the text, which must outlive the writer.
    explicit JsonWriter(std::string& output, Layout layout = Layout::Compact, Words words = Words::Quoted)
        : output(output), layout(layout), words(words) {}

    JsonWriter& beginObject() { return begin(true); }
    JsonWriter& endObject() { return end(true); }
    JsonWriter& beginArray() { return begin(false); }
    JsonWriter& endArray() { return end(false); }
    /// Writes the name of the next value. Throws `std::logic_error` outside of an object.
    JsonWriter& key(std::string_view utf8);

    JsonWriter& value(std::string_view utf8);
    JsonWriter& value(const char* utf8) { return value(std::string_view(utf8)); }
    JsonWriter& value(const String& text) { return value(std::string_view(text.toUtf8())); }
    JsonWriter& value(double number);
    JsonWriter& value(float number);
    JsonWriter& value(std::same_as<bool> auto truth) { return word(truth ? "true" : "false"); }
    JsonWriter& value(std::integral auto number)
        requires(!std::same_as<decltype(number), bool>)
    {
        return word(std::to_string(number));
    }
    JsonWriter& null() { return word("null"); }

    template <class Value>
    JsonWriter& put(std::string_view name, const Value& content) {
        return key(name).value(content);
    }
    /// Like `put`, but writes nothing for an empty text.
    JsonWriter& putString(std::string_view name, const String& text) {
        return text.empty() ? *this : put(name, text);
    }

  private:
    struct Scope {
        bool isObject;
        bool isEmpty = true;
        bool isBroken = false; ///< true if the closing bracket stands on a line of its own
    };

    JsonWriter& begin(bool isObject);
    JsonWriter& end(bool isObject);
    void beginElement(bool ownLine);
    void breakLine();
    JsonWriter& word(std::string_view text);
    void writeText(std::string_view utf8);

    std::string& output;
    const Layout layout;
    const Words words;
    std::vector<Scope> scopes;
    bool hasKey = false;
};

} // namespace quor
