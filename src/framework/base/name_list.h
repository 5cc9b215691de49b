#pragma once

#include "framework/base/string_list.h"

namespace quor {

/// Returns a text such as "Oil, Water". A long list ends with the number of further names.
String listOfNames(StringList names);

} // namespace quor
