/*
 * Provides the heading above a group of properties and a proxy for a property owned elsewhere. The
 * heading answers with constants or its own fields and ignores written values. The proxy derives
 * from it so that `asCategory` can return the proxy itself, and it overrides what must come from
 * the target instead. Whether a proxy counts as a heading is decided when it is created, not by
 * its class.
 */
#pragma once

#include "widgets/properties/property.h"

namespace quor {

/// A heading above properties. It has no value.
class PropertyCategory : public Property {
  public:
    PropertyCategory() = default;
    PropertyCategory(String name, String label, String description = {})
        : name(std::move(name)), label(std::move(label)), description(std::move(description)) {}

    /// Decides whether the properties below the heading are stored.
    void setStored(bool store) { stored = store; }

    const String& getName() const override { return name; }
    const String& getLabel() const override { return label; }
    const String& getDescription() const override { return description; }
    String getStringValue() const override { return {}; }
    void setStringValue(const String&) override {}
    Variant getVariant() const override { return {}; }
    void setVariant(const Variant&) override {}
    using Property::createEditor;
    // The overload with a context ends here, too, so a heading gets no editor by either.
    wxWindow* createEditor(Model*, wxWindow*) override { return nullptr; }
    void destroyEditor(Model*, wxWindow*) override {}
    bool isDefault() const override { return true; }
    // The base would return `!isDefault()`, which is false for a heading.
    bool shouldStore() const override { return stored; }
    bool isEditable() const override { return false; }
    bool isCategory() const override { return true; }
    PropertyCategory* asCategory() override { return this; }
    bool isExpanded() const override { return expanded; }
    void setExpanded(bool expand) override { expanded = expand; }
    void expire() override {}

  private:
    String name;
    String label;
    String description;
    bool expanded = true;
    bool stored = true;
};

/// Stands for a property that somebody else owns and may destroy. The proxy then expires, too.
class PropertyWeakProxy : public PropertyCategory {
  public:
    /// The proxy of a category is a category, too.
    explicit PropertyWeakProxy(Property* target);

    const String& getName() const override;
    const String& getLabel() const override;
    const String& getDescription() const override;
    String getStringValue() const override;
    void setStringValue(const String& text) override;
    void notifyValueChanged() override;
    wxWindow* createEditor(Model* model, wxWindow* parent) override;
    wxWindow* createEditor(const PropertyEditorContext& context) override;
    const std::type_info& editorType() const override;
    void destroyEditor(Model* model, wxWindow* editor) override;
    bool isDefault() const override;
    bool shouldStore() const override;
    void serialize(Archive& archive) override;
    bool isEditable() const override;
    bool isEnabled() const override;
    void setEnabled(bool enable) override;
    bool isVisible() const override;
    void setVisible(bool show) override;
    // The inherited answer would be true for the proxy of a plain property, too.
    bool isCategory() const override { return wrapsCategory; }
    PropertyCategory* asCategory() override { return wrapsCategory ? this : nullptr; }
    bool isExpanded() const override;
    void setExpanded(bool expand) override;
    bool isInherited() const override;
    void setInherited(bool inherit) override;
    bool canInherit() const override;
    // The second test matters for a target that still exists while its own object is gone, for
    // example another proxy.
    bool isExpired() const override { return !target || target->isExpired(); }
    // Lets go of the target without expiring it.
    void expire() override { target.reset(); }

  private:
    // A heading keeps its own state, so that folding it here leaves the target as it is. Without a
    // target, there is nothing else to ask.
    bool hasOwnExpansion() const { return wrapsCategory || !target; }

    GuardedPtr<Property> target;
    const bool wrapsCategory;
};

} // namespace quor
