#pragma once

#include "framework/base/string_list.h"

namespace quor {

/// "Oil, Water", or the first ones of many: messages stay short.
String listOfNames(StringList names, const String& separator = ", ");

} // namespace quor
