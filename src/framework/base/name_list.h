#pragma once

#include "framework/base/string_list.h"

namespace quor {

/// Returns a text such as "Oil, Water". Of many names, it has only the first ones, so that messages stay
/// short.
String listOfNames(StringList names);

} // namespace quor
