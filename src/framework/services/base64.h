#pragma once

#include <string>
#include <string_view>

namespace quor {

class Stream;

/// Encodes bytes as Base64. The last group of four characters is filled up with "=".
std::string base64Encode(std::string_view bytes);

/// Decodes a Base64 text, or several joined ones. Throws an Exception if the text is invalid, or contains
/// white space.
std::string base64Decode(std::string_view text);
/// Decodes the rest of one stream into another.
void base64DecodeStream(Stream& text, Stream& bytes);

} // namespace quor
