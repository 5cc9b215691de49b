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

/// Thrown when a validation step can't continue. The reason was reported before.
struct ValidationStopped {};

/// Reports the problems that the checks of a step find. After a failed check, the step continues, so that the
/// user sees all problems at once.
class Diagnostics {
  public:
    Diagnostics(quor::parsers::Reporter& reporter, quor::String location)
        : reporter(reporter), location(std::move(location)) {}

    /// Returns the condition. If it is false, the text is translated, filled with the values, and reported.
    template <class... Values>
    bool check(bool condition, const char* text, const Values&... values) {
        if (condition) return true;
        quor::StringArgs message(quor::translate(text));
        ((message = std::move(message).arg(values)), ...);
        report(message);
        return false;
    }
    /// Does the same as `check`, but throws ValidationStopped if the condition is false.
    template <class... Values>
    void require(bool condition, const char* text, const Values&... values) {
        if (!check(condition, text, values...)) throw ValidationStopped();
    }
    void stopIfReported() const;
    uint64_t errorCount() const { return errors; }

    /// Runs a part of the step. If the part throws ValidationStopped, the step continues.
    void runPart(const std::function<void()>& part);

  private:
    friend class DiagnosticsContext;
    void report(const quor::String& message);

    quor::parsers::Reporter& reporter;
    uint64_t errors = 0;
    quor::String location;
};

/// Sets the file or the entry that is named in messages, as long as this object exists.
class DiagnosticsContext {
  public:
    DiagnosticsContext(Diagnostics& diagnostics, const quor::String& location)
        : scope(diagnostics.location, location) {}

  private:
    quor::ValueScope<quor::String> scope;
};

/// Runs a step, and returns true if it has reported nothing.
bool runValidationStep(quor::parsers::Reporter& reporter, const quor::String& location,
                       const std::function<void(Diagnostics&)>& step);

/// Returns eight upper-case hexadecimal digits.
quor::String eightDigits(uint32_t value);

} // namespace JwModelPackageLocal
