#pragma once

#include "framework/base/can_id.h"
#include "widgets/properties/typed_property.h"

namespace quor {

/// The base of the policies of whole numbers.
class IntegerPolicy : public PropertyPolicy {
  public:
    /// Stores or loads a number. When loading, the archive refuses a text that is no number.
    void serialize(Property& property, Archive& archive) const;
};

/// The policy of whole numbers in a range. Numbers outside are replaced by the nearest end.
class BoundedIntPolicy : public IntegerPolicy {
  public:
    BoundedIntPolicy(int64_t minimum, int64_t maximum) : minimum(minimum), maximum(maximum) {}
    /// Allows all numbers of a type.
    template <std::integral T>
    static BoundedIntPolicy fullRange() {
        return {std::numeric_limits<T>::min(), std::numeric_limits<T>::max()};
    }

    int64_t minimum;
    int64_t maximum;

    String toText(int64_t value) const { return toString(value); }
    /// Reads a number in the base that the text shows, such as "0x20". An empty text is 0. Any other text
    /// without a number throws a BadStringConversion.
    std::optional<NearestInteger> fromText(const String& text) const;
    Variant toVariant(std::integral auto value) const { return +value; }
    std::optional<NearestInteger> fromVariant(const Variant& value) const;
    wxWindow* createEditor(Property& property, const PropertyEditorContext& context, long style) const;
};

/// The policy of signed whole numbers in base 2, 8, 10 or 16.
class SignedIntPolicy : public IntegerPolicy {
  public:
    explicit SignedIntPolicy(int base = 10) : base(base) {}

    int base;

    String toText(int64_t value) const;
    std::optional<NearestInteger> fromText(const String& text) const;
    Variant toVariant(std::integral auto value) const { return +value; }
    std::optional<NearestInteger> fromVariant(const Variant& value) const;
    wxWindow* createEditor(Property& property, const PropertyEditorContext& context, long style) const;
};

/// The policy of unsigned whole numbers in base 2, 8, 10 or 16. In base 2 and 16, leading zeros are shown.
class UnsignedIntPolicy : public IntegerPolicy {
  public:
    explicit UnsignedIntPolicy(int base = 10) : base(base) {}

    int base;
    std::optional<unsigned> defaultValue;
    /// True if the user can switch to hexadecimal digits.
    bool hasHexOption = false;

    String toText(std::unsigned_integral auto value) const { return toText(value, sizeof value); }
    std::optional<NearestInteger> fromText(const String& text) const;
    Variant toVariant(std::unsigned_integral auto value) const { return +value; }
    std::optional<NearestInteger> fromVariant(const Variant& value) const;
    bool isDefault(unsigned value) const { return value == defaultValue; }
    wxWindow* createEditor(Property& property, const PropertyEditorContext& context, long style) const;

  private:
    String toText(unsigned value, size_t bytes) const;
};

/// The policy of CAN identifiers.
class CanIdPropertyPolicy : public PropertyPolicy {
  public:
    String toText(CanId value) const { return formatCanIdText(value); }
    std::optional<CanId> fromText(const String& text) const { return parseCanIdText(text); }
    wxWindow* createEditor(TypedProperty<CanId>& property, const PropertyEditorContext& context,
                           long style) const;
};

extern template class Property2<unsigned char, BoundedIntPolicy>;
extern template class Property2<short, BoundedIntPolicy>;
extern template class Property2<unsigned short, BoundedIntPolicy>;
extern template class Property2<unsigned, BoundedIntPolicy>;
extern template class Property2<short, SignedIntPolicy>;
extern template class Property2<unsigned short, UnsignedIntPolicy>;
extern template class Property2<unsigned, UnsignedIntPolicy>;
extern template class Property2<CanId, CanIdPropertyPolicy>;

} // namespace quor
