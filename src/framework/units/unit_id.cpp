/*
 * Converts unit ids from and to their stored text, "quantity:unit:qualifier".
 */
#include "framework/units/unit_id.h"

#include "framework/base/text_range.h"

namespace quor::units {

UnitID UnitID::fromText(const String& text) {
    std::wstring_view rest = text.view();
    if (rest.find(L':') == rest.npos) return {text, {}, {}};
    const std::wstring_view quantity = nextToken(rest, L':');
    const std::wstring_view unit = nextToken(rest, L':');
    // The rest may be empty or contain more colons; it becomes the qualifier as it is.
    return {unit, quantity, rest};
}

String UnitID::toText() const {
    // Without quantity and qualifier no colon is written, matching `fromText`.
    if (quantity.empty() && qualifier.empty()) return unit;
    const String text = quantity + ":" + unit;
    return qualifier.empty() ? text : text + ":" + qualifier;
}

} // namespace quor::units
