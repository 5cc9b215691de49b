#pragma once

#include <string_view>

#include "framework/models/variant.h"

namespace quor {

/// The value that a JSON text holds, as `Variant::toJson` writes it: maps, lists, texts, truth values and
/// numbers, of which whole ones are exact up to 64 bits; null is the empty Variant. Throws a
/// JsonParserException when the text is no JSON.
Variant parseJsonToVariant(std::string_view utf8);

} // namespace quor
