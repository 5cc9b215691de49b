#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <limits>

#include <wx/defs.h>

#include "widgets/properties/property.h"

namespace quor {

enum class StoreMode { Never, Always, UnlessDefault };

/// What the policies of typed properties have in common. A policy for values of a type T tells how they are
/// shown, read and edited:
///
///     String toText(const T& value) const;
///     std::optional<T> fromText(const String& text) const; // nothing leaves the property's value alone
///
/// Where the variants of its values aren't these texts, it also has
///
///     Variant toVariant(const T& value) const;
///     std::optional<T> fromVariant(const Variant& value) const;
///
/// The functions below do for most policies. The others hide them by their own, which may take a
/// `TypedProperty<T>&` for the property.
class PropertyPolicy {
  public:
    StoreMode storeMode = StoreMode::Always;
    /// Window style of editors that stand in no table.
    long editorStyle = wxBORDER_NONE;

    bool isDefault(const auto&) const { return false; }
    /// Moves the value in the attribute "value" of the current element. It stays when that is missing.
    void serialize(Property& property, Archive& archive) const;
    /// Null when the value can't be edited.
    wxWindow* createEditor(Property&, const PropertyEditorContext&, long /*style*/) const { return nullptr; }
    void destroyEditor(Property& property, wxWindow* editor) const;

  protected:
    /// The same with a text that differs from the one that is shown.
    static void serializeText(Property& property, Archive& archive, String storedText);
};

/// A whole number on its way to a property, which takes the nearest one that its type can hold.
struct NearestInteger {
    int64_t number;

    template <std::integral T>
    operator T() const {
        using Limits = std::numeric_limits<T>;
        static_assert(Limits::digits < 64);
        return static_cast<T>(std::clamp<int64_t>(number, Limits::min(), Limits::max()));
    }
};

} // namespace quor
