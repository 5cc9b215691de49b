#pragma once

#include "framework/base/string_list.h"

namespace quor {

/// Returns one line of a table that spreadsheets can read, without the line break at its end. Empty fields
/// keep their places. A field with the separator, a double quote or a line break is put into double quotes,
/// and its own quotes are doubled.
String joinDelimitedFields(const StringList& fields, wxUniChar separator);

} // namespace quor
