#include "widgets/properties/t_property.h"

#include "framework/base/numbers.h"

namespace quor {

namespace {

String textOf(const String& value) {
    return value;
}
String textOf(unsigned value) {
    return toString(value);
}

void read(const String& text, String& value) {
    value = text;
}
void read(const String& text, unsigned& value) {
    value = requireNumber<unsigned>(text);
}

} // namespace

template <class T>
TProperty<T>::TProperty(PropertyAccessor<T> accessor, PropertyDescription description)
    : TypedProperty<T>(std::make_shared<const PropertyDescription>(std::move(description)), nullptr),
      accessor(std::move(accessor)) {}

template <class T>
T TProperty<T>::effectiveValue() const {
    return isInherited() ? source->effectiveValue() : ownValue();
}

template <class T>
T TProperty<T>::ownValue() const {
    return isExpired() ? T() : accessor.get();
}

template <class T>
void TProperty<T>::setOwnValue(const T& value) {
    if (!isExpired() && isEditable()) this->edit([&] { setValue(value); });
}

template <class T>
void TProperty<T>::setValue(const T& value) {
    following = false;
    const auto set = accessor.set; // a copy, as a slot may destroy the property
    set(value);
}

template <class T>
void TProperty<T>::attachSource(TProperty* newSource) {
    if (source == newSource) return;
    if (source) source->valueChanged.disconnect(this);
    source = newSource;
    if (!newSource) return;
    following = true;
    newSource->valueChanged.connect(this, &TProperty::onSourceValue);
}

template <class T>
void TProperty<T>::onSourceValue() {
    if (isInherited()) this->notifyValueChanged();
}

template <class T>
void TProperty<T>::setInherited(bool inherit) {
    if (inherit == following) return;
    following = inherit;
    this->notifyValueChanged();
}

template <class T>
String TProperty<T>::getStringValue() const {
    return textOf(effectiveValue());
}

template <class T>
void TProperty<T>::setStringValue(const String& text) {
    if (isExpired()) return;
    T value;
    read(text, value);
    setOwnValue(value);
}

template <class T>
bool TProperty<T>::isExpired() const {
    return TypedProperty<T>::isExpired() || (accessor.isAlive && !accessor.isAlive());
}

template <class T>
void TProperty<T>::serialize(Archive& archive) {
    if (!source) throw std::runtime_error("Property is not serializable");
    Property::serialize(archive);
}

template class TProperty<String>;
template class TProperty<unsigned>;

} // namespace quor
