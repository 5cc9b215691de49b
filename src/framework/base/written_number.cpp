/*
 * Reads a whole typed text as one finite number, after turning a decimal comma into the point that
 * `std::from_chars` expects in every locale.
 */
#include "framework/base/written_number.h"

#include <charconv>
#include <cmath>
#include <string>

namespace quor {

std::optional<double> writtenNumber(const String& text) {
    std::string number = String::fromTrimmed(text).toUtf8();
    // `std::from_chars` accepts no plus sign. The one in "+-5" stays, so that this text is refused
    // and not read as -5.
    if (number.starts_with('+') && !number.starts_with("+-")) number.erase(0, 1);
    const size_t first = number.starts_with('-'), comma = number.find(',');
    if (comma != number.npos) {
        constexpr size_t group = 3; // the number of digits after a separator of thousands
        // "12,000" is ambiguous and refused, but "0,125" and "1234,567" can only be decimals.
        const bool mayDivideThousands = comma > first && comma <= first + group && number[first] != '0' &&
                                        number.size() == comma + 1 + group &&
                                        number.find_first_not_of("0123456789", comma + 1) == number.npos;
        if (mayDivideThousands) return {};
        number[comma] = '.';
    }
    double value = 0;
    const char* const end = number.data() + number.size();
    const auto [last, error] = std::from_chars(number.data(), end, value);
    // Refuses leftovers such as the second comma of "1,2,3", and also "inf" and "nan", which
    // `std::from_chars` accepts.
    const bool isNumber = error == std::errc() && last == end && std::isfinite(value);
    return isNumber ? std::optional(value) : std::nullopt;
}

} // namespace quor
