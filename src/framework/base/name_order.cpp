/*
 * Orders names by walking both texts in step. Where both have a digit, the whole runs of digits
 * are compared as numbers; elsewhere single characters are compared without case.
 */
#include "framework/base/name_order.h"

#include <algorithm>
#include <cwctype>

#include "framework/base/characters.h"

namespace quor {

namespace {

/// Removes the number at the start of a text, and returns its digits without leading zeros.
std::wstring_view takeNumber(std::wstring_view& text) {
    const auto end = std::ranges::find_if_not(text, &isDigit) - text.begin();
    std::wstring_view digits = text.substr(0, size_t(end));
    text.remove_prefix(size_t(end));
    // For "00" nothing but zeros is found, and the minimum leaves an empty text, which sorts below
    // other numbers.
    digits.remove_prefix(std::min(digits.find_first_not_of(L'0'), digits.size()));
    return digits;
}

} // namespace

int compareNames(const String& left, const String& right) {
    std::wstring_view one = left.view(), other = right.view();
    while (!one.empty() && !other.empty()) {
        if (isDigit(one.front()) && isDigit(other.front())) {
            const std::wstring_view number = takeNumber(one), otherNumber = takeNumber(other);
            // Without leading zeros, more digits mean a larger number. So nothing is converted,
            // and long numbers can't overflow.
            if (number.size() != otherNumber.size()) return number.size() < otherNumber.size() ? -1 : 1;
            if (const int order = number.compare(otherNumber); order != 0) return order;
            continue;
        }
        if (one.front() != other.front()) {
            const auto letter = std::towlower(one.front()), otherLetter = std::towlower(other.front());
            if (letter != otherLetter) return letter < otherLetter ? -1 : 1;
        }
        one.remove_prefix(1);
        other.remove_prefix(1);
    }
    // The text that ends first comes first: "Oil" before "Oil 2".
    return int(!one.empty()) - int(!other.empty());
}

} // namespace quor
