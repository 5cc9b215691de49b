#pragma once

#include <functional>
#include <optional>
#include <set>
#include <string>

#include "ecu/extension/extension_function.h"
#include "framework/base/string.h"
#include "framework/serial/json/json_reader.h"

namespace quorcom::edx {

/// Passes each message on once: parts of a text are read twice.
class OnceReporter : public quor::parsers::Reporter {
  public:
    explicit OnceReporter(Reporter& target) : target(target) {}
    void report(const quor::parsers::Message& message) override;

  private:
    Reporter& target;
    std::set<std::pair<int64_t, std::string>> told;
};

/// Reads the values of an extension text, which are generous about their kinds. After an error in its form
/// the reader has stopped: it then finds no more keys and elements, and no texts.
class ValueReader : public quor::parsers::JsonReader {
  public:
    using JsonReader::JsonReader;

    /// Gives each key of an object to who reads or skips its value.
    void readMembers(const std::function<void(const std::string& key)>& readValue);
    /// The rest of an array that has begun.
    void readElements(const std::function<void()>& readElement);
    /// One value, or an array of them.
    void readOneOrMany(const std::function<void()>& readElement);
    void skip();

    bool isAt(quor::parsers::JsonSymbol symbol) const { return current().symbol == symbol; }
    /// Any scalar, as it is written unless it is in quotes.
    std::optional<std::string> readText();
    std::optional<Expression> readExpression();
    /// Also from a text in quotes and from a truth value; NaN for what is none.
    double readNumber();
    /// The lowest integer for what has none.
    int readInteger();
    bool readFlag();

    /// Reports an error at a token, and ends the reading.
    void fail(quor::parsers::Code code, std::string text, quor::parsers::SourceView place) {
        stop(std::move(text), code, place);
    }
    /// Reports that the value read last is of no use. Reading goes on.
    void refuseValue(const quor::String& text) {
        report(quor::parsers::Code::Internal, text.toUtf8(), last().source);
    }
};

} // namespace quorcom::edx
