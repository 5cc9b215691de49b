#pragma once

#include <vector>

#include "framework/serial/parsers/message.h"

namespace quor::parsers {

/// Hears all that parsers have to say.
class Reporter {
  public:
    virtual ~Reporter() = default;
    virtual void report(const Message& message) = 0;
};

/// Keeps the messages in their order.
class ListReporter : public Reporter {
  public:
    void report(const Message& message) override { content.push_back(message); }

    const std::vector<Message>& messages() const { return content; }
    /// No message told of anything, not even of a warning.
    bool isOk() const;
    /// Throws an Exception that tells all messages, each behind the name of its source.
    [[noreturn]] void throwCollected() const;

  private:
    std::vector<Message> content;
};

/// Ends the parser with a ReporterError at the first error, and lets warnings pass.
class ThrowingReporter : public Reporter {
  public:
    void report(const Message& message) override;
};

} // namespace quor::parsers
