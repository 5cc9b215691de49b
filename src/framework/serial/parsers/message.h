#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace quor::parsers {

/// A place in a source. Lines and columns count from 1; 0 means unknown.
struct Location {
    std::string file = {};
    int line = 0;
    int column = 0;          ///< in bytes
    std::int64_t offset = 0; ///< in bytes, from the start of the text
    std::int64_t length = 0; ///< in bytes

    bool isKnown() const { return line != 0 && column != 0; }
    bool operator==(const Location&) const = default;
};

/// The kinds of messages. Codes between `None` and `Warning` are errors.
enum class Code {
    None = 0,
    Internal = 1,
    SyntaxError = 1000,
    UnexpectedSymbol = 1001,
    UnicodeEncoding = 1002,
    ExpectedAsapVersion = 2000,
    ExpectedProject = 2001,
    ExpectedAmlDeclaration = 2002,
    UnknownEnumValue = 2003,
    DuplicateAmlName = 2004,
    UndeclaredIdentifier = 2005,
    UndeclaredAmlIdentifier = 2006,
    InvalidStringLength = 2007,
    OpenFailed = 3000,
    ReadFailed = 3001,
    NodeNotBound = 3002,
    NullPointerField = 3003,
    ExpectedPointerOrList = 3004,
    ExpectedTag = 3005,
    UndefinedEnumClass = 3006,
    InvalidEnumIdentifier = 3007,
    DuplicateEnumClass = 3008,
    ObjectAlreadyCreated = 3009,
    RequiredObject = 3010,
    IllegalIdentifier = 3011,
    EnumValueNotSet = 3012,
    ExecutionError = 3013,
    Warning = 4000,
    IgnoredNode = 4001,
    InexactConversion = 4002,
    IntegerOutOfRange = 4003,
    FeatureNotSupported = 4004,
    DuplicateName = 4005,
    UndefinedSystemConstant = 4006,
    InvalidFormatString = 4007,
};

/// Returns the code in words; "Error" for an unknown code.
std::string_view codeName(Code code);
constexpr bool isError(Code code) {
    return code != Code::None && code < Code::Warning;
}

/// A message of a parser about its source, in UTF-8.
struct Message {
    Code code = Code::None;
    Location location = {};
    std::string text = {};

    bool operator==(const Message&) const = default;
};

/// Returns the place and the text, as in "a.json (3,7): text". An unknown place is left out.
std::string formatMessage(const Location& location, std::string_view text);

} // namespace quor::parsers
