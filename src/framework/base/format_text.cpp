#include "framework/base/format_text.h"

#include <cstdarg>
#include <cstdio>

namespace quor {

std::string formatText(const char* format, ...) {
    va_list values;
    va_start(values, format);
    va_list again;
    va_copy(again, values);
    const int length = std::vsnprintf(nullptr, 0, format, values);
    va_end(values);
    std::string text(length > 0 ? static_cast<size_t>(length) : 0, '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, again); // the string has room for the NUL
    va_end(again);
    return text;
}

} // namespace quor
