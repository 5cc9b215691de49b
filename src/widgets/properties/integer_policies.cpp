/*
 * Converts whole numbers and CAN identifiers between text, Variant and stored value, and creates
 * the editors for them. Integers travel as int64_t in both directions, which lets one binding
 * function serve signed and unsigned edits. Where an editor is taken over from another property,
 * its range or base is set again before it is bound, because binding shows the value at once. The
 * template instances at the end give the header's extern declarations their code.
 */
#include "widgets/properties/integer_policies.h"

#include "framework/base/numbers.h"
#include "framework/serial/archive/archive.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/integer_edit.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/properties/editor_binding.h"

namespace quor {

namespace {

/// Reads a number, which may begin with the mark of its base, such as "0x".
int64_t numberOf(const String& text, int base) {
    // Strips the mark only if it fits the expected base: in base 16, "0x1F" is parsed as "1F". In
    // base 10 the same text is passed on whole, with its mark.
    const std::string utf8 = text.toUtf8();
    const NumberText marked = detectNumberBase(utf8);
    return requireNumber<int64_t>(marked.base == base ? String(marked.digits) : text, base);
}

// Numbers above the greatest int64_t become that number, where a plain cast would make an unsigned
// 2^63 negative. The comparison is correct for signed and unsigned types alike.
int64_t nearestSigned(std::integral auto value) {
    constexpr int64_t greatest = std::numeric_limits<int64_t>::max();
    return std::cmp_greater(value, greatest) ? greatest : static_cast<int64_t>(value);
}

/// Connects an editor for whole numbers with its property.
template <class Editor>
wxWindow* bindInteger(Property& property, Editor* editor) {
    using Number = decltype(editor->value());
    // Writes when the editor commits a value. The refresh that follows each write shows what the
    // property really holds, even if it refused or altered the number.
    bindEditor(
        property, editor, editor->valueCommitted,
        [&property, editor] { editor->setValue(static_cast<Number>(property.getVariant().toInt64())); },
        [&property](Number value) { property.setVariant(nearestSigned(value)); });
    return editor;
}

wxWindow* createSpinBox(Property& property, const PropertyEditorContext& context,
                        const BoundedIntPolicy& policy, long style) {
    auto* const box =
        takeEditor<qwx::SpinBox>(context, policy.minimum, policy.maximum, policy.minimum, style);
    // A new box already has this range, but a reused one still has that of its former property. It
    // must be set before binding, which shows the value.
    box->setRange(policy.minimum, policy.maximum);
    bindEditor(
        property, box, box->valueChanged,
        [&property, box] { box->showValue(property.getVariant().toInt64()); },
        [&property](int64_t value) { property.setVariant(value); });
    return box;
}

/// True if a double can hold the number exactly. Dragging a spin box's label uses doubles.
bool isExactDouble(int64_t value) {
    // A double has 53 binary digits, so the limit is 2^53 = 9007199254740992. The next number,
    // 2^53 + 1, would be rounded.
    constexpr int64_t exactRange = int64_t{1} << std::numeric_limits<double>::digits;
    return value >= -exactRange && value <= exactRange;
}

} // namespace

void IntegerPolicy::serialize(Property& property, Archive& archive) const {
    if (!archive.isLoading()) return PropertyPolicy::serialize(property, archive);
    // The property stays as it is unless the archive reports that it has read the attribute.
    if (int64_t number = 0; archive.serializeAttribute("value", number)) property.setVariant(number);
}

std::optional<NearestInteger> BoundedIntPolicy::fromText(const String& text) const {
    // The number goes on as a Variant that isn't text, so it is clamped there and doesn't come
    // back here. With the range 0 to 255, "0x200" is read as 512 and becomes 255.
    return fromVariant(requireNumber<int64_t>(text, detectedBase));
}

std::optional<NearestInteger> BoundedIntPolicy::fromVariant(const Variant& value) const {
    if (value.isText()) return fromText(value.toString());
    return NearestInteger{std::clamp(value.toInt64(), minimum, maximum)};
}

wxWindow* BoundedIntPolicy::createEditor(Property& property, const PropertyEditorContext& context,
                                         long style) const {
    // If either end of the range is beyond 2^53, a text box replaces the spin box.
    if (!isExactDouble(minimum) || !isExactDouble(maximum))
        return bindInteger(property, takeEditor<qwx::IntEdit>(context, 0, 10, style));
    if (style != wxBORDER_NONE) return createSpinBox(property, context, *this, style);
    // Without a border, the box sits in a new panel. It must be the panel's child, so the context
    // passed on names the panel as parent and leaves out the former editor.
    qwx::Panel* const panel = createInsetPanel(context.parent);
    placeInset(panel, createSpinBox(property, {context.model, panel}, *this, style));
    return panel;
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

wxWindow* SignedIntPolicy::createEditor(Property& property, const PropertyEditorContext& context,
                                        long style) const {
    auto* const edit = takeEditor<qwx::IntEdit>(context, 0, base, style);
    // Only a reused edit can differ here, as a new one is constructed with this base.
    if (edit->base() != base) edit->setBase(base);
    return bindInteger(property, edit);
}

String UnsignedIntPolicy::toText(unsigned value, size_t bytes) const {
    // The width follows the size of the type: a two-byte 10 is shown as "0x000A" in base 16 and
    // with 16 digits in base 2. Other bases get no padding.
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

wxWindow* UnsignedIntPolicy::createEditor(Property& property, const PropertyEditorContext& context,
                                          long style) const {
    // This editor is created anew each time and doesn't replace a former one by reuse. Binding
    // gives it the tie that it needs.
    if (hasHexOption) return bindInteger(property, new qwx::UIntEditWithHexOption(context.parent, 0, style));
    auto* const edit = takeEditor<qwx::UIntEdit>(context, 0, base, style);
    if (edit->base() != base) edit->setBase(base);
    return bindInteger(property, edit);
}

wxWindow* CanIdPropertyPolicy::createEditor(TypedProperty<CanId>& property,
                                            const PropertyEditorContext& context, long style) const {
    auto* const edit = takeEditor<qwx::CanIdEdit>(context, CanId(), qwx::canIdDisplayFormat(), style);
    // Uses the property's typed value instead of a Variant, and writes at each valueChanged.
    bindEditor(
        property, edit, edit->valueChanged, [&property, edit] { edit->setValue(property.getValue()); },
        [&property](CanId value) { property.assignValue(value); });
    return edit;
}

// This list must match the extern declarations in the header. A type that is declared there but
// missing here fails to link.
template class Property2<unsigned char, BoundedIntPolicy>;
template class Property2<short, BoundedIntPolicy>;
template class Property2<unsigned short, BoundedIntPolicy>;
template class Property2<unsigned, BoundedIntPolicy>;
template class Property2<short, SignedIntPolicy>;
template class Property2<unsigned short, UnsignedIntPolicy>;
template class Property2<unsigned, UnsignedIntPolicy>;
template class Property2<CanId, CanIdPropertyPolicy>;

} // namespace quor
