#pragma once

#include <string_view>

#include "framework/base/tagged_number.h"

namespace quor {

class Archive;

/// Stores or loads a number as two attributes of the current element: its type (the tag) and its value. If a
/// file has no tag, the number gets the type `untagged`.
void serializeAttributes(Archive& archive, TaggedNumber& number, std::string_view valueName,
                         std::string_view tagName, TaggedNumber::Tag untagged = TaggedNumber::Int64);

} // namespace quor
