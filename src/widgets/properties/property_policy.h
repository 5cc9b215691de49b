#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <limits>

#include <wx/defs.h>

#include "widgets/properties/property.h"

namespace quor {

enum class StoreMode { Never, Always, UnlessDefault };

/// The base of the policies of typed properties. A policy for values of a type T defines how they are shown,
/// read and edited:
///
///     String toText(const T& value) const;
///     std::optional<T> fromText(const String& text) const; // nothing if the value must not change
///
/// If the variants of its values aren't these texts, it also has
///
///     Variant toVariant(const T& value) const;
///     std::optional<T> fromVariant(const Variant& value) const;
///
/// Policies can hide the functions below by their own versions, which may take a `TypedProperty<T>&` for the
/// property.
class PropertyPolicy {
  public:
    StoreMode storeMode = StoreMode::Always;
    /// The window style of editors in a `PropertyGrid`.
    long editorStyle = wxBORDER_NONE;

    bool isDefault(const auto&) const { return false; }
    /// Stores or loads the value in the attribute "value" of the current element. If the attribute is
    /// missing, the value doesn't change.
    void serialize(Property& property, Archive& archive) const;
    /// Returns null if the value can't be edited.
    wxWindow* createEditor(Property&, const PropertyEditorContext&, long /*style*/) const { return nullptr; }
    void destroyEditor(Property& property, wxWindow* editor) const;

  protected:
    /// Like `serialize`, but stores another text than the shown one.
    static void serializeText(Property& property, Archive& archive, String storedText);
};

/// A whole number that is being passed to a property. It is converted to the nearest number of the property's
/// type.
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
