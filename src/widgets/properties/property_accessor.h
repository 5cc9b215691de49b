#pragma once

#include <concepts>
#include <functional>
#include <type_traits>

#include "framework/base/guarded_object.h"

namespace quor {

/// Reads and writes the value that a property edits.
template <class T>
struct PropertyAccessor {
    std::function<T()> get;
    std::function<void(const T&)> set; ///< empty if the value is read-only
    std::function<bool()> isAlive;     ///< empty if the value lives as long as its property
};

namespace detail {

template <class Object>
std::function<bool()> aliveTest(const Object* object) {
    const GuardedObject* guarded = nullptr;
    if constexpr (std::derived_from<Object, GuardedObject>) {
        guarded = object;
    } else if constexpr (std::is_polymorphic_v<Object>) {
        guarded = dynamic_cast<const GuardedObject*>(object);
    }
    if (guarded) return [guard = Guard(guarded)] { return guard.isAlive(); };
    return [exists = object != nullptr] { return exists; };
}

/// Makes a callable from a member function. Returns other callables unchanged.
template <class Object, class Function>
auto boundTo(Object* object, Function function) {
    if constexpr (std::is_member_function_pointer_v<Function>) {
        return [object, function](const auto&... value) -> decltype(auto) {
            return std::invoke(function, object, value...);
        };
    } else {
        return function;
    }
}

} // namespace detail

/// Makes an accessor that calls two functions. Everything that they use must live as long as the property.
template <class Getter, class Setter>
auto functionAccessor(Getter getter, Setter setter) {
    using T = std::decay_t<std::invoke_result_t<Getter>>;
    return PropertyAccessor<T>{std::move(getter), std::move(setter), {}};
}
template <class Getter>
auto functionAccessor(Getter getter) {
    return functionAccessor(std::move(getter), nullptr);
}

/// Makes an accessor for an object. The property expires when the object is destroyed. If the object can't be
/// guarded, it must outlive the property.
template <class Object, class Getter, class Setter>
auto objectAccessor(Object* object, Getter getter, Setter setter) {
    auto accessor = functionAccessor(detail::boundTo(object, getter), detail::boundTo(object, setter));
    accessor.isAlive = detail::aliveTest(object);
    return accessor;
}
template <class Object, class Getter>
auto objectAccessor(Object* object, Getter getter) {
    return objectAccessor(object, getter, nullptr);
}

/// Makes an accessor for a variable, which must outlive the property.
template <class T>
PropertyAccessor<T> variableAccessor(T& variable) {
    return functionAccessor([&variable] { return variable; },
                            [&variable](const T& value) { variable = value; });
}

/// Makes a read-only accessor for a value that never changes.
template <class T>
PropertyAccessor<T> fixedAccessor(T value) {
    return functionAccessor([value = std::move(value)] { return value; });
}

} // namespace quor
