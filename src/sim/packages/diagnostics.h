#pragma once

#include <cstdint>
#include <functional>

#include "framework/base/string.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"

namespace quor::parsers {
class Reporter;
}

namespace JwModelPackageLocal {

/// Ends a step of which nothing sensible can follow. The reason has been reported.
struct ValidationStopped {};

/// What the checks of one step report through. A check that fails adds a message and the work goes on, so
/// that the user hears of all problems at once.
class Diagnostics {
  public:
    Diagnostics(quor::parsers::Reporter& reporter, quor::String location)
        : reporter(reporter), location(std::move(location)) {}

    /// Answers the condition. Where it is false, the text is translated, filled with the values and reported.
    template <class... Values>
    bool check(bool condition, const char* text, const Values&... values) {
        if (condition) return true;
        quor::StringArgs message(quor::translate(text));
        ((message = std::move(message).arg(values)), ...);
        report(message);
        return false;
    }
    /// The same, but a failure throws ValidationStopped.
    template <class... Values>
    void require(bool condition, const char* text, const Values&... values) {
        if (!check(condition, text, values...)) throw ValidationStopped();
    }
    void stopIfReported() const;
    uint64_t errorCount() const { return errors; }

    /// Runs a part of the step. When that stops, the step goes on, and fails at its end.
    void runPart(const std::function<void()>& part);

  private:
    friend class DiagnosticsContext;
    void report(const quor::String& message);

    quor::parsers::Reporter& reporter;
    uint64_t errors = 0;
    quor::String location;
};

/// Names the file or entry that messages are about, while it lives.
class DiagnosticsContext {
  public:
    DiagnosticsContext(Diagnostics& diagnostics, const quor::String& location)
        : scope(diagnostics.location, location) {}

  private:
    quor::ValueScope<quor::String> scope;
};

/// True when the step has reported nothing. Exceptions other than ValidationStopped pass through.
bool runValidationStep(quor::parsers::Reporter& reporter, const quor::String& location,
                       const std::function<void(Diagnostics&)>& step);

/// As messages show addresses, identifiers and sums: eight upper-case hexadecimal digits.
quor::String eightDigits(uint32_t value);

} // namespace JwModelPackageLocal
