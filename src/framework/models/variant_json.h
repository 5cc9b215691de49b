#pragma once

#include <string_view>

#include "framework/models/variant.h"

namespace quor {

/// Reads a JSON text. Null becomes the empty Variant. Throws a JsonParserException if the text isn't valid
/// JSON.
Variant parseJsonToVariant(std::string_view utf8);

} // namespace quor
