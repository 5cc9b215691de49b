#pragma once

#include <concepts>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "framework/base/colour.h"
#include "framework/base/exception.h"
#include "framework/base/string.h"

namespace quor {

class Variant;

using VariantMap = std::map<String, Variant>;
using VariantList = std::vector<Variant>;

/// Thrown when a Variant holds another type than expected.
class VariantTypeException : public Exception {
  public:
    VariantTypeException();
};

/// Thrown when the types of two Variants have no order.
class ComparisonException : public Exception {
  public:
    ComparisonException();
};

/// A picture, font or icon inside a Variant. It never changes, and all copies of the Variant share it.
class VariantObject {
  public:
    virtual ~VariantObject() = default;
    /// Called only for two fonts: pictures and icons never equal anything.
    virtual bool equals(const VariantObject&) const { return false; }
};

/// A value of any type, such as a number, a text, a colour, or a list of values.
///
/// Functions like `toInt` return 0 for types without a number, and throw BadStringConversion for a text that
/// is no number. Functions like `tryInt` return nothing in both cases.
class Variant {
  public:
    enum class Type : uint8_t {
        Empty = 0,
        Null = 1, ///< equals nothing, not even itself
        Bool = 3,
        Int = 4,
        UInt = 5,
        Int64 = 6,
        UInt64 = 7,
        Double = 9,
        Float = 10,
        Raw13 = 13, ///< 64 bits without a meaning of their own
        Colour = 14,
        Raw15 = 15,
        Raw16 = 16,
        Text = 17,
        Utf8 = 18,
        Bitmap = 19,
        Font = 20,
        Icon = 21,
        Bytes = 22,
        Map = 23,
        List = 24,
        Identifier = 25, ///< 32 bits, shown in hexadecimal digits
    };

    Variant() = default;
    static Variant null() { return Variant(Type::Null, uint64_t{0}); }
    static Variant identifier(uint32_t value) { return Variant(Type::Identifier, uint64_t{value}); }
    /// `type` is one of the three raw types.
    static Variant raw(Type type, uint64_t bits) { return Variant(type, bits); }
    /// `type` is Bitmap, Font or Icon.
    static Variant object(Type type, std::shared_ptr<const VariantObject> object) {
        return Variant(type, std::move(object));
    }

    template <std::integral Number>
    Variant(Number number) : Variant(typeOf<Number>(), static_cast<uint64_t>(number)) {}
    Variant(double number) : Variant(Type::Double, number) {}
    Variant(float number) : Variant(Type::Float, double{number}) {}
    Variant(ColourRgba colour) : Variant(Type::Colour, uint64_t{colour.argb()}) {}
    Variant(String text) : Variant(Type::Text, std::move(text)) {}
    Variant(const char* utf8) : Variant(String(utf8)) {}
    Variant(std::string utf8) : Variant(Type::Utf8, std::move(utf8)) {}
    Variant(std::vector<char> bytes) : Variant(Type::Bytes, std::move(bytes)) {}
    Variant(VariantMap map);
    Variant(VariantList list);

    Variant(const Variant&) = default;
    Variant(Variant&& other) noexcept;
    Variant& operator=(Variant other) noexcept;
    ~Variant() = default;

    Type type() const { return kind; }
    bool isEmpty() const { return kind == Type::Empty; }
    bool isNull() const { return kind == Type::Null; }
    /// True for truth values, whole numbers and real numbers.
    bool isNumber() const { return kind >= Type::Bool && kind <= Type::Float; }
    bool isText() const { return kind == Type::Text || kind == Type::Utf8; }

    // If a whole number is too large, its high bits are cut off. Real numbers are rounded towards zero. An
    // empty text is 0; `toBool` refuses it.
    bool toBool() const;
    int32_t toInt() const;
    uint32_t toUInt() const;
    int64_t toInt64() const;
    uint64_t toUInt64() const;
    float toFloat() const;
    double toDouble() const;
    std::optional<bool> tryBool() const;
    std::optional<int32_t> tryInt() const;
    std::optional<uint32_t> tryUInt() const;
    std::optional<uint64_t> tryUInt64() const;
    std::optional<double> tryDouble() const;

    uint32_t toIdentifier() const;
    /// Returns transparent black if the value describes no colour.
    ColourRgba toColour() const;

    /// Returns the text for users: numbers with a fraction have six digits. Empty for types without a text.
    String toString() const { return tryString().value_or(String()); }
    std::optional<String> tryString() const;
    /// Returns a byte array as it is, and any other value as text with a zero byte at its end. Numbers keep
    /// their exact value.
    std::optional<std::vector<char>> toBytes() const;
    /// Returns JSON in ASCII. Numbers keep their exact value. Whole numbers of 64 bits are written as texts.
    /// Returns nothing if some value has no JSON form.
    std::optional<String> toJson() const;

    /// These return the value, or null if the Variant has another type.
    const std::vector<char>* bytes() const { return std::get_if<std::vector<char>>(&payload); }
    const VariantMap* map() const;
    VariantMap* map();
    const VariantList* list() const { return std::get_if<VariantList>(&payload); }
    VariantList* list() { return std::get_if<VariantList>(&payload); }
    std::shared_ptr<const VariantObject> object() const;

    /// Returns -1, 0 or 1. Throws ComparisonException if the types have no order.
    ///
    /// Order and equality follow different rules: for example, only equality considers the alpha of colours.
    int compare(const Variant& other) const;
    friend bool operator<(const Variant& left, const Variant& right) { return left.compare(right) < 0; }
    friend bool operator==(const Variant& left, const Variant& right) { return left.equals(right); }

  private:
    // A vector with one map. A map can't be a direct member, since Variant is still incomplete here.
    using MapHolder = std::vector<VariantMap>;
    // Whole numbers, colours and raw values are stored as uint64_t. Negative ones are sign-extended.
    using Payload = std::variant<uint64_t, double, String, std::string, std::vector<char>, MapHolder,
                                 VariantList, std::shared_ptr<const VariantObject>>;

    template <std::integral Number>
    static constexpr Type typeOf() {
        if (std::same_as<Number, bool>) return Type::Bool;
        if (sizeof(Number) <= 4) return std::signed_integral<Number> ? Type::Int : Type::UInt;
        return std::signed_integral<Number> ? Type::Int64 : Type::UInt64;
    }

    Variant(Type kind, Payload payload) : kind(kind), payload(std::move(payload)) {}

    bool isReal() const { return kind == Type::Double || kind == Type::Float; }
    bool isObject() const { return kind >= Type::Bitmap && kind <= Type::Icon; }
    bool isNegative() const;
    uint64_t bits() const { return std::get<uint64_t>(payload); }
    double real() const { return std::get<double>(payload); }
    String text() const;
    bool equals(const Variant& other) const;
    template <typename Number>
    std::optional<Number> tryNumber() const;
    template <typename Number>
    Number toNumber() const;

    Type kind = Type::Empty;
    Payload payload;
};

} // namespace quor
