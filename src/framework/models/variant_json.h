#pragma once

#include <string_view>

#include "framework/models/variant.h"

namespace quor {

/// Reads a JSON text, such as `Variant::toJson` writes. Whole numbers are exact up to 64 bits, and null
/// becomes the empty Variant. Throws a JsonParserException if the text isn't valid JSON.
Variant parseJsonToVariant(std::string_view utf8);

} // namespace quor
