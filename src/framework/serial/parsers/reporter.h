#pragma once

#include <vector>

#include "framework/serial/parsers/message.h"

namespace quor::parsers {

/// Receives all messages of parsers.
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
    /// True if there is no error and no warning.
    bool isOk() const;
    /// Throws an Exception with the texts of all messages.
    [[noreturn]] void throwCollected() const;

  private:
    std::vector<Message> content;
};

/// Throws a ReporterError at the first error. Ignores warnings.
class ThrowingReporter : public Reporter {
  public:
    void report(const Message& message) override;
};

} // namespace quor::parsers
