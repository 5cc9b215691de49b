#pragma once

#include <cstdint>
#include <functional>
#include <iosfwd>
#include <string_view>

#include "can/database/signal_database.h"
#include "framework/base/string.h"

namespace sdb::dbc {

enum class Encoding : uint32_t { Latin1, Utf8 };

struct ReadOptions {
    /// The encoding of the text. A line that is valid UTF-8 is never read as Latin-1.
    Encoding source = Encoding::Latin1;
    Encoding target = Encoding::Utf8;
    /// Called for each faulty line, with a sentence for the user.
    std::function<void(uint32_t line, const quor::String& fault)> report = {};
};

/// Adds the content of a DBC text to a database. Its nodes and messages become a new network. Signals that
/// can't be read completely aren't selected for import.
///
/// Returns false if the text ends inside the quotes of a comment. Throws a narrow_cast_error for a length or
/// a start bit above 65535, and a std::logic_error for an attribute that doesn't fit its definition. In these
/// cases, the database is incomplete, and the last report tells the reason.
bool read(Database& database, std::string_view text, ReadOptions options = {});
/// Reads the text from a stream. Also returns false if the stream can't be read.
bool read(Database& database, std::istream& stream, ReadOptions options = {});

} // namespace sdb::dbc
