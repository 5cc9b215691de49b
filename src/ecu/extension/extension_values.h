#pragma once

#include <functional>
#include <optional>
#include <set>
#include <string>

#include "ecu/extension/extension_function.h"
#include "framework/base/string.h"
#include "framework/serial/json/json_reader.h"

namespace quorcom::edx {

/// Passes each message on only once. This is necessary because parts of a text are read twice.
class OnceReporter : public quor::parsers::Reporter {
  public:
    explicit OnceReporter(Reporter& target) : target(target) {}
    void report(const quor::parsers::Message& message) override;

  private:
    Reporter& target;
    std::set<std::pair<int64_t, std::string>> told;
};

/// Reads the values of an extension text. Many values may also have another type, such as a number in quotes.
/// The reader stops after a syntax error: it then finds no more keys, elements and texts.
class ValueReader : public quor::parsers::JsonReader {
  public:
    using JsonReader::JsonReader;

    /// Calls `readValue` with each key of an object. The function has to read or skip the key's value.
    void readMembers(const std::function<void(const std::string& key)>& readValue);
    /// Reads the remaining elements of an array.
    void readElements(const std::function<void()>& readElement);
    /// Reads a single element, or an array of elements.
    void readOneOrMany(const std::function<void()>& readElement);
    void skip();

    bool isAt(quor::parsers::JsonSymbol symbol) const { return current().symbol == symbol; }
    /// Reads a string, a number, a boolean or null as text.
    std::optional<std::string> readText();
    std::optional<Expression> readExpression();
    /// Reads a number, which can also be a string, a boolean or null. Returns NaN for any other value.
    double readNumber();
    /// Returns the lowest integer if the value is no number or too large.
    int readInteger();
    bool readFlag();

    /// Reports an error at a token, and stops the reader.
    void fail(quor::parsers::Code code, std::string text, quor::parsers::SourceView place) {
        stop(std::move(text), code, place);
    }
    /// Reports that the last value is invalid. The reader continues.
    void refuseValue(const quor::String& text) {
        report(quor::parsers::Code::Internal, text.toUtf8(), last().source);
    }
};

} // namespace quorcom::edx
