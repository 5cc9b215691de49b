#pragma once

#include "widgets/properties/typed_property.h"

namespace quor {

/// A property that may follow another one, its source: it shows the source's value until it gets its own.
/// Cell editors also use it for plain fields of a row.
template <class T>
class TProperty final : public TypedProperty<T> {
  public:
    explicit TProperty(PropertyAccessor<T> accessor, PropertyDescription description = {});

    /// The value that is shown: the source's value while it is inherited, or else the property's own.
    T effectiveValue() const;
    /// Returns T() if the property has expired.
    T ownValue() const;
    /// Sets the property's own value, and stops following the source.
    void setOwnValue(const T& value);
    /// Follows another property as long as it lives. With null, follows none.
    void attachSource(TProperty* newSource);

    T getValue() const override { return effectiveValue(); }
    String getStringValue() const override;
    void setStringValue(const String& text) override;
    Variant getVariant() const override { return effectiveValue(); }
    void setVariant(const Variant& value) override { setStringValue(value.toString()); }
    bool isEditable() const override { return bool(accessor.set); }
    bool isExpired() const override;
    wxWindow* createEditor(Model*, wxWindow*) override { return nullptr; }
    using Property::createEditor;

    bool isDefault() const override { return isInherited(); }
    bool isInherited() const override { return following && source; }
    void setInherited(bool inherit) override;
    bool canInherit() const override { return bool(source); }
    bool resetToInherited() override { return canInherit() && Property::resetToInherited(); }
    /// Throws a std::runtime_error for a property without a source.
    void serialize(Archive& archive) override;

  protected:
    void setValue(const T& value) override;

  private:
    void onSourceValue();

    const PropertyAccessor<T> accessor;
    GuardedPtr<TProperty> source;
    bool following = false;
};

extern template class TProperty<String>;
extern template class TProperty<unsigned>;

} // namespace quor
