/*
 * Passes calls on to a property that may vanish, and answers by itself once it is gone. Some
 * methods, such as `getStringValue` and `isDefault`, test `isExpired`, which is also true while
 * the target exists but has expired itself. Others, such as `getName`, need only the target object
 * and test the pointer. The fallbacks come from `PropertyCategory` or directly from `Property`.
 */
#include "widgets/properties/property_category.h"

namespace quor {

namespace {

PropertyCategory textsOf(Property* target) {
    const PropertyCategory* const category = target ? target->asCategory() : nullptr;
    if (!category) return {};
    return {category->getName(), category->getLabel(), category->getDescription()};
}

} // namespace

// The texts of a category are copied, so that its heading stays readable when the target is gone.
// For another property or null they are empty. `wrapsCategory` is set now, as the target can't be
// asked later.
PropertyWeakProxy::PropertyWeakProxy(Property* target)
    : PropertyCategory(textsOf(target)), target(target), wrapsCategory(target && target->asCategory()) {}

const String& PropertyWeakProxy::getName() const {
    return target ? target->getName() : PropertyCategory::getName();
}
const String& PropertyWeakProxy::getLabel() const {
    return target ? target->getLabel() : PropertyCategory::getLabel();
}
const String& PropertyWeakProxy::getDescription() const {
    return target ? target->getDescription() : PropertyCategory::getDescription();
}

String PropertyWeakProxy::getStringValue() const {
    return isExpired() ? String() : target->getStringValue();
}
void PropertyWeakProxy::setStringValue(const String& text) {
    if (target) target->setStringValue(text);
}
void PropertyWeakProxy::notifyValueChanged() {
    if (target) target->notifyValueChanged();
}

wxWindow* PropertyWeakProxy::createEditor(Model* model, wxWindow* parent) {
    return isExpired() ? nullptr : target->createEditor(model, parent);
}
wxWindow* PropertyWeakProxy::createEditor(const PropertyEditorContext& context) {
    return isExpired() ? nullptr : target->createEditor(context);
}
const std::type_info& PropertyWeakProxy::editorType() const {
    return target ? target->editorType() : Property::editorType();
}
void PropertyWeakProxy::destroyEditor(Model* model, wxWindow* editor) {
    // An editor may be left when the target is gone. The fallback is that of `Property`, as the
    // one of `PropertyCategory` does nothing and would leave the window.
    if (target)
        target->destroyEditor(model, editor);
    else
        Property::destroyEditor(model, editor);
}

bool PropertyWeakProxy::isDefault() const {
    return isExpired() || target->isDefault();
}
bool PropertyWeakProxy::shouldStore() const {
    return isExpired() ? PropertyCategory::shouldStore() : target->shouldStore();
}
// Once expired, only the proxy of a category still uses the archive; it stores an empty text as
// its value.
void PropertyWeakProxy::serialize(Archive& archive) {
    if (!isExpired()) {
        target->serialize(archive);
    } else if (wrapsCategory) {
        Property::serialize(archive);
    }
}

bool PropertyWeakProxy::isEditable() const {
    return !isExpired() && target->isEditable();
}
bool PropertyWeakProxy::isEnabled() const {
    return target ? target->isEnabled() : Property::isEnabled();
}
void PropertyWeakProxy::setEnabled(bool enable) {
    if (target)
        target->setEnabled(enable);
    else
        Property::setEnabled(enable);
}
bool PropertyWeakProxy::isVisible() const {
    return target ? target->isVisible() : Property::isVisible();
}
void PropertyWeakProxy::setVisible(bool show) {
    if (target)
        target->setVisible(show);
    else
        Property::setVisible(show);
}

bool PropertyWeakProxy::isExpanded() const {
    return hasOwnExpansion() ? PropertyCategory::isExpanded() : target->isExpanded();
}
void PropertyWeakProxy::setExpanded(bool expand) {
    if (hasOwnExpansion())
        PropertyCategory::setExpanded(expand);
    else
        target->setExpanded(expand);
}

bool PropertyWeakProxy::isInherited() const {
    return target && target->isInherited();
}
// `Property::resetToInherited` reaches the target by this method and `isInherited`. Without a
// target it returns false.
void PropertyWeakProxy::setInherited(bool inherit) {
    if (target) target->setInherited(inherit);
}
bool PropertyWeakProxy::canInherit() const {
    return target && target->canInherit();
}

} // namespace quor
