#include "widgets/properties/colour_property_policy.h"

#include "framework/serial/archive/archive.h"

namespace quor {

void ColourPropertyPolicy::serialize(TypedProperty<ColourRgba>& property, Archive& archive) const {
    const ColourRgba before = property.getValue();
    String text = colourToString(before);
    if (isStoredBare) {
        archive.serialize(text);
    } else {
        archive.serializeElement("value", text);
    }
    if (!archive.isLoading()) return;
    // Old files hold lists of three numbers, which say nothing of the alpha.
    const std::optional<ColourRgba> loaded = colourFromText(text, before.alpha);
    if (loaded) property.assignValue(*loaded);
}

template class Property2<ColourRgba, ColourPropertyPolicy>;

} // namespace quor
