#include "widgets/properties/integer_policies.h"

#include "framework/base/numbers.h"

namespace quor {

namespace {

/// A number may carry the mark of its own base, as it does where it is shown.
int64_t numberOf(const String& text, int base) {
    const std::string utf8 = text.toUtf8();
    const NumberText marked = detectNumberBase(utf8);
    return requireNumber<int64_t>(marked.base == base ? String(marked.digits) : text, base);
}

} // namespace

std::optional<NearestInteger> BoundedIntPolicy::fromText(const String& text) const {
    return fromVariant(requireNumber<int64_t>(text, detectedBase));
}

std::optional<NearestInteger> BoundedIntPolicy::fromVariant(const Variant& value) const {
    if (value.isText()) return fromText(value.toString());
    return NearestInteger{std::clamp(value.toInt64(), minimum, maximum)};
}

String SignedIntPolicy::toText(int64_t value) const {
    return formatInteger(value, 0, base);
}

std::optional<NearestInteger> SignedIntPolicy::fromText(const String& text) const {
    return NearestInteger{numberOf(text, base)};
}

std::optional<NearestInteger> SignedIntPolicy::fromVariant(const Variant& value) const {
    return value.isText() ? fromText(value.toString()) : NearestInteger{value.toInt64()};
}

String UnsignedIntPolicy::toText(unsigned value, size_t bytes) const {
    const int digits = static_cast<int>(bytes);
    if (base == 2) return "0b" + formatInteger(value, 8 * digits, 2, '0');
    if (base == 16) return "0x" + formatInteger(value, 2 * digits, 16, '0');
    return formatInteger(value, 0, base);
}

std::optional<NearestInteger> UnsignedIntPolicy::fromText(const String& text) const {
    return NearestInteger{numberOf(text, base)};
}

std::optional<NearestInteger> UnsignedIntPolicy::fromVariant(const Variant& value) const {
    return value.isText() ? fromText(value.toString()) : NearestInteger{value.toInt64()};
}

template class Property2<unsigned char, BoundedIntPolicy>;
template class Property2<short, BoundedIntPolicy>;
template class Property2<unsigned short, BoundedIntPolicy>;
template class Property2<unsigned, BoundedIntPolicy>;
template class Property2<short, SignedIntPolicy>;
template class Property2<unsigned short, UnsignedIntPolicy>;
template class Property2<unsigned, UnsignedIntPolicy>;
template class Property2<CanId, CanIdPropertyPolicy>;

} // namespace quor
