#pragma once

#include "framework/base/can_id.h"
#include "widgets/properties/typed_property.h"

namespace quor {

/// What policies of whole numbers have in common.
class IntegerPolicy : public PropertyPolicy {
  public:
    /// The archive reads the number, and refuses a text as it does elsewhere.
    void serialize(Property& property, Archive& archive) const;
};

/// Whole numbers in a range. What is beyond it becomes its nearest end.
class BoundedIntPolicy : public IntegerPolicy {
  public:
    BoundedIntPolicy(int64_t minimum, int64_t maximum) : minimum(minimum), maximum(maximum) {}
    /// All that the type can hold.
    template <std::integral T>
    static BoundedIntPolicy fullRange() {
        return {std::numeric_limits<T>::min(), std::numeric_limits<T>::max()};
    }

    int64_t minimum;
    int64_t maximum;

    String toText(int64_t value) const { return toString(value); }
    /// The text shows its base, as "0x20" does. One without a number throws a BadStringConversion.
    std::optional<NearestInteger> fromText(const String& text) const;
    Variant toVariant(std::integral auto value) const { return +value; }
    std::optional<NearestInteger> fromVariant(const Variant& value) const;
    wxWindow* createEditor(Property& property, const PropertyEditorContext& context, long style) const;
};

/// Whole numbers of any size, in base 2, 8, 10 or 16.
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

/// Whole numbers from 0, in base 2, 8, 10 or 16. Those in base 2 and 16 have all digits of their type.
class UnsignedIntPolicy : public IntegerPolicy {
  public:
    explicit UnsignedIntPolicy(int base = 10) : base(base) {}

    int base;
    std::optional<unsigned> defaultValue;
    /// Whether the user may switch to hexadecimal digits.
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

/// Identifiers of CAN frames.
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
