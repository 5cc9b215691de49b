/*
 * Connects font properties to the font selector. The selector reports an edit as a function, which
 * is applied to a copy of the property's font before the result is assigned. During that
 * assignment `runningEdit` points to the function, so that a property for several gauges can
 * repeat the same change on each member's own font.
 */
#include "graphics/fonts/gauge_font_property.h"

#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "framework/serial/archive/archive.h"
#include "graphics/fonts/gauge_font_selector.h"
#include "setup/model/setup.h"
#include "widgets/properties/editor_binding.h"
#include "widgets/properties/property_errors.h"

namespace {

/// The user's edit, while it is applied to all selected fonts; otherwise null.
const GaugeFontSelector::Edit* runningEdit = nullptr;

} // namespace

// The weak pointer doesn't keep the setup alive, so users have to `lock` it and expect null.
GaugeFontPropertyPolicy::GaugeFontPropertyPolicy(Setup& setup) : setup(setup.weak_from_this()) {}

std::optional<GaugeFont> GaugeFontPropertyPolicy::fromText(const quor::String&) const {
    throw quor::InternalException("Unexpected GaugeFontPropertyPolicy::setStringValue");
}

quor::Variant GaugeFontPropertyPolicy::toVariant(const GaugeFont&) const {
    throw quor::PropertyError(quor::translate("Gauge Font: Property not convertable to variant"));
}

std::optional<GaugeFont> GaugeFontPropertyPolicy::fromVariant(const quor::Variant&) const {
    throw quor::PropertyError(quor::translate("Gauge Font: Property not convertable from variant"));
}

void GaugeFontPropertyPolicy::serialize(quor::TypedProperty<GaugeFont>& property,
                                        quor::Archive& archive) const {
    // Loading starts from a default font that the archive fills; saving works on a copy and
    // assigns nothing.
    GaugeFont font = archive.isLoading() ? GaugeFont() : property.getValue();
    font.serialize(archive);
    if (archive.isLoading()) property.assignValue(font);
}

wxWindow* GaugeFontPropertyPolicy::createEditor(quor::TypedProperty<GaugeFont>& property,
                                                const quor::PropertyEditorContext& context,
                                                long style) const {
    auto* const selector =
        quor::takeEditor<GaugeFontSelector>(context, quor::translate("Select Font"), GaugeFont(), style);
    selector->setSetup(setup.lock());
    quor::bindEditor(
        property, selector, selector->edited,
        [&property, selector] { selector->setFont(property.getValue()); },
        [&property](const GaugeFontSelector::Edit& edit) {
            GaugeFont font = property.getValue();
            edit(font);
            const quor::ValueScope running(runningEdit, &edit);
            property.assignValue(font);
        });
    return selector;
}

template <>
void quor::MultiProperty<GaugeFont, GaugeFontPropertyPolicy>::setValue(const GaugeFont& font) {
    const auto targets = members; // receivers of the first change may destroy this property
    for (const auto& member : targets) {
        // Checked in each round, as an earlier assignment may have ended this member.
        if (member->isExpired()) continue;
        // If the edit sets the size to 20, "Arial,14" and "Courier,10" become "Arial,20" and
        // "Courier,20". Without a running edit, both become `font`.
        GaugeFont changed = runningEdit ? member->getValue() : font;
        if (runningEdit) (*runningEdit)(changed);
        member->assignValue(changed);
    }
}

template class quor::Property2<GaugeFont, GaugeFontPropertyPolicy>;
