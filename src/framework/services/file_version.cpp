/*
 * Writes versions as text and reads them back, taking the numbers from left to right.
 */
#include "framework/services/file_version.h"

#include <charconv>

namespace quor {

String FileVersion::toString() const {
    const String text = String("%0.%1.%2").arg(major).arg(minor).arg(release);
    return build ? text + "." + formatInteger(build) : text;
}

FileVersion parseVersion(const String& text) {
    const std::string digits = String::fromTrimmed(text).toUtf8();
    const char* from = digits.data();
    const char* const end = from + digits.size();
    FileVersion version;
    // The first number without a point behind it ends the reading: "3.2b" gives 3, 2, 0, 0. A
    // number too large for its field leaves 0.
    for (uint32_t* number : {&version.major, &version.minor, &version.release, &version.build}) {
        const auto [next, error] = std::from_chars(from, end, *number);
        if (error != std::errc() || next == end || *next != '.') break;
        from = next + 1;
    }
    return version;
}

} // namespace quor
