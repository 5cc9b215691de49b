#include "framework/base/numbers.h"

#include <charconv>
#include <string>

namespace quor {

String formatDouble(double value, char format, int precision) {
    const auto style = format == 'f' || format == 'F'   ? std::chars_format::fixed
                       : format == 'e' || format == 'E' ? std::chars_format::scientific
                                                        : std::chars_format::general;
    std::string text(400 + (precision > 0 ? precision : 0), '\0');
    const auto end =
        std::to_chars(text.data(), text.data() + text.size(), value, style, precision < 0 ? 6 : precision);
    text.resize(end.ptr - text.data());
    return String(text);
}

} // namespace quor
