/*
 * Puts message codes and places in a source into words. Both functions depend on their arguments
 * alone. `ReporterError` combines them: the name of the code goes before the text, then the place
 * before both, as in "a.json (3,7): SyntaxError: text".
 */
#include "framework/serial/parsers/message.h"

#include <algorithm>
#include <utility>

namespace quor::parsers {

// Searches the table from its start, so the order of rows doesn't matter as long as each code
// occurs once. The returned view points to a literal and stays valid for the whole run.
std::string_view codeName(Code code) {
    // A code without a row here comes out as "Error", so a new enumerator needs one. The names are
    // not all spelled like the enumerators: `UnexpectedSymbol` has a blank in its name,
    // `SyntaxError` has none.
    static constexpr std::pair<Code, std::string_view> names[] = {
        {Code::None, "None"},
        {Code::Internal, "Internal"},
        {Code::SyntaxError, "SyntaxError"},
        {Code::UnexpectedSymbol, "Unexpected Symbol"},
        {Code::UnicodeEncoding, "Unicode Encoding"},
        {Code::ExpectedAsapVersion, "Expected ASAP2_VERSION"},
        {Code::ExpectedProject, "Expected PROJECT"},
        {Code::ExpectedAmlDeclaration, "Expected A2ML Declaration"},
        {Code::UnknownEnumValue, "Unknown Enum Value"},
        {Code::DuplicateAmlName, "Duplicate Name in AML"},
        {Code::UndeclaredIdentifier, "Undeclared identifier"},
        {Code::UndeclaredAmlIdentifier, "Undeclared AML identifier"},
        {Code::InvalidStringLength, "Invalid string length"},
        {Code::OpenFailed, "Failed to open file"},
        {Code::ReadFailed, "Failed to read from file"},
        {Code::NodeNotBound, "Node not bound"},
        {Code::NullPointerField, "Attemped to access null Ptr field"},
        {Code::ExpectedPointerOrList, "Expected Ptr or List element"},
        {Code::ExpectedTag, "Expected tag"},
        {Code::UndefinedEnumClass, "Enum class not defined"},
        {Code::InvalidEnumIdentifier, "Invalid enum identifier"},
        {Code::DuplicateEnumClass, "Enum class duplicate definition"},
        {Code::ObjectAlreadyCreated, "Object already created"},
        {Code::RequiredObject, "Required object"},
        {Code::IllegalIdentifier, "Illegal identifier"},
        {Code::EnumValueNotSet, "Enum value not set"},
        {Code::ExecutionError, "Execution error"},
        {Code::Warning, "Warning"},
        {Code::IgnoredNode, "Ignored unexpected node"},
        {Code::InexactConversion, "Inexact floating point type conversion"},
        {Code::IntegerOutOfRange, "Integer out of range of underlying type"},
        {Code::FeatureNotSupported, "Feature not supported"},
        {Code::DuplicateName, "Duplicate name"},
        {Code::UndefinedSystemConstant, "System constant not defined"},
        {Code::InvalidFormatString, "Invalid format string"},
    };
    const auto found = std::ranges::find(names, code, &std::pair<Code, std::string_view>::first);
    return found == std::end(names) ? "Error" : found->second;
}

std::string formatMessage(const Location& location, std::string_view text) {
    if (!location.isKnown()) return std::string(text);
    return location.file + " (" + std::to_string(location.line) + "," + std::to_string(location.column) +
           "): " + std::string(text);
}

} // namespace quor::parsers
