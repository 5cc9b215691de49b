#include "ecu/extension/extension_values.h"

#include <climits>
#include <cmath>
#include <limits>

#include "framework/base/text_range.h"
#include "framework/serial/json/json_value.h"

namespace quorcom::edx {

using quor::parsers::JsonSymbol;

void OnceReporter::report(const quor::parsers::Message& message) {
    if (told.emplace(message.location.offset, message.text).second) target.report(message);
}

void ValueReader::readMembers(const std::function<void(const std::string& key)>& readValue) {
    if (!beginObject()) return reportExpected(JsonSymbol::BeginObject);
    while (key()) readValue(std::string(last().text));
    if (!endObject()) reportExpected(JsonSymbol::Key);
}

void ValueReader::readElements(const std::function<void()>& readElement) {
    while (!hasStopped() && !endArray()) readElement();
}

void ValueReader::readOneOrMany(const std::function<void()>& readElement) {
    if (beginArray())
        readElements(readElement);
    else
        readElement();
}

void ValueReader::skip() {
    if (!skipValue()) reportExpected(JsonSymbol::Value);
}

std::optional<std::string> ValueReader::readText() {
    if (text() || number() || literal(JsonSymbol::True) || literal(JsonSymbol::False) ||
        literal(JsonSymbol::Null))
        return last().text;
    reportExpected(JsonSymbol::Value);
    return std::nullopt;
}

std::optional<Expression> ValueReader::readExpression() {
    auto read = readText();
    return read ? std::optional(Expression{std::move(*read), source.location(last().source)}) : std::nullopt;
}

double ValueReader::readNumber() {
    constexpr double none = std::numeric_limits<double>::quiet_NaN();
    if (number()) return numberValue().toDouble();
    if (literal(JsonSymbol::StringLiteral)) return quor::toDouble(last().text).value_or(none);
    if (literal(JsonSymbol::True)) return 1;
    if (literal(JsonSymbol::False) || literal(JsonSymbol::Null)) return 0;
    skip();
    return none;
}

int ValueReader::readInteger() {
    const double read = readNumber();
    return std::abs(read) < 0x1p31 ? int(read) : INT_MIN;
}

bool ValueReader::readFlag() {
    if (number()) return numberValue().toDouble() != 0;
    if (literal(JsonSymbol::True)) return true;
    skip();
    return false;
}

} // namespace quorcom::edx
