#pragma once

#include <string>
#include <string_view>

namespace quor {

class Stream;

/// Bytes as text of the 64 characters that every document can hold, in groups of four, the last one filled up
/// with "=".
std::string base64Encode(std::string_view bytes);

/// The bytes of such a text, or of several joined ones. Throws an Exception for any other text, also for one
/// with white space in it.
std::string base64Decode(std::string_view text);
/// Decodes the rest of one stream into another.
void base64DecodeStream(Stream& text, Stream& bytes);

} // namespace quor
