/*
 * Turns single statements of a DBC file into records or, for attribute definitions and their
 * defaults, into changes of the database. Each parser puts a cursor on the statement, checks the
 * keyword, and then reads the parts from left to right, so the order of the reads is the order of
 * the text. Missing parts mostly get defaults and the parser goes on, so that many damaged lines
 * still yield what could be read. Comments and attribute values share `readSubject`, which finds
 * out what object they belong to.
 */
#include "can/database/dbc_parsers.h"

#include "can/database/signal_database.h"

namespace sdb::dbc {

namespace {

// Commas are optional, so this reads both the nodes in `ECU Dash` and the receivers in
// `Dash,Logger`. The list ends at the first character that can't begin a name, such as a
// semicolon.
std::vector<std::string> readNameList(Cursor& cursor) {
    std::vector<std::string> names;
    for (std::string name = cursor.readName(); !name.empty(); name = cursor.readName()) {
        names.push_back(std::move(name));
        cursor.read(",");
    }
    return names;
}

// `m3` gives the multiplex value 3, `M` marks the multiplexor, and `m3M` is both. The signal's
// name has been read before, so a name that begins with an m can't be mistaken for a mark.
void readMultiplexing(Cursor& cursor, SignalProperties& signal) {
    const bool isMarked = cursor.read("m");
    const std::optional<uint32_t> value = isMarked ? cursor.readUInt32() : std::nullopt;
    signal.isMultiplexed = value.has_value();
    signal.multiplexValue = value.value_or(0);
    // Some files mark a multiplexor with an "m" that has no value.
    signal.isMultiplexor = cursor.read("M") || (isMarked && !value);
}

// These functions return false if they can't read their part of a signal. A scale or a range may be missing.

bool readSignalBits(Cursor& cursor, SignalProperties& signal) {
    const std::optional<uint16_t> startBit = cursor.readUInt16();
    const std::optional<uint16_t> length = cursor.read("|") ? cursor.readUInt16() : std::nullopt;
    // Stored before the check, so a damaged signal keeps what was readable. For `7|16@0-`, this is
    // start bit 7 and length 16; the 0 then means big-endian, and the minus means signed.
    signal.startBit = startBit.value_or(0);
    signal.length = length.value_or(0);
    if (!startBit || !length || !cursor.read("@")) return false;
    const std::optional<uint32_t> order = cursor.readUInt32();
    signal.bigEndian = order.value_or(0) == 0;
    signal.isSigned = cursor.read("-");
    return order && *order <= 1 && (signal.isSigned || cursor.read("+"));
}

bool readSignalScale(Cursor& cursor, SignalProperties& signal) {
    if (!cursor.read("(")) return true;
    const std::optional<double> factor = cursor.readDouble();
    const bool isDivided = cursor.read(",");
    const std::optional<double> offset = cursor.readDouble();
    signal.factor = factor.value_or(1);
    signal.offset = offset.value_or(0);
    // With decimal commas, this fails: `(0,01,-5)` gives the factor 0 and the offset 1, and then a
    // comma stands where the bracket should close.
    return factor && isDivided && offset && cursor.read(")");
}

/// Reads the limits. Whatever stands between the brackets is accepted, as some programs write strange limits.
bool readSignalRange(Cursor& cursor, SignalProperties& signal) {
    if (!cursor.read("[")) return true;
    signal.minimum = cursor.readDouble().value_or(0);
    cursor.read("|");
    signal.maximum = cursor.readDouble().value_or(0);
    return cursor.skipBehind(']');
}

ObjectType readObjectType(Cursor& cursor) {
    if (cursor.read("BO_")) return ObjectType::Message;
    // `read` has skipped the blanks by now, even if it found no `BO_`, so `take` is enough.
    if (cursor.take("SG_")) return ObjectType::Signal;
    return cursor.take("BU_") ? ObjectType::Node : ObjectType::Network;
}

/// Reads what a comment or an attribute belongs to. For a signal, there may be a name in place of the
/// message's number.
std::optional<Subject> readSubject(Cursor& cursor) {
    Subject subject{readObjectType(cursor)};
    if (subject.type == ObjectType::Network) return subject;
    if (subject.type != ObjectType::Node) {
        const std::optional<int64_t> id = cursor.readInt64();
        // An empty optional is less than 0, so a missing or negative number leaves `messageId`
        // empty.
        if (id >= 0) subject.messageId = uint32_t(*id);
        if (subject.type == ObjectType::Message) return id ? std::optional(subject) : std::nullopt;
        // Drops the name that stands in place of the number. Without this step it would be taken
        // for the signal's name.
        if (!id) cursor.readName();
    }
    subject.name = cursor.readName();
    if (subject.type == ObjectType::Node && subject.name.empty()) return std::nullopt;
    return subject;
}

// `readNumber` selects whole or floating-point numbers. Both limits are required: if one is
// missing, `parseAttributeDefinition` adds nothing.
template <class Number>
bool readAttributeRange(Cursor& cursor, std::optional<Number> (Cursor::*readNumber)(),
                        AttributeDef& definition) {
    const std::optional<Number> minimum = (cursor.*readNumber)();
    const std::optional<Number> maximum = (cursor.*readNumber)();
    definition.minimum = minimum.value_or(0);
    definition.maximum = maximum.value_or(0);
    return minimum && maximum;
}

bool readAttributeType(Cursor& cursor, AttributeDef& definition) {
    if (cursor.read("INT")) {
        definition.defaultValue = AttributeValue::ofInt(0);
        return readAttributeRange(cursor, &Cursor::readInt64, definition);
    }
    if (cursor.take("FLOAT")) {
        definition.defaultValue = AttributeValue::ofFloat(0);
        return readAttributeRange(cursor, &Cursor::readDouble, definition);
    }
    if (cursor.take("STRING")) {
        definition.defaultValue = AttributeValue::ofString({});
        return true;
    }
    if (!cursor.take("ENUM")) return false;
    definition.defaultValue = AttributeValue::ofEnum({}, 0);
    while (const auto choice = cursor.readQuotedString()) {
        definition.enumValues.push_back(*choice);
        if (!cursor.read(",")) break;
    }
    return true;
}

std::optional<AttributeValue> readDefaultValue(Cursor& cursor, const AttributeDef& definition) {
    if (definition.type() == AttributeType::Int) {
        if (const auto number = cursor.readInt64()) return AttributeValue::ofInt(*number);
    } else if (definition.type() == AttributeType::Float) {
        if (const auto number = cursor.readDouble()) return AttributeValue::ofFloat(*number);
    } else if (definition.type() == AttributeType::String) {
        if (const auto text = cursor.readQuotedString()) return AttributeValue::ofString(*text);
    } else if (definition.type() == AttributeType::Enum) {
        const std::optional<std::string> quoted = cursor.readQuotedString();
        const std::string choice = quoted ? *quoted : cursor.readName();
        if (!choice.empty()) return definition.findEnumValue(choice);
    }
    return std::nullopt;
}

} // namespace

std::optional<std::vector<std::string>> parseNodes(std::string_view statement) {
    Cursor cursor(statement);
    // A list without names is still a node list: the result is then an empty vector, not an empty
    // optional.
    return cursor.take("BU_:") ? std::optional(readNameList(cursor)) : std::nullopt;
}

std::optional<MessageRecord> parseMessage(std::string_view statement) {
    Cursor cursor(statement);
    if (!cursor.takeKeyword("BO_", ":")) return std::nullopt;
    MessageRecord message;
    message.id = cursor.readUInt32();
    message.name = cursor.readName();
    cursor.read(":");
    const std::optional<uint16_t> dlc = cursor.readUInt16();
    message.dlc = dlc.value_or(0);
    message.transmitter = cursor.readName();
    // A whole message may lack its name and its transmitter, but not its number or `dlc`.
    message.isWhole = message.id && dlc;
    return message;
}

std::optional<SignalRecord> parseSignal(std::string_view statement) {
    Cursor cursor(statement);
    if (!cursor.takeKeyword("SG_", ":")) return std::nullopt;
    SignalRecord record;
    SignalProperties& signal = record.signal;
    signal.name = cursor.readName();
    readMultiplexing(cursor, signal);
    // The first part that fails ends the chain, so the parts behind it keep their defaults.
    const bool hasPlace = cursor.read(":") && readSignalBits(cursor, signal);
    record.isWhole = hasPlace && readSignalScale(cursor, signal) && readSignalRange(cursor, signal);
    const std::optional<std::string> unit = cursor.readQuotedString();
    signal.unit = unit.value_or("");
    signal.receivers = readNameList(cursor);
    // Scale, range and unit may be missing. If one of their opening characters is still unread
    // here, though, that part couldn't be read: in `0|8@1+ x (1,0)`, the scale is passed over as
    // missing, x becomes a receiver, and the bracket is left.
    if (!unit && cursor.unread().find_first_of("([\"") != std::string_view::npos) record.isWhole = false;
    return record;
}

std::optional<CommentRecord> parseComment(std::string_view statement) {
    Cursor cursor(statement);
    if (!cursor.takeKeyword("CM_")) return std::nullopt;
    const std::optional<Subject> subject = readSubject(cursor);
    const std::optional<std::string> text = cursor.readQuotedString();
    // Without a text the subject is dropped too, which makes the reader skip this record.
    return CommentRecord{text ? subject : std::nullopt, text.value_or("")};
}

std::optional<AttributeValueRecord> parseAttributeValue(std::string_view statement) {
    Cursor cursor(statement);
    if (!cursor.takeKeyword("BA_", ":")) return std::nullopt;
    const std::string attribute = cursor.readQuotedString().value_or("");
    const std::optional<Subject> subject = readSubject(cursor);
    const std::optional<std::string> quoted = cursor.readQuotedString();
    const std::string value = quoted ? *quoted : cursor.readWord();
    // The semicolon is required, so a value that was cut off isn't used.
    if (!subject || !cursor.read(";")) return std::nullopt;
    return AttributeValueRecord{attribute, *subject, value};
}

std::optional<SignalValueTypeRecord> parseSignalValueType(std::string_view statement) {
    Cursor cursor(statement);
    // Alone, the word is part of the file's list of keywords.
    if (!cursor.takeKeyword("SIG_VALTYPE_") || cursor.isAtEnd()) return std::nullopt;
    // Values in braces are evaluated from left to right, so the number is read before the name.
    // Parentheses wouldn't guarantee this order.
    SignalValueTypeRecord record{cursor.readUInt32().value_or(0), cursor.readName()};
    const std::optional<uint32_t> type = cursor.read(":") ? cursor.readUInt32() : std::nullopt;
    record.isWhole = type && *type <= uint32_t(SignalValueType::Double) && cursor.isAtEnd();
    if (record.isWhole) record.type = SignalValueType(*type);
    return record;
}

std::optional<MultiplexRecord> parseMultiplexValues(std::string_view statement) {
    Cursor cursor(statement);
    if (!cursor.takeKeyword("SG_MUL_VAL_")) return std::nullopt;
    MultiplexRecord record{cursor.readUInt32().value_or(0), cursor.readName(), cursor.readName()};
    record.value = cursor.readUInt32();
    // Only the first value is kept. `5-7` gives 5, and the differing end sets `hasMoreValues`;
    // `3-3, 5-7` gives 3, and the comma sets it.
    const std::optional<uint32_t> last = cursor.read("-") ? cursor.readUInt32() : record.value;
    record.hasMoreValues = last != record.value || cursor.read(",");
    return record;
}

std::optional<ValueDescriptionsRecord> parseValueDescriptions(std::string_view statement) {
    Cursor cursor(statement);
    if (!cursor.takeKeyword("VAL_")) return std::nullopt;
    ValueDescriptionsRecord record{cursor.readUInt32().value_or(0), cursor.readName()};
    while (const std::optional<int64_t> value = cursor.readInt64()) {
        const std::optional<std::string> text = cursor.readQuotedString();
        if (!text) break;
        record.descriptions.push_back({*value, *text});
    }
    // Anything but a semicolon left over shows that the loop stopped early.
    record.isWhole = cursor.isAtEnd();
    return record;
}

bool parseAttributeDefinition(std::string_view statement, Database& database) {
    Cursor cursor(statement);
    if (!cursor.takeKeyword("BA_DEF_")) return false;
    const ObjectType objectType = readObjectType(cursor);
    const std::optional<std::string> name = cursor.readQuotedString();
    if (!name) return false;
    AttributeDef definition{*name, objectType};
    // The definition is added once it is complete, so a damaged one leaves the database as it was.
    if (!readAttributeType(cursor, definition)) return false;
    database.addAttributeDef(std::move(definition));
    return true;
}

bool parseAttributeDefault(std::string_view statement, Database& database) {
    Cursor cursor(statement);
    if (!cursor.takeKeyword("BA_DEF_DEF_")) return false;
    const std::optional<std::string> name = cursor.readQuotedString();
    // The definition must have been added by an earlier statement, as its type decides how the
    // default is read.
    AttributeDef* const definition = name ? database.findAttributeDef(*name) : nullptr;
    const auto value = definition ? readDefaultValue(cursor, *definition) : std::nullopt;
    if (value) definition->defaultValue = *value;
    return value.has_value();
}

} // namespace sdb::dbc
