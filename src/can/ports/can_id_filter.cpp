#include "can/ports/can_id_filter.h"

#include <charconv>

using quor::CanId;

bool CanIdFilter::passes(const quor::qcap::Record& record) const {
    if (!id) return true;
    const auto own = record.canId();
    return own && own->number() == id->number() && own->isExtended() == id->isExtended();
}

std::optional<CanIdFilter> parseCanIdFilter(const quor::String& text) {
    const std::string trimmed = quor::String::fromTrimmed(text).lower().toUtf8();
    if (trimmed.empty()) return CanIdFilter();
    std::string_view digits = trimmed;
    if (digits.starts_with("0x")) digits.remove_prefix(2);
    const bool isMarked = digits.ends_with('x');
    if (isMarked) digits.remove_suffix(1);

    uint32_t number = 0;
    const auto [end, error] = std::from_chars(digits.begin(), digits.end(), number, 16);
    if (error != std::errc() || end != digits.end() || digits.size() > 8 || number > CanId::extendedMask)
        return std::nullopt;
    return CanIdFilter{isMarked || number > CanId::standardMask ? CanId::extended(number)
                                                                : CanId::standard(number)};
}
