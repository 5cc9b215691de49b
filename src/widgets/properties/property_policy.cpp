/*
 * Supplies the default behaviour of policies: values are stored as their shown text, and editors
 * are destroyed with a delay.
 */
#include "widgets/properties/property_policy.h"

#include "framework/serial/archive/archive.h"
#include "widgets/windows/destroy_later.h"

namespace quor {

void PropertyPolicy::serialize(Property& property, Archive& archive) const {
    // The shown text is needed only for storing. Loading starts with an empty one.
    serializeText(property, archive, archive.isLoading() ? String() : property.getStringValue());
}

void PropertyPolicy::serializeText(Property& property, Archive& archive, String storedText) {
    const bool exists = archive.serializeAttribute("value", storedText);
    if (exists && archive.isLoading()) property.setStringValue(storedText);
}

void PropertyPolicy::destroyEditor(Property&, wxWindow* editor) const {
    qwx::destroyLater(editor);
}

} // namespace quor
