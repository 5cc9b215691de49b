#pragma once

#include <algorithm>
#include <cmath>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

#include "framework/base/exception.h"
#include "framework/base/message_delegate_server.h"
#include "framework/models/undo_target.h"
#include "widgets/properties/property_accessor.h"
#include "widgets/properties/property_info.h"
#include "widgets/properties/property_policy.h"

namespace quor {

/// The base of properties with any type of value. Each edit is one undo step. Properties of one kind share
/// their description.
class DescribedProperty : public Property {
  public:
    const String& getName() const override { return description->name; }
    const String& getLabel() const override { return description->label; }
    const String& getDescription() const override { return description->description; }

    bool isExpired() const override { return expired; }
    void expire() override { expired = true; }

  protected:
    using SharedDescription = std::shared_ptr<const PropertyDescription>;

    /// `undoTarget` is the document, which must live until the property expires. Without a document, edits
    /// can't be undone.
    DescribedProperty(SharedDescription description, UndoTarget* undoTarget)
        : description(std::move(description)), undoTarget(undoTarget) {}

    /// Runs a function that writes, in its own undo step, and then announces the value. Errors are reported
    /// and not thrown. Slots may destroy the property.
    void edit(const std::function<void()>& write);

    const SharedDescription description;
    UndoTarget* const undoTarget;

  private:
    String undoText() const;

    bool expired = false;
};

/// The base of properties with a value of the type T, which editors read and write.
template <class T>
class TypedProperty : public DescribedProperty {
  public:
    /// Emitted before `changed`.
    const Signal<const T&> valueChanged;

    /// Must not be called once the property has expired.
    virtual T getValue() const = 0;
    /// Sets the value. Does nothing if all edited objects have it already.
    void assignValue(const T& value) {
        if (isExpired() || !isEditable() || (hasCommonValue() && value == getValue())) return;
        edit([&] { setValue(value); });
    }

    void notifyValueChanged() override {
        if (isExpired()) return;
        const Guard self(this);
        if (valueChanged.hasSlots()) valueChanged.emit(getValue());
        if (self.isAlive()) changed.emit(this);
    }

  protected:
    using DescribedProperty::DescribedProperty;

    /// Only writes the value. `edit` adds the undo step and the signals.
    virtual void setValue(const T& value) = 0;
};

/// A property whose policy defines how its value is shown, read, stored and edited. See PropertyPolicy for
/// what a policy has to provide.
template <class T, class Policy>
class PropertyBase2 : public TypedProperty<T> {
  public:
    String getStringValue() const override { return policy.toText(this->getValue()); }
    void setStringValue(const String& text) override;
    Variant getVariant() const override;
    void setVariant(const Variant& value) override;
    bool equals(const Property& other) const override;

    wxWindow* createEditor(Model* model, wxWindow* parent) override {
        return createStyledEditor({model, parent}, policy.editorStyle);
    }
    wxWindow* createEditor(const PropertyEditorContext& context) override {
        return createStyledEditor(context, context.isInCell ? wxBORDER_NONE : wxBORDER_THEME);
    }
    const std::type_info& editorType() const override { return typeid(PropertyBase2); }
    void destroyEditor(Model*, wxWindow* editor) override { policy.destroyEditor(*this, editor); }

    bool isDefault() const override { return policy.isDefault(this->getValue()); }
    bool shouldStore() const override;
    void serialize(Archive& archive) override { policy.serialize(*this, archive); }

    RCPtr<Property> createMultiProperty(std::span<Property* const> properties) const override;

  protected:
    PropertyBase2(std::shared_ptr<const PropertyDescription> description, const Policy& policy,
                  UndoTarget* undoTarget)
        : TypedProperty<T>(std::move(description), undoTarget), policy(policy) {}

    const Policy policy;

  private:
    bool isWritable() const { return !this->isExpired() && this->isEditable(); }
    wxWindow* createStyledEditor(const PropertyEditorContext& context, long style) {
        return this->isExpired() ? nullptr : policy.createEditor(*this, context, style);
    }
    void assignRead(const std::optional<T>& value) {
        if (value) this->assignValue(*value);
    }
};

/// A property of a single object.
///
/// To compile each instance only once, declare `extern template class Property2<...>` beside the policy or
/// the type, and instantiate it in the source file.
template <class T, class Policy>
class Property2 final : public PropertyBase2<T, Policy> {
  public:
    Property2(PropertyAccessor<T> accessor, std::shared_ptr<const PropertyDescription> description,
              const Policy& policy, UndoTarget* undoTarget = nullptr);

    T getValue() const override;
    bool isEditable() const override { return bool(accessor.set); }
    bool isExpired() const override {
        return PropertyBase2<T, Policy>::isExpired() || (accessor.isAlive && !accessor.isAlive());
    }

  protected:
    void setValue(const T& value) override;

  private:
    const PropertyAccessor<T> accessor;
};

/// Edits the same property of several objects in one undo step. Destroyed objects are skipped.
template <class T, class Policy>
class MultiProperty final : public PropertyBase2<T, Policy> {
  public:
    using Member = PropertyBase2<T, Policy>;

    MultiProperty(std::shared_ptr<const PropertyDescription> description, const Policy& policy,
                  UndoTarget* undoTarget)
        : Member(std::move(description), policy, undoTarget) {}
    ~MultiProperty() override;

    /// Adds a property. If it is a MultiProperty itself, its members are added.
    void add(RCPtr<Member> member);

    /// Returns the value of the first object.
    T getValue() const override;
    bool hasCommonValue() const override;
    bool isMulti() const override { return true; }
    bool isEditable() const override { return std::ranges::all_of(members, &Property::isEditable, &get); }
    bool isEnabled() const override { return std::ranges::all_of(members, &Property::isEnabled, &get); }
    bool isVisible() const override { return std::ranges::any_of(members, &Property::isVisible, &get); }
    bool isExpired() const override { return Member::isExpired() || std::ranges::none_of(members, isAlive); }

    void notifyValueChanged() override;

  protected:
    void setValue(const T& value) override;

  private:
    static const Property& get(const RCPtr<Member>& member) { return *member; }
    static bool isAlive(const RCPtr<Member>& member) { return !member->isExpired(); }
    void onMemberChanged();

    std::vector<RCPtr<Member>> members;
    /// The pending announcement after changes of members.
    std::optional<MessageDelegateServer::Ticket> announcement;
};

/// Makes a property with a copy of the policy and the shared description.
template <class T, class Policy>
RCPtr<Property2<T, Policy>> makeAccessorProperty(PropertyAccessor<T> accessor,
                                                 std::shared_ptr<const PropertyDescription> description,
                                                 const Policy& policy, UndoTarget* undoTarget = nullptr) {
    return new Property2<T, Policy>(std::move(accessor), std::move(description), policy, undoTarget);
}

template <class T, class Policy>
void PropertyBase2<T, Policy>::setStringValue(const String& text) {
    if (isWritable()) assignRead(policy.fromText(text));
}

template <class T, class Policy>
Variant PropertyBase2<T, Policy>::getVariant() const {
    if constexpr (requires { policy.toVariant(this->getValue()); }) {
        return policy.toVariant(this->getValue());
    } else {
        return getStringValue();
    }
}

template <class T, class Policy>
void PropertyBase2<T, Policy>::setVariant(const Variant& value) {
    if (!isWritable()) return;
    if constexpr (requires { policy.fromVariant(value); }) {
        assignRead(policy.fromVariant(value));
    } else {
        assignRead(policy.fromText(value.toString()));
    }
}

template <class T, class Policy>
bool PropertyBase2<T, Policy>::equals(const Property& other) const {
    const auto* const same = dynamic_cast<const PropertyBase2*>(&other);
    return same && same->getValue() == this->getValue();
}

template <class T, class Policy>
bool PropertyBase2<T, Policy>::shouldStore() const {
    return policy.storeMode == StoreMode::Always ||
           (policy.storeMode == StoreMode::UnlessDefault && !isDefault());
}

template <class T, class Policy>
RCPtr<Property> PropertyBase2<T, Policy>::createMultiProperty(std::span<Property* const> properties) const {
    if (this->description->options & PropertyDescription::singleItemOnly) return nullptr;
    std::vector<PropertyBase2*> members;
    for (Property* const property : properties) {
        members.push_back(dynamic_cast<PropertyBase2*>(property));
        if (!members.back()) return nullptr;
    }
    const RCPtr<MultiProperty<T, Policy>> merged(
        new MultiProperty<T, Policy>(this->description, policy, this->undoTarget));
    for (PropertyBase2* const member : members) merged->add(member);
    return merged;
}

template <class T, class Policy>
Property2<T, Policy>::Property2(PropertyAccessor<T> accessor,
                                std::shared_ptr<const PropertyDescription> description, const Policy& policy,
                                UndoTarget* undoTarget)
    : PropertyBase2<T, Policy>(std::move(description), policy, undoTarget), accessor(std::move(accessor)) {}

template <class T, class Policy>
T Property2<T, Policy>::getValue() const {
    if (isExpired()) throw ObjectExpiredException();
    return accessor.get();
}

template <class T, class Policy>
void Property2<T, Policy>::setValue(const T& value) {
    const auto set = accessor.set; // a copy, as a slot may destroy the property
    set(value);
}

template <class T, class Policy>
MultiProperty<T, Policy>::~MultiProperty() {
    for (const auto& member : members) member->changed.disconnect(this);
}

template <class T, class Policy>
void MultiProperty<T, Policy>::add(RCPtr<Member> member) {
    if (const auto* const other = dynamic_cast<const MultiProperty*>(member.get())) {
        for (const auto& inner : other->members) add(inner);
        return;
    }
    member->changed.connect(this, &MultiProperty::onMemberChanged);
    members.push_back(std::move(member));
}

template <class T, class Policy>
T MultiProperty<T, Policy>::getValue() const {
    const auto first = std::ranges::find_if(members, isAlive);
    if (isExpired()) throw ObjectExpiredException();
    return (*first)->getValue();
}

template <class T, class Policy>
bool MultiProperty<T, Policy>::hasCommonValue() const {
    if (isExpired()) return true;
    const T first = getValue();
    const auto isSame = [&first](const T& value) {
        if constexpr (std::is_floating_point_v<T>)
            if (std::isnan(first)) return std::isnan(value); // both are missing
        return value == first;
    };
    return std::ranges::all_of(
        members, [&](const auto& member) { return !isAlive(member) || isSame(member->getValue()); });
}

template <class T, class Policy>
void MultiProperty<T, Policy>::setValue(const T& value) {
    const auto targets = members; // a copy, as a slot may destroy the property
    for (const auto& member : targets) member->assignValue(value);
}

template <class T, class Policy>
void MultiProperty<T, Policy>::notifyValueChanged() {
    if (announcement) MessageDelegateServer::instance().withdraw(*announcement);
    announcement.reset();
    Member::notifyValueChanged();
}

// Announces changes of members only once, as an undo step may change all objects.
template <class T, class Policy>
void MultiProperty<T, Policy>::onMemberChanged() {
    if (announcement) return;
    announcement = MessageDelegateServer::instance().post([self = GuardedPtr<MultiProperty>(this)] {
        if (self) self->notifyValueChanged();
    });
}

} // namespace quor
