/*
 * Writes a port's notes to the log, problems as warnings.
 */
#include "can/ports/port.h"

#include "framework/base/log.h"

namespace quor {

void Port::note(const String& text, bool isProblem) {
    logging::Log::write(isProblem ? logging::Level::Warning : logging::Level::Info, text);
}

} // namespace quor
