#pragma once

#include "framework/base/string_list.h"

namespace quor {

/// Returns one line of a table that spreadsheets can read, without the line break at its end. Fields with
/// special characters are quoted.
String joinDelimitedFields(const StringList& fields, wxUniChar separator);

} // namespace quor
