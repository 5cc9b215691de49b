/*
 * Converts, checks and stores the attribute values of a CAN database. A definition turns text from
 * a DBC file into a typed value, and an AttributeList pairs values with pointers to their
 * definitions, which must therefore outlive the list. Lookups of a choice by index or by text end
 * in enumValueAt(), which keeps an Enum's text and index in step.
 */
#include "can/database/attributes.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "can/database/dbc_cursor.h"

namespace sdb {

namespace {

std::optional<AttributeValue> enumValueAt(const AttributeDef& definition, int64_t index) {
    // The cast turns a negative index into a huge one, so a single comparison refuses both ends:
    // -1 becomes 2^64 - 1.
    if (uint64_t(index) >= definition.enumValues.size()) return std::nullopt;
    return AttributeValue::ofEnum(definition.enumValues[size_t(index)], index);
}

AttributeValue toEnumValue(const AttributeDef& definition, const AttributeValue& value) {
    if (value.type == AttributeType::Enum) return value;
    if (value.type == AttributeType::Int) {
        if (const auto choice = enumValueAt(definition, value.toInteger())) return *choice;
        throw std::logic_error("AttributeValue int out of range for enum values");
    }
    if (value.type != AttributeType::String)
        throw std::logic_error(
            "AttributeValue must be of type Enum or String for AttributeDef with enum values");
    if (definition.enumValues.empty()) throw std::logic_error("AttributeDef has no enum values defined");
    if (const auto choice = definition.findEnumValue(value.text)) return *choice;
    throw std::logic_error("AttributeValue string not found in enum values");
}

} // namespace

int64_t AttributeValue::toInteger() const {
    const double* const real = std::get_if<double>(&number);
    if (!real) return std::get<int64_t>(number);
    // Converting a double beyond the range of int64_t is undefined, hence the test. NaN fails it
    // too and gives 0, while -2.9 gives -2.
    return std::abs(*real) < 0x1p63 ? int64_t(*real) : 0;
}

AttributeValue AttributeDef::parseValue(std::string_view text) const {
    dbc::Cursor cursor(text);
    if (type() == AttributeType::Int) return AttributeValue::ofInt(cursor.readInt64().value_or(0));
    if (type() == AttributeType::Float) return AttributeValue::ofFloat(cursor.readDouble().value_or(0));
    // With the choices "Off" and "On", the text 1 gives the Enum value "On". A text without a
    // number reads as -1, which no choice has, and falls through to a String.
    if (type() == AttributeType::Enum)
        if (const auto choice = enumValueAt(*this, cursor.readInt64().value_or(-1))) return *choice;
    return AttributeValue::ofString(std::string(text));
}

std::optional<AttributeValue> AttributeDef::findEnumValue(std::string_view text) const {
    // If the text isn't found, the distance equals the number of choices, which enumValueAt()
    // refuses.
    return enumValueAt(*this, std::ranges::find(enumValues, text) - enumValues.begin());
}

void AttributeDef::addEnumValue(const std::string& text) {
    if (!hasEnumValue(text)) enumValues.push_back(text);
}

void AttributeList::set(const AttributeDef& definition, AttributeValue value) {
    // Definitions are compared by address, so two with the same name count as two attributes.
    const auto known = std::ranges::find(list, &definition, &Entry::definition);
    if (known != list.end()) {
        known->value = std::move(value);
        return;
    }
    if (definition.type() == AttributeType::Enum) value = toEnumValue(definition, value);
    if (value.type != definition.type())
        throw std::logic_error("AttributeValue type does not match AttributeDef type");
    list.push_back({&definition, std::move(value)});
}

void AttributeList::setString(const AttributeDef& definition, std::string text) {
    set(definition, AttributeValue::ofString(std::move(text)));
}

const AttributeValue* AttributeList::find(std::string_view name) const {
    for (const Entry& entry : list)
        if (entry.definition->name == name) return &entry.value;
    return nullptr;
}

int64_t AttributeList::cycleTime() const {
    const AttributeValue* const time = find(cycleTimeAttribute);
    // A String value leaves its number at 0 and so counts as no cycle time.
    return time ? time->toInteger() : 0;
}

bool isCanFdFormat(const AttributeValue& format) {
    constexpr int extendedFdIndex = 15;
    return format.text == "StandardCAN_FD" || format.text == "ExtendedCAN_FD" ||
           format.toInteger() == extendedFdIndex;
}

} // namespace sdb
