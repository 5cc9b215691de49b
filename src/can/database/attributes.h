#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace sdb {

/// The kind of object that an attribute belongs to.
enum class ObjectType : uint32_t { Network = 0, Signal = 2, Message = 3, Node = 4 };
enum class AttributeType : uint32_t { None, Int, Float, String, Enum };

using AttributeNumber = std::variant<int64_t, double>;

struct AttributeValue {
    AttributeType type = AttributeType::None;
    std::string text{};       ///< the value of a String, or the chosen text of an Enum
    AttributeNumber number{}; ///< the value of an Int or a Float, or the index of an Enum's text

    static AttributeValue ofInt(int64_t number) { return {AttributeType::Int, {}, number}; }
    static AttributeValue ofFloat(double number) { return {AttributeType::Float, {}, number}; }
    static AttributeValue ofString(std::string text) { return {AttributeType::String, std::move(text)}; }
    static AttributeValue ofEnum(std::string text, int64_t index) {
        return {AttributeType::Enum, std::move(text), index};
    }

    /// Returns the number without its fraction; 0 if it is too large.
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
    /// Reads a value as DBC files write it. For an Enum, the result may be a String, which
    /// `AttributeList::set` accepts.
    AttributeValue parseValue(std::string_view text) const;

    /// Returns the first choice with this text; empty if there is none.
    std::optional<AttributeValue> findEnumValue(std::string_view text) const;
    bool hasEnumValue(std::string_view text) const { return findEnumValue(text).has_value(); }
    /// Adds a choice, unless there is one with this text.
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

    /// Sets the value of an attribute. For an Enum, pass the text or the index of a choice. Throws a
    /// std::logic_error if the value doesn't fit the definition. Only an attribute's first value is converted
    /// and checked.
    void set(const AttributeDef& definition, AttributeValue value);
    void setString(const AttributeDef& definition, std::string text);

    /// Returns the value of the first attribute with this name; null if there is none.
    const AttributeValue* find(std::string_view name) const;
    const std::vector<Entry>& entries() const { return list; }

    /// Returns the cycle time in milliseconds; 0 if there is none.
    int64_t cycleTime() const;

  private:
    std::vector<Entry> list;
};

inline constexpr const char* cycleTimeAttribute = "GenMsgCycleTime";
inline constexpr const char* frameFormatAttribute = "VFrameFormat";
/// The attribute that holds a signal's unit as setups name it, such as "pressure:kPa".
inline constexpr const char* unitsAttribute = "quor_units";

/// True if a value of `frameFormatAttribute` stands for CAN FD.
bool isCanFdFormat(const AttributeValue& format);

} // namespace sdb
