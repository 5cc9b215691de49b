/*
 * Makes names for DBC files out of texts, and keeps names unique within a set that the caller
 * owns.
 */
#include "can/layout/dbc_identifier.h"

#include "framework/base/characters.h"

std::string toDbcIdentifier(const quor::String& text) {
    std::string identifier;
    for (const wchar_t character : text.view()) {
        // An underscore doesn't count as kept, but its replacement is an underscore too.
        const bool isKept = quor::isDigit(character) || quor::isAsciiLetter(character);
        // A character above 0xFFFF becomes two underscores, as other programs count UTF-16 units.
        identifier.append(character > 0xFFFF ? 2 : 1, isKept ? char(character) : '_');
    }
    return !identifier.empty() && quor::isDigit(identifier.front()) ? "_" + identifier : identifier;
}

bool isDbcIdentifier(const quor::String& text) {
    // Without the first test an empty text would pass, as its identifier is empty as well.
    return !text.empty() && text.toUtf8() == toDbcIdentifier(text);
}

std::string uniqueDbcIdentifier(const std::string& name, std::set<std::string>& used) {
    const std::string stem = name.empty() ? "Signal" : name;
    std::string candidate = stem;
    // If "A" and "A_2" are used, "A" gives "A_3".
    for (int number = 2; !used.insert(candidate).second; ++number)
        candidate = stem + "_" + std::to_string(number);
    return candidate;
}
