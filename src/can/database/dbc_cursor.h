#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "framework/base/narrow_cast.h"

namespace sdb {
using quor::narrow_cast_error;
}

namespace sdb::dbc {

/// A place in a statement of a DBC file, whose text must outlive it. All that reads skips white space first,
/// and then moves on over what it has taken.
class Cursor {
  public:
    explicit Cursor(std::string_view statement) : rest(statement) {}

    void skipSpace();
    /// Takes a text if it stands right here.
    bool take(std::string_view text);
    /// The same behind white space.
    bool read(std::string_view text);
    /// Takes a keyword that stands right here, if white space follows it, or one of the other characters.
    bool takeKeyword(std::string_view keyword, std::string_view orBefore = {});
    /// Passes over all up to the next such character. False without one.
    bool skipBehind(char character);
    /// Whether the statement ends here, or its semicolon stands here.
    bool isAtEnd();
    std::string_view unread() const { return rest; }

    /// Letters, digits, underscores and all beyond ASCII. May be empty.
    std::string readName();
    /// All up to white space or a semicolon.
    std::string readWord();
    /// Integers wrap around.
    std::optional<int64_t> readInt64();
    std::optional<uint32_t> readUInt32();
    /// Throws a narrow_cast_error above 65535.
    std::optional<uint16_t> readUInt16();
    std::optional<double> readDouble();
    /// It ends at a quote that follows no backslash. Backslashes are ordinary characters, unless one of them
    /// stands before a quote.
    std::optional<std::string> readQuotedString();

  private:
    std::string_view takeWhile(bool (*accepts)(char));
    std::optional<uint64_t> takeDigits();

    std::string_view rest;
};

} // namespace sdb::dbc
