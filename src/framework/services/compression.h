#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "framework/base/exception.h"

namespace quor {

class Stream;

/// Thrown when compressed data are damaged or incomplete, or when compressing fails. The code is an
/// `lzma_ret`.
class LzmaException : public Exception {
  public:
    explicit LzmaException(int code);

    int code() const { return errorCode; }

  private:
    int errorCode;
};

/// Compresses the rest of one stream into another, as an .xz file. liblzma has the presets 0 to 9.
void lzmaCompress(Stream& in, Stream& out, std::uint32_t preset = 3);
/// Decompresses the rest of a stream, which is an .xz file. Throws if that needs more than 128 MiB of memory.
void lzmaDecompress(Stream& in, Stream& out);

/// Compresses bytes in the format of zlib, as much as possible.
std::string deflateToBuffer(std::string_view bytes);
/// Decompresses the result of `deflateToBuffer`. Throws an Exception if the data are damaged, or if the
/// result has more than `mostBytes`.
std::string inflateToBuffer(std::string_view bytes, size_t mostBytes);

} // namespace quor
