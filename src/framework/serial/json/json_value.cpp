/*
 * Builds a tree of values from JSON text and writes such a tree back. Parsing is recursive: the
 * function that reads one value calls itself for nested members and elements, while errors collect
 * in a list that is judged only at the end. Writing walks the tree in the same way and leaves
 * commas, quotes and layout to `JsonWriter`.
 */
#include "framework/serial/json/json_value.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "framework/serial/json/json_reader.h"

namespace quor {

namespace {

using parsers::JsonReader, parsers::JsonSymbol;

class Builder {
  public:
    Builder(parsers::SourceStack& source, parsers::ListReporter& messages)
        : start(source.position()), reader(source, &messages) {}

    JsonValue readValue() {
        // Taken first, because reading moves the current token on. In `{"a": 5}` the 5 gets offset
        // 6, counted in bytes from where the source stood when the builder was made.
        const std::int64_t offset = reader.current().source.data() - start;
        JsonValue value = reader.beginObject()  ? JsonValue(readMembers())
                          : reader.beginArray() ? JsonValue(readElements())
                                                : readScalar();
        value.offset = offset;
        return value;
    }

    void finish() { reader.requireEnd(); }

  private:
    JsonObject readMembers() {
        JsonObject object;
        while (reader.key()) {
            // The name is copied before the value is read, since that changes `last()`. Repeated
            // names stay: `{"a": 1, "a": 2}` gives two members.
            std::string name = reader.last().text;
            object.append(std::move(name), readValue());
        }
        reader.requireEndObject();
        return object;
    }

    JsonArray readElements() {
        // An array without its closing bracket can't end through `endArray`, so the loop also asks
        // whether the reader has stopped.
        JsonArray array;
        while (!reader.hasStopped() && !reader.endArray()) array.push_back(readValue());
        return array;
    }

    JsonValue readScalar() {
        if (reader.number()) return reader.numberValue();
        if (reader.literal(JsonSymbol::True)) return true;
        if (reader.literal(JsonSymbol::False)) return false;
        if (reader.literal(JsonSymbol::Null)) return {};
        // If there is no text either, this reports an error and a string is still returned.
        // `parse` then drops the tree, because a message exists.
        reader.requireText();
        return reader.last().text;
    }

    const char* const start;
    JsonReader reader;
};

} // namespace

// A whole number beyond 2^53 may be rounded: 9007199254740993 becomes 9007199254740992.
double JsonNumber::toDouble() const {
    return visit([](auto number) { return double(number); });
}

const JsonValue* JsonObject::find(std::string_view key) const {
    const auto found = std::ranges::find(content, key, &Member::first);
    return found == content.end() ? nullptr : &found->second;
}

// A later addition may move the members in memory, so the reference holds only until then.
JsonValue& JsonObject::member(std::string_view key) {
    const auto found = std::ranges::find(content, key, &Member::first);
    return found == content.end() ? content.emplace_back(key, JsonValue()).second : found->second;
}

bool JsonObject::empty() const {
    return content.empty();
}

void JsonObject::append(std::string key, JsonValue value) {
    content.emplace_back(std::move(key), std::move(value));
}

bool JsonObject::operator==(const JsonObject& other) const {
    return content == other.content;
}

std::string JsonObject::toText(JsonWriter::Layout layout) const {
    std::string text;
    JsonWriter writer(text, layout);
    // `write` belongs to `JsonValue`, so the whole object is copied into a temporary one.
    JsonValue(*this).write(writer);
    return text;
}

std::string JsonValue::toString() const {
    if (isNull()) return "null";
    if (const auto* truth = boolean()) return *truth ? "true" : "false";
    if (const auto* text = string()) return *text;
    if (array()) return "array";
    if (object()) return "object";
    std::string text;
    JsonWriter writer(text);
    write(writer);
    return text;
}

void JsonValue::write(JsonWriter& writer) const {
    if (isNull()) writer.null();
    if (const auto* truth = boolean()) writer.value(*truth);
    // The visitor gets the stored type, so a large 64-bit integer is written without a detour
    // through double.
    if (const auto* real = number()) real->visit([&](auto value) { writer.value(value); });
    if (const auto* text = string()) writer.value(std::string_view(*text));
    if (const auto* elements = array()) {
        writer.beginArray();
        for (const JsonValue& element : *elements) element.write(writer);
        writer.endArray();
    }
    if (const auto* values = object()) {
        writer.beginObject();
        for (const auto& [key, value] : values->members()) {
            writer.key(key);
            value.write(writer);
        }
        writer.endObject();
    }
}

JsonParseResult JsonValue::parse(std::string_view utf8) {
    parsers::SourceStack source(utf8);
    parsers::ListReporter messages;
    Builder builder(source, messages);
    JsonValue root = builder.readValue();
    builder.finish();
    JsonParseResult result;
    // Any message, whatever its code, leaves the object empty, and only the first one is passed
    // on.
    if (!messages.messages().empty()) {
        result.message = messages.messages().front();
    } else if (root.object()) {
        result.object = std::move(*root.object());
    } else {
        result.message = {parsers::Code::RequiredObject,
                          {},
                          translate("JSON does not specify an object at the document root.").toUtf8()};
    }
    return result;
}

} // namespace quor
