/*
 * Judges or throws the messages that parsers report, either after collecting them or one at a
 * time.
 */
#include "framework/serial/parsers/reporter.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "framework/serial/parsers/parser_errors.h"

namespace quor::parsers {

bool ListReporter::isOk() const {
    return std::ranges::all_of(content, [](const Message& each) { return each.code == Code::None; });
}

void ListReporter::throwCollected() const {
    std::string text;
    for (const Message& each : content) {
        // The address tells the first message from the others, so blank lines stand only between
        // messages.
        if (&each != content.data()) text += "\n\n";
        if (!each.location.file.empty()) text += each.location.file + ": ";
        text += each.text;
    }
    throw Exception(String(text));
}

void ThrowingReporter::report(const Message& message) {
    if (isError(message.code)) throw ReporterError(message);
}

} // namespace quor::parsers
