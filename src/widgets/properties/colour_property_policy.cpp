#include "widgets/properties/colour_property_policy.h"

#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"
#include "widgets/inputs/colour_picker.h"
#include "widgets/properties/editor_binding.h"

namespace quor {

void ColourPropertyPolicy::serialize(TypedProperty<ColourRgba>& property, Archive& archive) const {
    const ColourRgba before =
        archive.isLoading() && property.isExpired() ? ColourRgba() : property.getValue();
    String text = colourToString(before);
    if (isStoredBare) {
        archive.serialize(text);
    } else {
        archive.serializeElement("value", text);
    }
    if (!archive.isLoading()) return;
    // Colours in old files have no alpha, so the alpha keeps its value.
    const std::optional<ColourRgba> loaded = colourFromText(text, before.alpha);
    if (!loaded) throw Exception(translate("\"%0\" is no colour.").arg(text));
    property.assignValue(*loaded);
}

wxWindow* ColourPropertyPolicy::createEditor(TypedProperty<ColourRgba>& property,
                                             const PropertyEditorContext& context, long style) const {
    auto* const picker = takeEditor<qwx::ColourPicker>(context, style);
    picker->setColourAndDefault(property.getValue()); // the user can return to this colour
    bindEditor(
        property, picker, picker->colourChanged,
        [&property, picker] { picker->setColour(property.getValue()); },
        [&property](const qwx::SmartColour& colour) {
            if (!colour.isUnset()) property.assignValue(colour.colour());
        });
    if (unsetColour)
        tieOf(picker)->connect(picker->unsetChosen, [property = GuardedPtr(&property), unset = unsetColour] {
            if (property && !property->isExpired()) writeEntered([&] { property->assignValue(unset()); });
        });
    return picker;
}

template class Property2<ColourRgba, ColourPropertyPolicy>;

} // namespace quor
