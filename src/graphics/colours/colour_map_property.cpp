/*
 * Connects properties that hold a `ColourGradient` to display texts, archives and the picker that
 * edits them. The conversions to text, to the archive and to the editor start from the property's
 * value, while loading and editing assign a new one. The setup is held weakly; it supplies the
 * colours of shared presets on loading and is handed to the picker.
 */
#include "graphics/colours/colour_map_property.h"

#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"
#include "graphics/colours/colour_map_picker.h"
#include "setup/model/setup.h"
#include "setup/store/setup_item_adaptor.h"
#include "widgets/properties/editor_binding.h"
#include "widgets/properties/property_errors.h"

ColourMapPropertyPolicy::ColourMapPropertyPolicy(Setup& setup, quor::GuardedObject* owner)
    : setup(setup.weak_from_this()), owner(owner) {}

quor::String ColourMapPropertyPolicy::toText(const ColourGradient& gradient) const {
    return gradient.style == ColourGradient::Style::SharedPreset ? gradient.preset
                                                                 : ColourGradient::styleName(gradient.style);
}

std::optional<ColourGradient> ColourMapPropertyPolicy::fromText(const quor::String&) const {
    throw quor::InternalException("ColourMapPropertyPolicy::setStringValue unexpected");
}

quor::Variant ColourMapPropertyPolicy::toVariant(const ColourGradient&) const {
    throw quor::PropertyError(quor::translate("Colour Map: Property not convertable to variant"));
}

std::optional<ColourGradient> ColourMapPropertyPolicy::fromVariant(const quor::Variant&) const {
    throw quor::PropertyError(quor::translate("Colour Map: Property not convertable from variant"));
}

void ColourMapPropertyPolicy::serialize(quor::TypedProperty<ColourGradient>& property,
                                        quor::Archive& archive) const {
    // Loading starts from a default gradient, so nothing of the property's old value is mixed into
    // the loaded one.
    ColourGradient gradient = archive.isLoading() ? ColourGradient() : property.getValue();
    gradient.serialize(archive);
    if (!archive.isLoading()) return;
    // The archive has only the name of a preset. The setup has the colours.
    if (const std::shared_ptr<Setup> owner = setup.lock();
        owner && gradient.style == ColourGradient::Style::SharedPreset)
        if (const auto preset = findColourGradient(owner->getInfoItem().get(), gradient.preset))
            gradient.stops = preset->stops;
    // Without the setup or the preset, the gradient keeps the stops it had after `serialize`.
    property.assignValue(gradient);
}

wxWindow* ColourMapPropertyPolicy::createEditor(quor::TypedProperty<ColourGradient>& property,
                                                const quor::PropertyEditorContext& context,
                                                long style) const {
    auto* const picker =
        quor::takeEditor<ColourMapPicker>(context, std::shared_ptr<Setup>(), ColourGradient(), style);
    // This conversion throws std::bad_weak_ptr if the setup is gone, whereas `lock` in `serialize`
    // tolerates that.
    picker->setSetup(std::shared_ptr<Setup>(setup));
    picker->numberKind = property.isMulti() ? nullptr : kind; // the kinds of several objects may differ
    picker->setPreviewTarget(dynamic_cast<ColourGradientWithPreview*>(owner.get()));
    // Both functions keep a reference to the property, so it must outlive the binding. The first
    // copies the property's value into the picker, the second stores what the picker reports.
    quor::bindEditor(
        property, picker, picker->changed, [&property, picker] { picker->setValue(property.getValue()); },
        [&property](const ColourGradient& gradient) { property.assignValue(gradient); });
    return picker;
}

template class quor::Property2<ColourGradient, ColourMapPropertyPolicy>;
