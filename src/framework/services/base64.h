#pragma once

#include <string>
#include <string_view>

namespace quor {

class Stream;

std::string base64Encode(std::string_view bytes);

/// Decodes a Base64 text, or several joined texts. Throws an Exception if the text is invalid, or contains
/// white space.
std::string base64Decode(std::string_view text);
/// Decodes the rest of one stream into another.
void base64DecodeStream(Stream& text, Stream& bytes);

} // namespace quor
