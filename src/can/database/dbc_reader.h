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
    /// Files don't tell theirs, so a line that is valid UTF-8 is never taken for Latin-1.
    Encoding source = Encoding::Latin1;
    Encoding target = Encoding::Utf8;
    /// Is told what is wrong in a line that can't be read as it stands, as a sentence for the user.
    std::function<void(uint32_t line, const quor::String& fault)> report = {};
};

/// Adds a DBC text to a database, as one more network if it has nodes or messages. Statements that aren't
/// understood are passed over, and so are those about things that don't exist. Signals of which something
/// couldn't be read aren't selected.
///
/// False for a text that ends inside the quotes of a comment. Throws a narrow_cast_error for a length or a
/// start bit above 65535, and a std::logic_error for an attribute that doesn't fit its definition. What was
/// read before any of these stays in the database, and the last report tells the reason.
bool read(Database& database, std::string_view text, ReadOptions options = {});
/// Also false for a stream that can't be read.
bool read(Database& database, std::istream& stream, ReadOptions options = {});

} // namespace sdb::dbc
