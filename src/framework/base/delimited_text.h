#pragma once

#include "framework/base/string_list.h"

namespace quor {

/// One line of a table as spreadsheets read it, without its line break. Empty fields keep their places. A
/// field that holds the separator, a double quote or a line break stands in double quotes, its own doubled.
String joinDelimitedFields(const StringList& fields, wxUniChar separator);

} // namespace quor
