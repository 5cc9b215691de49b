#include "framework/base/exception.h"

namespace quor {

Exception::Exception(const String& message) : std::runtime_error(message.toUtf8()), text(message) {}

} // namespace quor
