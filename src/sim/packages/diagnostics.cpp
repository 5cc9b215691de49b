/*
 * Counts and passes on the problems of a validation step, and keeps a stopped step from ending its
 * caller. `runValidationStep` gives the step a new Diagnostics, so its result depends on that
 * step's errors alone.
 */
#include "sim/packages/diagnostics.h"

#include "framework/base/hex.h"
#include "framework/serial/parsers/reporter.h"

namespace JwModelPackageLocal {

void Diagnostics::report(const quor::String& message) {
    constexpr auto plainError = quor::parsers::Code(2);
    ++errors;
    reporter.report({.code = plainError, .location = {.file = location.toUtf8()}, .text = message.toUtf8()});
}

void Diagnostics::stopIfReported() const {
    if (errors != 0) throw ValidationStopped();
}

// Only ValidationStopped is caught; other exceptions leave the step.
void Diagnostics::runPart(const std::function<void()>& part) {
    try {
        part();
    } catch (const ValidationStopped&) {
        // The reason has been reported.
    }
}

bool runValidationStep(quor::parsers::Reporter& reporter, const quor::String& location,
                       const std::function<void(Diagnostics&)>& step) {
    Diagnostics diagnostics(reporter, location);
    diagnostics.runPart([&] { step(diagnostics); });
    return diagnostics.errorCount() == 0;
}

// The highest byte comes first and leading zeros stay: 0x500 gives "00000500".
quor::String eightDigits(uint32_t value) {
    const uint8_t bytes[] = {uint8_t(value >> 24), uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value)};
    return quor::toHexUpper(bytes);
}

} // namespace JwModelPackageLocal
