#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "can/database/attributes.h"
#include "can/database/dbc_cursor.h"
#include "can/database/signal_properties.h"

// Parsers for the statements of a DBC file. Statements must not begin with blanks. The comment of each parser
// shows an example of its statement. For any other statement, the parser returns nothing. Most parts of a
// statement may be missing, and have their default value then. `isWhole` is false if a part couldn't be read.
// A length or a start bit above 65535 throws a narrow_cast_error.

namespace sdb {
struct Database;
}

namespace sdb::dbc {

struct MessageRecord {
    std::string name{};
    std::optional<uint32_t> id{};
    uint16_t dlc = 0;
    std::string transmitter{};
    bool isWhole = false;
};

struct SignalRecord {
    SignalProperties signal{};
    bool isWhole = false;
};

/// The object that a comment or an attribute belongs to.
struct Subject {
    ObjectType type = ObjectType::Network; ///< Network if the statement names no object
    std::optional<uint32_t> messageId{};
    std::string name{}; ///< the name of a signal or a node
};

struct CommentRecord {
    std::optional<Subject> subject; ///< empty if the object or the text can't be read
    std::string text;
};

struct AttributeValueRecord {
    std::string attribute;
    Subject subject;
    std::string value;
};

struct SignalValueTypeRecord {
    uint32_t messageId = 0;
    std::string signal{};
    SignalValueType type = SignalValueType::Integer;
    bool isWhole = false;
};

struct MultiplexRecord {
    uint32_t messageId = 0;
    std::string signal{};
    std::string multiplexor{};
    std::optional<uint32_t> value{};
    bool hasMoreValues = false;
};

struct ValueDescriptionsRecord {
    uint32_t messageId = 0;
    std::string signal{};
    std::vector<ValueDescription> descriptions{};
    bool isWhole = false;
};

/// BU_: ECU Dash
std::optional<std::vector<std::string>> parseNodes(std::string_view statement);
/// BO_ 256 Engine: 8 ECU
std::optional<MessageRecord> parseMessage(std::string_view statement);
/// SG_ Speed m3 : 7|16@0- (0.01,-5) [0|655.35] "km/h" Dash,Logger
std::optional<SignalRecord> parseSignal(std::string_view statement);
/// CM_ SG_ 256 Speed "text";
std::optional<CommentRecord> parseComment(std::string_view statement);
/// BA_ "GenMsgCycleTime" BO_ 256 100;
std::optional<AttributeValueRecord> parseAttributeValue(std::string_view statement);
/// SIG_VALTYPE_ 256 Speed : 1;
std::optional<SignalValueTypeRecord> parseSignalValueType(std::string_view statement);
/// SG_MUL_VAL_ 256 Speed Mode 3-3, 5-7;
std::optional<MultiplexRecord> parseMultiplexValues(std::string_view statement);
/// VAL_ 256 Gear -1 "R" 0 "N" ;
std::optional<ValueDescriptionsRecord> parseValueDescriptions(std::string_view statement);

// These parsers change the database, and return true if they did.

/// BA_DEF_ BO_ "GenMsgCycleTime" INT 0 1000;
bool parseAttributeDefinition(std::string_view statement, Database& database);
/// BA_DEF_DEF_ "GenMsgCycleTime" 100;
bool parseAttributeDefault(std::string_view statement, Database& database);

} // namespace sdb::dbc
