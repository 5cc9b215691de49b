#include "framework/serial/parsers/reporter.h"

#include <algorithm>

#include "framework/serial/parsers/parser_errors.h"

namespace quor::parsers {

bool ListReporter::isOk() const {
    return std::ranges::all_of(content, [](const Message& each) { return each.code == Code::None; });
}

void ThrowingReporter::report(const Message& message) {
    if (isError(message.code)) throw ReporterError(message);
}

} // namespace quor::parsers
