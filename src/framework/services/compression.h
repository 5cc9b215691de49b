#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "framework/base/exception.h"

namespace quor {

class Stream;

/// Compressed data are damaged, or cut short, or can't be made. The code is the library's `lzma_ret`.
class LzmaException : public Exception {
  public:
    explicit LzmaException(int code);

    int code() const { return errorCode; }

  private:
    int errorCode;
};

/// Compresses the rest of one stream into another, as a whole .xz file. The preset is the library's, 0 to 9.
/// What was written before a failure stays.
void lzmaCompress(Stream& in, Stream& out, std::uint32_t preset = 3);
/// Decompresses the rest of a stream, which holds one .xz file or several joined ones. One that asks for more
/// than 128 MiB of memory is refused.
void lzmaDecompress(Stream& in, Stream& out);

/// The bytes as zlib writes them, as small as possible.
std::string deflateToBuffer(std::string_view bytes);
/// The way back. Bytes behind the end of the compressed ones don't count. Throws an Exception for damaged
/// ones, and for more than `mostBytes`.
std::string inflateToBuffer(std::string_view bytes, size_t mostBytes);

} // namespace quor
