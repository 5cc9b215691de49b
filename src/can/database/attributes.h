#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace sdb {

/// What an attribute is meant for.
enum class ObjectType : uint32_t { Network = 0, Signal = 2, Message = 3, Node = 4 };
enum class AttributeType : uint32_t { None, Int, Float, String, Enum };

using AttributeNumber = std::variant<int64_t, double>;

struct AttributeValue {
    AttributeType type = AttributeType::None;
    std::string text{};       ///< of a String, or the chosen one of an Enum
    AttributeNumber number{}; ///< of an Int or a Float, or the index of an Enum

    static AttributeValue ofInt(int64_t number) { return {AttributeType::Int, {}, number}; }
    static AttributeValue ofFloat(double number) { return {AttributeType::Float, {}, number}; }
    static AttributeValue ofString(std::string text) { return {AttributeType::String, std::move(text)}; }
    static AttributeValue ofEnum(std::string text, int64_t index) {
        return {AttributeType::Enum, std::move(text), index};
    }

    /// A Float loses its fraction, and gives 0 when it is no number or too large.
    int64_t toInteger() const;

    bool operator==(const AttributeValue&) const = default;
};

/// Declares an attribute. Its type is that of its default value.
struct AttributeDef {
    std::string name;
    ObjectType objectType = ObjectType::Network;
    AttributeValue defaultValue{};
    AttributeNumber minimum{};
    AttributeNumber maximum{};
    std::vector<std::string> enumValues{};

    AttributeType type() const { return defaultValue.type; }
    /// Reads a value as DBC files write it. What is no index of an Enum comes back as a String, which
    /// `AttributeList::set` looks up.
    AttributeValue parseValue(std::string_view text) const;

    /// The first choice with this text.
    std::optional<AttributeValue> findEnumValue(std::string_view text) const;
    bool hasEnumValue(std::string_view text) const { return findEnumValue(text).has_value(); }
    /// Unless it is there already.
    void addEnumValue(const std::string& text);
};

/// The attributes of one object, in the order in which they were set. Their definitions belong to the
/// database.
class AttributeList {
  public:
    struct Entry {
        const AttributeDef* definition;
        AttributeValue value;
    };

    /// A first value must fit the definition, or a std::logic_error is thrown; texts and indexes become the
    /// choices of an Enum. A later value replaces it unchecked.
    void set(const AttributeDef& definition, AttributeValue value);
    void setString(const AttributeDef& definition, std::string text);

    /// The first one of that name; null without one.
    const AttributeValue* find(std::string_view name) const;
    const std::vector<Entry>& entries() const { return list; }

    /// In milliseconds; 0 without one.
    int64_t cycleTime() const;

  private:
    std::vector<Entry> list;
};

inline constexpr const char* cycleTimeAttribute = "GenMsgCycleTime";
inline constexpr const char* frameFormatAttribute = "VFrameFormat";
/// A signal's unit as setups name it: "pressure:kPa".
inline constexpr const char* unitsAttribute = "quor_units";

/// For a value of `frameFormatAttribute`.
bool isCanFdFormat(const AttributeValue& format);

} // namespace sdb
