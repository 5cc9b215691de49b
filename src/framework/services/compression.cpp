/*
 * Compresses and decompresses with two libraries: liblzma from stream to stream, and zlib from
 * buffer to buffer. Both LZMA directions set up a `Coder` differently and then share its loop,
 * which moves data through fixed buffers, so that memory doesn't grow with the stream. The zlib
 * functions hold the whole result in memory, and inflating therefore takes a limit from the
 * caller. Failures of liblzma become an `LzmaException` with its code.
 */
#include "framework/services/compression.h"

#include <lzma.h>
#include <zlib.h>

#include <algorithm>
#include <array>
#include <memory>
#include <new>
#include <vector>

#include "framework/base/narrow_cast.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/stream.h"

namespace quor {

namespace {

String lzmaText(int code) {
    // The order follows the values of `lzma_ret`, which serve as the index: 9, LZMA_DATA_ERROR,
    // gives "Data is corrupt".
    static constexpr std::array texts = {
        "Operation completed successfully",       "End of stream was reached",
        "Input stream has no integrity check",    "Cannot calculate the integrity check",
        "Integrity check type is now available",  "Cannot allocate memory",
        "Memory usage limit was reached",         "File format not recognized",
        "Invalid or unsupported options",         "Data is corrupt",
        "No progress is possible (buffer error)", "Programming error",
    };
    return translate(code >= 0 && code < int(texts.size()) ? texts[code] : "Unknown Error");
}

void expectOk(lzma_ret result) {
    if (result != LZMA_OK) throw LzmaException(result);
}

class Coder {
  public:
    // This also runs if setting up the coder fails, which is fine because `state` starts as
    // LZMA_STREAM_INIT.
    ~Coder() { lzma_end(&state); }

    lzma_stream state = LZMA_STREAM_INIT;

    /// Passes the rest of a stream through the coder.
    void run(Stream& in, Stream& out) {
        lzma_ret result = LZMA_OK;
        while (result == LZMA_OK) {
            // Input is refilled only when it is used up, since a full output buffer can end a call
            // with input left over.
            if (state.avail_in == 0) readNext(in);
            state.next_out = output.data();
            state.avail_out = output.size();
            // LZMA_FINISH is passed as soon as the last piece has been read, and then in every
            // further call, as liblzma requires. Incomplete input can't reach LZMA_STREAM_END and
            // ends the loop with an error such as LZMA_BUF_ERROR.
            result = lzma_code(&state, in.tell() == in.size() ? LZMA_FINISH : LZMA_RUN);
            out.write(output.data(), std::int64_t(output.size() - state.avail_out));
        }
        if (result != LZMA_STREAM_END) throw LzmaException(result);
    }

  private:
    void readNext(Stream& in) {
        state.next_in = input.data();
        state.avail_in = size_t(std::min<std::int64_t>(input.size(), in.size() - in.tell()));
        in.read(input.data(), std::int64_t(state.avail_in));
    }

    std::vector<uint8_t> input = std::vector<uint8_t>(1 << 16);
    std::vector<uint8_t> output = std::vector<uint8_t>(1 << 16);
};

} // namespace

LzmaException::LzmaException(int code)
    : Exception(translate("LZMA Error: %0").arg(lzmaText(code))), errorCode(code) {}

void lzmaCompress(Stream& in, Stream& out, std::uint32_t preset) {
    Coder coder;
    expectOk(lzma_easy_encoder(&coder.state, preset, LZMA_CHECK_CRC64));
    coder.run(in, out);
}

void lzmaDecompress(Stream& in, Stream& out) {
    constexpr std::uint64_t mostMemory = 128 << 20; // twice what the strongest preset needs
    Coder coder;
    // With LZMA_CONCATENATED, several .xz files in a row decompress into one output. The decoder
    // then reports the end only after it has been given LZMA_FINISH.
    expectOk(lzma_stream_decoder(&coder.state, mostMemory, LZMA_CONCATENATED));
    coder.run(in, out);
}

std::string deflateToBuffer(std::string_view bytes) {
    // An upper bound for the compressed size. `compress2` replaces it with the real size, to which
    // the buffer is cut.
    uLongf length = compressBound(bytes.size());
    std::string buffer(length, '\0');
    const int result =
        compress2(reinterpret_cast<Bytef*>(buffer.data()), &length,
                  reinterpret_cast<const Bytef*>(bytes.data()), bytes.size(), Z_BEST_COMPRESSION);
    if (result != Z_OK) throw std::bad_alloc(); // nothing else can fail in a buffer of this size
    buffer.resize(length);
    return buffer;
}

std::string inflateToBuffer(std::string_view bytes, size_t mostBytes) {
    constexpr size_t step = 128 << 10;
    z_stream state{};
    if (inflateInit(&state) != Z_OK) throw std::bad_alloc();
    // Frees zlib's state on every way out, including the exceptions below.
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&state, inflateEnd);
    state.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    state.avail_in = narrow_cast<uInt>(bytes.size());
    std::string buffer;
    for (int result = Z_OK; result != Z_STREAM_END;) {
        const size_t length = buffer.size();
        // Each round adds room for 128 KiB and then cuts off what inflate left unused. The pointer
        // is set anew because resizing may move the buffer.
        buffer.resize(length + step);
        state.next_out = reinterpret_cast<Bytef*>(&buffer[length]);
        state.avail_out = step;
        result = inflate(&state, Z_NO_FLUSH);
        buffer.resize(length + step - state.avail_out);
        // Truncated input ends here too: inflate makes no progress and returns Z_BUF_ERROR. The
        // limit is checked after each round, so the buffer exceeds `mostBytes` by at most one step
        // before this throws.
        if ((result != Z_OK && result != Z_STREAM_END) || buffer.size() > mostBytes)
            throw Exception(translate("Compressed data are damaged."));
    }
    return buffer;
}

} // namespace quor
