#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <type_traits>
#include <utility>

#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"
#include "setup/store/value_interface.h"

/// A copy of an item's value in an object: a number, a text or a colour. It has a default for items that lack
/// the value, and optionally a constraint.
///
///     VidProperty<VID_SIZEX, int16_t, uint16_t> width{30};
///
/// `Value` is the type that the program works with, `Stored` is the type in the item.
template <uint16_t vid, typename Value, typename Stored = Value>
class VidProperty {
  public:
    /// Returns the allowed value that is nearest to a wanted one.
    using Constraint = std::function<Value(const Value&)>;

    VidProperty() = default;
    explicit VidProperty(Value defaultValue, Constraint constraint = {})
        : current(defaultValue), fallback(std::move(defaultValue)), constraint(std::move(constraint)) {}

    const Value& value() const { return current; }
    const Value& defaultValue() const { return fallback; }
    /// Changes the default, and sets the value to it.
    void resetTo(const Value& newDefault) {
        fallback = newDefault;
        assign(newDefault);
    }

    /// Sets the value after applying the constraint. Doesn't write to an item.
    void assign(const Value& wanted) { current = constraint ? constraint(wanted) : wanted; }
    /// Reads the item's value without applying the constraint. Uses the default if the item lacks it.
    void load(const ValueInterface& item) { current = read(item).value_or(fallback); }
    /// Writes the value if it differs from the item's. True if it was written.
    bool store(ValueInterface& item) const { return read(item) != current && write(item, current); }

    /// Sets the value after applying the constraint, and writes it to the item. Returns false and writes
    /// nothing if the item already has the wanted value.
    bool set(ValueInterface& item, const Value& wanted) {
        if (const std::optional<Value> held = read(item)) {
            current = *held;
            if (current == wanted) return false;
        }
        assign(wanted);
        return write(item, current);
    }

    /// Loads or saves the item's value as an element of an archive. Saves nothing if the item lacks the
    /// value. If the element is missing, loading changes nothing.
    void exchange(quor::Archive& archive, ValueInterface& item, std::string_view elementName) {
        if (archive.isLoading()) {
            Archived loaded{};
            if (archive.serializeElement(elementName, loaded)) set(item, static_cast<Value>(loaded));
        } else if (item.hasValue(vid)) {
            load(item);
            auto stored = static_cast<Archived>(current);
            archive.serializeElement(elementName, stored);
        }
    }

    /// Loads or saves the value as a name. If the name is missing or unknown, loading sets the default.
    template <typename ToName, typename FromName>
    void exchangeNamed(quor::Archive& archive, ValueInterface& item, std::string_view elementName,
                       ToName toName, FromName fromName) {
        quor::String name;
        if (archive.isLoading()) {
            archive.serializeElement(elementName, name);
            const std::optional<Value> known = fromName(name);
            if (!known && !name.empty())
                archive.reportError(
                    quor::translate("%0: \"%1\" is unknown.").arg(quor::String(elementName)).arg(name));
            set(item, known.value_or(fallback));
        } else if (item.hasValue(vid)) {
            load(item);
            name = toName(current);
            archive.serializeElement(elementName, name);
        }
    }

  private:
    static constexpr bool isText = std::is_same_v<Value, quor::String>;
    static constexpr bool isColour = std::is_same_v<Value, quor::ColourRgba>;

    /// Archives hold enumerations as numbers.
    template <typename T, bool = std::is_enum_v<T>>
    struct ArchivedAs {
        using Type = T;
    };
    template <typename T>
    struct ArchivedAs<T, true> {
        using Type = std::underlying_type_t<T>;
    };
    using Archived = typename ArchivedAs<Value>::Type;

    static std::optional<Value> read(const ValueInterface& item) {
        if constexpr (isText) {
            return item.findString(vid);
        } else if constexpr (isColour) {
            if (!item.hasValue(vid)) return std::nullopt;
            return item.getColour(vid, {});
        } else {
            const std::optional<Stored> stored = item.getValueTP<Stored>(vid);
            return stored ? std::optional<Value>(static_cast<Value>(*stored)) : std::nullopt;
        }
    }

    static bool write(ValueInterface& item, const Value& value) {
        if constexpr (isText)
            return item.setString(vid, value);
        else if constexpr (isColour)
            return item.setColour(vid, value);
        else
            return item.insertValueT<Stored>(vid, static_cast<Stored>(value));
    }

    Value current{};
    Value fallback{};
    Constraint constraint;
};
