#pragma once

#include <utility>

#include "framework/base/exception.h"
#include "framework/serial/parsers/message.h"

namespace quor::parsers {

/// Thrown when a parser gives up. The text begins with the place in the source.
class ErrorException : public Exception {
  public:
    explicit ErrorException(Message message)
        : Exception(String(formatMessage(message.location, message.text))), content(std::move(message)) {}

    const Message& details() const { return content; }

  private:
    Message content;
};

/// Thrown for an error if nobody collects the messages.
class ReporterError : public ErrorException {
  public:
    explicit ReporterError(const Message& message)
        : ErrorException(
              {message.code, message.location, std::string(codeName(message.code)) + ": " + message.text}) {}
};

} // namespace quor::parsers
