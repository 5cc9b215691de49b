/*
 * Implements what properties share whatever the type of their value: comparing and storing go
 * through the text of the value, and conditions set the flags for enabled and visible. Subclasses
 * supply the text by `getStringValue` and `setStringValue`.
 */
#include "widgets/properties/property.h"

#include "framework/serial/archive/archive.h"
#include "widgets/windows/destroy_later.h"

namespace quor {

bool Property::equals(const Property& other) const {
    return getStringValue() == other.getStringValue();
}

wxWindow* Property::createEditor(const PropertyEditorContext& context) {
    return createEditor(context.model, context.parent);
}

void Property::destroyEditor(Model*, wxWindow* editor) {
    qwx::destroyLater(editor);
}

void Property::serialize(Archive& archive) {
    String text;
    if (!archive.isLoading()) text = getStringValue();
    const bool exists = archive.serializeAttribute("value", text);
    if (!archive.isLoading()) return;
    // A missing attribute leaves the text untouched and only marks the value as inherited.
    if (exists) setStringValue(text);
    setInherited(!exists);
}

void Property::setVisible(bool show) {
    visible = show;
    changed.emit(this);
}

void Property::setEnabledWhen(Condition condition) {
    enabledWhen = std::move(condition);
    updateEnabled();
}

void Property::setVisibleWhen(Condition condition) {
    visibleWhen = std::move(condition);
    updateVisible();
}

bool Property::updateEnabled() {
    // The condition isn't called for an expired property, as it may use the destroyed object.
    if (!enabledWhen || isExpired()) return false;
    const bool enable = enabledWhen();
    if (enable == isEnabled()) return false;
    setEnabled(enable);
    return true;
}

bool Property::updateVisible() {
    if (!visibleWhen || isExpired()) return false;
    const bool show = visibleWhen();
    if (show == isVisible()) return false;
    setVisible(show);
    return true;
}

bool Property::resetToInherited() {
    setInherited(true);
    // Asks again, as the default `setInherited` does nothing; the result is then false.
    return isInherited();
}

RCPtr<Property> Property::createMultiProperty(std::span<Property* const>) const {
    return nullptr;
}

} // namespace quor
