#pragma once

#include <concepts>
#include <functional>
#include <type_traits>

#include "framework/base/guarded_object.h"

namespace quor {

/// How a property reads and writes the value that it edits. The functions below make accessors from what
/// there is.
template <class T>
struct PropertyAccessor {
    std::function<T()> get;
    std::function<void(const T&)> set; ///< missing when the value can only be read
    std::function<bool()> isAlive;     ///< missing when the value lives as long as its property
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

/// Makes a callable of a member function. Other callables stay what they are.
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

/// Calls two functions. What they use must live as long as the property, or be held by them.
template <class Getter, class Setter>
auto functionAccessor(Getter getter, Setter setter) {
    using T = std::decay_t<std::invoke_result_t<Getter>>;
    return PropertyAccessor<T>{std::move(getter), std::move(setter), {}};
}
template <class Getter>
auto functionAccessor(Getter getter) {
    return functionAccessor(std::move(getter), nullptr);
}

/// Reads and writes through an object: by its member functions, or by callables that use it. The property
/// expires with the object. An object that can't be guarded must outlive the property.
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

/// The variable must outlive the property.
template <class T>
PropertyAccessor<T> variableAccessor(T& variable) {
    return functionAccessor([&variable] { return variable; },
                            [&variable](const T& value) { variable = value; });
}

/// A value that is shown and never changes.
template <class T>
PropertyAccessor<T> fixedAccessor(T value) {
    return functionAccessor([value = std::move(value)] { return value; });
}

} // namespace quor
