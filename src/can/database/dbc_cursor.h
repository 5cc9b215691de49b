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

/// Reads a statement of a DBC file piece by piece. The statement's text must outlive the cursor. Functions
/// whose names begin with `read` skip white space first.
class Cursor {
  public:
    explicit Cursor(std::string_view statement) : rest(statement) {}

    void skipSpace();
    /// Moves past the text if it comes next; returns false otherwise.
    bool take(std::string_view text);
    /// Skips white space, then does the same as `take`.
    bool read(std::string_view text);
    /// Moves past the keyword if it comes next, followed by white space or a character of `orBefore`.
    bool takeKeyword(std::string_view keyword, std::string_view orBefore = {});
    /// Moves past the next such character. Returns false if there is none.
    bool skipBehind(char character);
    /// True if nothing but white space is left, or if a semicolon comes next.
    bool isAtEnd();
    std::string_view unread() const { return rest; }

    /// Reads letters, digits, underscores and characters beyond ASCII. The result may be empty.
    std::string readName();
    /// Reads everything up to white space or a semicolon.
    std::string readWord();
    /// Reads an integer; empty if there is none. Numbers that are too large wrap around.
    std::optional<int64_t> readInt64();
    std::optional<uint32_t> readUInt32();
    /// Throws a narrow_cast_error above 65535.
    std::optional<uint16_t> readUInt16();
    std::optional<double> readDouble();
    /// Reads a text in quotes; empty if there is none. Backslashes only escape characters in texts that
    /// contain an escaped quote.
    std::optional<std::string> readQuotedString();

  private:
    std::string_view takeWhile(bool (*accepts)(char));
    std::optional<uint64_t> takeDigits();

    std::string_view rest;
};

} // namespace sdb::dbc
