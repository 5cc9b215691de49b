/*
 * Converts, prints and compares values whose type is known only at run time. The kind decides how
 * the payload is read: whole numbers, colours, identifiers and raw values share one 64-bit form.
 * Numeric conversions meet in tryNumber and textual ones in tryString, while toBytes and toJson
 * keep the exact digits of real numbers that tryString would round. Ordering and equality are
 * separate sets of rules, and both fall back to comparing texts when the types differ and no other
 * rule applies.
 */
#include "framework/models/variant.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <string_view>
#include <type_traits>

#include "framework/base/numbers.h"
#include "framework/base/shortest_text.h"
#include "framework/base/text_encoding.h"
#include "framework/base/translate.h"
#include "framework/serial/json/json_writer.h"

namespace quor {

namespace {

template <typename Value>
int order(const Value& left, const Value& right) {
    return left < right ? -1 : left == right ? 0 : 1;
}

// Rounds towards zero, and limits the result to the numbers that 64 bits can hold.
uint64_t bitsOf(double number) {
    constexpr double signedEnd = 0x1p63;
    constexpr double unsignedEnd = 0x1p64;
    if (std::isnan(number)) return 0;
    if (number >= unsignedEnd) return std::numeric_limits<uint64_t>::max();
    if (number >= signedEnd) return static_cast<uint64_t>(number);
    // The step through int64_t keeps the sign: -1.9 becomes -1, which is stored with all 64 bits
    // set. Casting a double of -1 or less directly to an unsigned type would be undefined.
    return static_cast<uint64_t>(static_cast<int64_t>(std::max(number, -signedEnd)));
}

std::optional<String> wholeText(double number) {
    // The negated comparison also turns away NaN, for which each ordered comparison is false.
    if (!(std::abs(number) < 0x1p63) || number != std::trunc(number)) return std::nullopt;
    return formatInteger(static_cast<long>(number));
}

// Writes whole numbers without an exponent.
template <typename Real>
std::string exactText(Real number) {
    if (const std::optional<String> whole = wholeText(number)) return whole->toUtf8();
    // The digits depend on the type: 0.1 as a float gives 0.1, but the same value widened to
    // double would need many more digits.
    return shortestText(number, std::chars_format::general);
}

std::string_view untilZero(const std::vector<char>& bytes) {
    // Without a zero byte, the view covers the whole array. The bytes a, b, 0, c give "ab".
    return {bytes.data(), static_cast<size_t>(std::find(bytes.begin(), bytes.end(), '\0') - bytes.begin())};
}

std::vector<char> withZero(const std::string& text) {
    // The extra one copies the terminator that c_str() guarantees, so an empty text becomes a
    // single zero byte.
    return std::vector<char>(text.c_str(), text.c_str() + text.size() + 1);
}

bool writeJson(JsonWriter& writer, const Variant& value);

bool writeJson(JsonWriter& writer, const VariantList& list) {
    writer.beginArray();
    // An element without a JSON form stops everything and leaves the array open. toJson then
    // discards the partial text.
    for (const Variant& element : list)
        if (!writeJson(writer, element)) return false;
    writer.endArray();
    return true;
}

bool writeJson(JsonWriter& writer, const VariantMap& map) {
    writer.beginObject();
    for (const auto& [key, value] : map) {
        writer.key(key.toUtf8());
        if (!writeJson(writer, value)) return false;
    }
    writer.endObject();
    return true;
}

bool writeJson(JsonWriter& writer, const Variant& value) {
    using Type = Variant::Type;
    switch (value.type()) {
        case Type::Empty:
        case Type::Null:
            writer.null();
            return true;
        case Type::Bool:
            writer.value(value.toBool());
            return true;
        case Type::Int:
        case Type::UInt:
        case Type::Identifier:
            writer.value(value.toInt64());
            return true;
        case Type::Double:
            writer.value(value.toDouble());
            return true;
        case Type::Float:
            writer.value(value.toFloat());
            return true;
        // Many JSON readers hold numbers as doubles, which are exact for whole numbers only up to
        // 2^53. Texts keep all digits.
        case Type::Int64:
        case Type::UInt64:
        case Type::Colour:
        case Type::Text:
        case Type::Utf8:
        case Type::Bytes:
            writer.value(value.toString());
            return true;
        case Type::Map:
            return writeJson(writer, *value.map());
        case Type::List:
            return writeJson(writer, *value.list());
        default:
            return false;
    }
}

/// Writes characters beyond ASCII as \u escapes. In JSON they can only stand within quotes.
String escapedBeyondAscii(std::string_view json) {
    std::wstring escaped;
    // The escapes stand for UTF-16 units, so a character beyond 16 bits takes two of them: U+1F600
    // becomes D83D and DE00.
    for (const char16_t unit : encodeUtf16(decodeUtf8(json))) {
        if (unit < 0x80) {
            escaped += wchar_t(unit);
        } else {
            escaped.append(L"\\u").append(formatInteger(unsigned(unit), 4, 16, '0').view());
        }
    }
    return escaped;
}

int compareMaps(const VariantMap& left, const VariantMap& right) {
    // Walks both maps in key order, and the first differing key or value decides. If one map runs
    // out first, it is the smaller: {a:1} comes before {a:1, b:2}, but {a:2} comes after it.
    auto other = right.begin();
    for (const auto& [key, value] : left) {
        if (other == right.end()) return 1;
        if (const int keys = order(key, other->first)) return keys;
        if (const int values = value.compare(other->second)) return values;
        ++other;
    }
    return other == right.end() ? 0 : -1;
}

int compareLists(const VariantList& left, const VariantList& right) {
    for (size_t at = 0; at < std::min(left.size(), right.size()); ++at)
        if (const int elements = left[at].compare(right[at])) return elements;
    return order(left.size(), right.size());
}

} // namespace

VariantTypeException::VariantTypeException() : Exception(translate("Invalid variant type")) {}

ComparisonException::ComparisonException() : Exception(translate("Invalid types for comparison")) {}

// Creates the holder with one empty map, which the body then fills. map() relies on this element
// being there.
Variant::Variant(VariantMap map) : kind(Type::Map), payload(MapHolder(1)) {
    *this->map() = std::move(map);
}

Variant::Variant(VariantList list) : Variant(Type::List, std::move(list)) {}

// The source must become Empty along with the move, since its payload keeps its alternative but
// may have lost its contents. A moved map holder, for example, has no front element for map() to
// return.
Variant::Variant(Variant&& other) noexcept
    : kind(std::exchange(other.kind, Type::Empty)), payload(std::move(other.payload)) {}

// The argument is a separate value before the old payload is released, so a list can be replaced
// by a copy of one of its own elements.
Variant& Variant::operator=(Variant other) noexcept {
    kind = other.kind;
    payload = std::move(other.payload);
    return *this;
}

const VariantMap* Variant::map() const {
    return kind == Type::Map ? &std::get<MapHolder>(payload).front() : nullptr;
}

VariantMap* Variant::map() {
    return kind == Type::Map ? &std::get<MapHolder>(payload).front() : nullptr;
}

std::shared_ptr<const VariantObject> Variant::object() const {
    return isObject() ? std::get<std::shared_ptr<const VariantObject>>(payload) : nullptr;
}

bool Variant::isNegative() const {
    // A UInt64 with its top bit set is a large number, not a negative one, so the kind has to be
    // checked as well.
    return (kind == Type::Int || kind == Type::Int64) && static_cast<int64_t>(bits()) < 0;
}

// Returns the characters of a text or of bytes.
String Variant::text() const {
    // The kind must be Text, Utf8 or Bytes, because the last case dereferences bytes() without a
    // check.
    if (kind == Type::Text) return std::get<String>(payload);
    if (kind == Type::Utf8) return String(std::get<std::string>(payload));
    return String(untilZero(*bytes()));
}

template <typename Number>
std::optional<Number> Variant::tryNumber() const {
    if (isReal()) {
        // Whole numbers take the low bits of the rounded value: 3e9 as int32_t gives -1294967296.
        // A bool is cast directly, because rounding first would turn 0.5 into false.
        if constexpr (std::integral<Number> && !std::same_as<Number, bool>)
            return static_cast<Number>(bitsOf(real()));
        else
            return static_cast<Number>(real());
    }
    if (isText() || kind == Type::Bytes) {
        const String digits = text();
        if (digits.empty() && !std::same_as<Number, bool>) return Number{};
        return parseNumber<Number>(digits.toUtf8(), detectedBase);
    }
    // A colour can be read as its ARGB number but has no truth value. Raw values, objects, maps
    // and lists give nothing here.
    if (!isNumber() && kind != Type::Identifier && (kind != Type::Colour || std::same_as<Number, bool>))
        return std::nullopt;
    // Matters for real results: the stored bits of -1, read as unsigned, would become about
    // 1.8e19.
    if (isNegative()) return static_cast<Number>(static_cast<int64_t>(bits()));
    return static_cast<Number>(bits());
}

template <typename Number>
Number Variant::toNumber() const {
    // Texts and bytes take a separate path, so that malformed digits throw instead of turning into
    // 0 below.
    if (isText() || kind == Type::Bytes) return requireNumber<Number>(text(), detectedBase);
    return tryNumber<Number>().value_or(Number{});
}

bool Variant::toBool() const {
    return toNumber<bool>();
}
int32_t Variant::toInt() const {
    return toNumber<int32_t>();
}
uint32_t Variant::toUInt() const {
    return toNumber<uint32_t>();
}
int64_t Variant::toInt64() const {
    return toNumber<int64_t>();
}
uint64_t Variant::toUInt64() const {
    return toNumber<uint64_t>();
}
float Variant::toFloat() const {
    return toNumber<float>();
}
double Variant::toDouble() const {
    return toNumber<double>();
}

std::optional<bool> Variant::tryBool() const {
    return tryNumber<bool>();
}
std::optional<int32_t> Variant::tryInt() const {
    return tryNumber<int32_t>();
}
std::optional<uint32_t> Variant::tryUInt() const {
    return tryNumber<uint32_t>();
}
std::optional<uint64_t> Variant::tryUInt64() const {
    return tryNumber<uint64_t>();
}
std::optional<double> Variant::tryDouble() const {
    return tryNumber<double>();
}

uint32_t Variant::toIdentifier() const {
    return static_cast<uint32_t>(toInt64());
}

ColourRgba Variant::toColour() const {
    constexpr ColourRgba transparent{0, 0, 0, 0};
    // Numbers are read as ARGB, so 255 is blue with an alpha of 0.
    if (isNumber() || kind == Type::Colour) return ColourRgba::fromArgb(toUInt());
    return isText() ? colourFromString(text()).value_or(transparent) : transparent;
}

std::optional<String> Variant::tryString() const {
    switch (kind) {
        case Type::Bool:
        case Type::UInt:
        case Type::UInt64:
            return formatInteger(bits());
        case Type::Int:
        case Type::Int64:
            return formatInteger(static_cast<int64_t>(bits()));
        case Type::Double:
        case Type::Float: {
            const std::optional<String> whole = wholeText(real());
            // The name needs its namespace, because the member toString hides the free function.
            // Whole values skip it, so 3.0 becomes "3".
            return whole ? whole : quor::toString(real());
        }
        case Type::Raw13:
        case Type::Raw15:
        case Type::Raw16:
            return formatInteger(bits(), 0, 16);
        case Type::Colour:
            // Padding to eight digits keeps leading zeros, so a colour with all bits clear becomes
            // #00000000.
            return "#" + formatInteger(bits(), 8, 16, '0');
        case Type::Identifier:
            return "0x" + formatInteger(bits(), 0, 16);
        case Type::Text:
        case Type::Utf8:
        case Type::Bytes:
            return text();
        case Type::Map:
        case Type::List:
            return toJson();
        default:
            return std::nullopt;
    }
}

std::optional<std::vector<char>> Variant::toBytes() const {
    if (kind == Type::Bytes) return *bytes();
    if (kind == Type::Utf8) return withZero(std::get<std::string>(payload));
    // Real numbers can't go through tryString, which rounds them to six digits.
    if (kind == Type::Double) return withZero(exactText(real()));
    if (kind == Type::Float) return withZero(exactText(toFloat()));
    const std::optional<String> text = tryString();
    if (!text) return std::nullopt;
    return withZero(text->toUtf8());
}

std::optional<String> Variant::toJson() const {
    std::string json;
    JsonWriter writer(json);
    if (!writeJson(writer, *this)) return std::nullopt;
    return escapedBeyondAscii(json);
}

int Variant::compare(const Variant& other) const {
    const bool sameKind = kind == other.kind;
    if (isNumber() && other.isNumber()) {
        // A mixed pair is compared as doubles, so whole numbers beyond 2^53 may be rounded first.
        if (isReal() || other.isReal()) return order(toDouble(), other.toDouble());
        // Signs must be compared first, since negative numbers have the largest bit patterns.
        // Within one sign the unsigned order is right: -2 ends in FE and -1 in FF.
        if (isNegative() != other.isNegative()) return isNegative() ? -1 : 1;
        return order(bits(), other.bits());
    }
    if (isText() && other.isText()) return order(text(), other.text());
    // Empty sorts before everything else, and two empty values are equal.
    if (isEmpty() || other.isEmpty()) return order(!isEmpty(), !other.isEmpty());
    if (isObject() || other.isObject()) throw ComparisonException();
    // Bytes are ordered only among themselves, over their full length including zero bytes, where
    // text() would stop.
    if (kind == Type::Bytes || other.kind == Type::Bytes) {
        if (!sameKind) throw ComparisonException();
        return order(std::string_view(bytes()->data(), bytes()->size()),
                     std::string_view(other.bytes()->data(), other.bytes()->size()));
    }
    // The mask removes alpha, so two colours that differ only in alpha compare as 0 although
    // equals tells them apart.
    if (sameKind && kind == Type::Colour)
        return order(toColour().abgr() & 0xFFFFFF, other.toColour().abgr() & 0xFFFFFF);
    if (sameKind && (kind == Type::Raw13 || kind == Type::Identifier)) return order(bits(), other.bits());
    if (sameKind && kind == Type::Map) return compareMaps(*map(), *other.map());
    if (sameKind && kind == Type::List) return compareLists(*list(), *other.list());
    // Null has no text, so it throws here even when compared with another Null.
    const std::optional<String> left = tryString();
    const std::optional<String> right = other.tryString();
    if (!left || !right) throw ComparisonException();
    return order(*left, *right);
}

bool Variant::equals(const Variant& other) const {
    const bool sameKind = kind == other.kind;
    if (isNumber() && other.isNumber()) {
        if (isReal() || other.isReal()) return toDouble() == other.toDouble();
        return bits() == other.bits();
    }
    if (isEmpty() || other.isEmpty()) return sameKind;
    // Two fonts are compared by content. A picture or icon is unequal even to a copy that shares
    // the same object.
    if (isObject() || other.isObject())
        return sameKind && kind == Type::Font && object()->equals(*other.object());
    // Null is excluded because two Null payloads would match. It goes on to tryString, which
    // returns nothing, and so the result is false.
    if (sameKind && kind != Type::Null) return payload == other.payload;
    // Values of different types are equal if their texts are: the number 5 equals the text "5".
    const std::optional<String> left = tryString();
    const std::optional<String> right = other.tryString();
    return left && right && *left == *right;
}

} // namespace quor
