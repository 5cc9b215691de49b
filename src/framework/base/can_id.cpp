#include "framework/base/can_id.h"

#include <charconv>

#include "framework/base/numbers.h"
#include "framework/base/text_range.h"

namespace quor {

namespace {

// Returns the position of the identifier in a controller's register.
int registerShift(bool isExtended) {
    return isExtended ? 3 : 5;
}

/// Reads a number. Returns nothing if the text has anything but digits.
std::optional<uint32_t> readDigits(std::string_view digits, int base) {
    const char* const end = digits.data() + digits.size();
    uint32_t value = 0;
    const auto [last, error] = std::from_chars(digits.data(), end, value, base);
    return error == std::errc() && last == end ? std::optional(value) : std::nullopt;
}

/// Reads a number, also with a mark such as "0x".
std::optional<uint32_t> readWholeNumber(const String& text, int base) {
    const std::string utf8 = String::fromTrimmed(text).toUtf8();
    const NumberText marked = detectNumberBase(utf8);
    const NumberText number = base == detectedBase || marked.base == base ? marked : NumberText{base, utf8};
    return number.base == 0 ? std::nullopt : readDigits(number.digits, number.base);
}

} // namespace

String formatCanIdText(CanId id) {
    return String("#%0").arg(id.number(), id.isExtended() ? 8 : 3, 16, '0');
}

std::optional<CanId> parseCanIdText(const String& text) {
    const std::string utf8 = text.toUtf8();
    std::string_view digits = trimmed(utf8);
    const bool isAsShown = digits.starts_with("0x"); // users copy it from the program's windows
    if (!isAsShown && !digits.starts_with('#')) return {};
    digits.remove_prefix(isAsShown ? 2 : 1);
    const std::optional<uint32_t> number = readDigits(digits, 16);
    if (!number) return {};
    return digits.size() > 3 || *number > CanId::standardMask ? CanId::extended(*number)
                                                              : CanId::standard(*number);
}

String formatCanId(CanId id, CanIdFormat format) {
    if (format == CanIdFormat::Decimal) return toString(id.number());
    const bool isRegister = format == CanIdFormat::Register;
    const uint32_t shown = isRegister ? id.number() << registerShift(id.isExtended()) : id.number();
    const int width = id.isExtended() ? 8 : isRegister ? 4 : 3;
    return String("0x%1").arg(shown, width, 16, '0');
}

std::optional<CanId> parseCanId(const String& text, CanIdKind kind, CanIdFormat format) {
    const bool isExtended = kind == CanIdKind::Extended;
    std::optional<uint32_t> number =
        readWholeNumber(text, format == CanIdFormat::Decimal ? detectedBase : 16);
    if (!number) return {};
    if (format == CanIdFormat::Register) *number >>= registerShift(isExtended);
    constexpr uint32_t markInDatabases = 1u << 31; // set for extended identifiers
    if (isExtended) *number &= ~markInDatabases;
    if (*number > (isExtended ? CanId::extendedMask : CanId::standardMask)) return {};
    return isExtended ? CanId::extended(*number) : CanId::standard(*number);
}

} // namespace quor
