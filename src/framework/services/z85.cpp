/*
 * Reads each four bytes as one number, the first byte being the highest, and writes it in base 85.
 */
#include "framework/services/z85.h"

#include "framework/base/exception.h"

namespace quor {

namespace {

constexpr char digits[] =
    "0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ.-:+=^!/*?&<>()[]{}@%$#";
// Without the zero that ends the literal.
constexpr unsigned base = sizeof(digits) - 1;
constexpr int groupBytes = 4;
// Five digits are enough, since 85^5 = 4437053125 exceeds 2^32 = 4294967296.
constexpr int groupDigits = 5;

} // namespace

std::string z85Encode(std::span<const uint8_t> bytes) {
    if (bytes.size() % groupBytes != 0) throw InternalException("Z85 takes four bytes at a time");
    std::string text;
    for (; !bytes.empty(); bytes = bytes.subspan(groupBytes)) {
        uint32_t number = 0;
        for (const uint8_t byte : bytes.first(groupBytes)) number = number << 8 | byte;
        char group[groupDigits];
        // Filled from the back, since the remainder is the lowest digit. Leading zeros stay: 86
        // becomes "00011".
        for (int place = groupDigits - 1; place >= 0; --place, number /= base)
            group[place] = digits[number % base];
        text.append(group, groupDigits);
    }
    return text;
}

} // namespace quor
