/*
 * Sends bytes through the LZMA and zlib helpers and checks that they come back unchanged or fail
 * in the expected way. The LZMA functions work from stream to stream, so small wrappers give them
 * strings, and errorOf() turns an exception into its code. The zlib functions take strings
 * directly, with an upper limit for the inflated size.
 */
#include "framework/services/compression.h"

#include <gtest/gtest.h>

#include "framework/serial/streams/memory_streams.h"
#include "framework/services/base64.h"

using namespace quor;

namespace {

std::string compressed(const std::string& bytes) {
    StdStringStream in(bytes), out;
    lzmaCompress(in, out);
    return out.take();
}

std::string decompressed(const std::string& bytes) {
    StdStringStream in(bytes), out;
    lzmaDecompress(in, out);
    return out.take();
}

// Gives 0 if nothing is thrown; exceptions of other types pass through and fail the test.
int errorOf(const std::string& bytes) {
    try {
        decompressed(bytes);
    } catch (const LzmaException& error) {
        return error.code();
    }
    return 0;
}

} // namespace

TEST(Compression, GivesTheSameBytesBack) {
    std::string bytes((1 << 16) + 1, '\0');
    for (size_t position = 0; position < bytes.size(); ++position)
        bytes[position] = char(position * position >> 5);
    // Covers empty input, a single byte, and lengths at and just past 65,536.
    for (const size_t length : {0, 1, 1 << 16, (1 << 16) + 1}) {
        const std::string part = bytes.substr(0, length);
        EXPECT_EQ(decompressed(compressed(part)), part) << length;
    }
    // Two compressed streams in a row are read as one content.
    EXPECT_EQ(decompressed(compressed("one ") + compressed("two")), "one two");
}

// What xz 5.4 writes for "dash\n".
TEST(Compression, ReadsFilesOfOtherPrograms) {
    static constexpr unsigned char file[] = {
        0xfd, 0x37, 0x7a, 0x58, 0x5a, 0x00, 0x00, 0x04, 0xe6, 0xd6, 0xb4, 0x46, 0x02, 0x00, 0x21, 0x01,
        0x16, 0x00, 0x00, 0x00, 0x74, 0x2f, 0xe5, 0xa3, 0x01, 0x00, 0x04, 0x64, 0x61, 0x73, 0x68, 0x0a,
        0x00, 0x00, 0x00, 0x00, 0x8b, 0x0e, 0x16, 0xaf, 0xdd, 0x2d, 0x72, 0xcc, 0x00, 0x01, 0x1d, 0x05,
        0xb8, 0x2d, 0x80, 0xaf, 0x1f, 0xb6, 0xf3, 0x7d, 0x01, 0x00, 0x00, 0x00, 0x00, 0x04, 0x59, 0x5a};
    // The length is passed explicitly because the bytes contain zeros, which would cut a C string
    // short.
    EXPECT_EQ(decompressed({reinterpret_cast<const char*>(file), sizeof file}), "dash\n");
}

TEST(Compression, TellsWhatIsWrong) {
    EXPECT_EQ(errorOf("this is no such file"), 7);
    const std::string whole = compressed("cut short");
    // Cut data and empty input give the same code, unlike data of another format.
    EXPECT_EQ(errorOf(whole.substr(0, whole.size() / 2)), 10);
    EXPECT_EQ(errorOf(""), 10);
}

TEST(LzmaMemory, IsLimited) {
    const std::string asksForFourGigabytes =
        base64Decode("/Td6WFoAAATm1rRGAgAhASgAAADmoBGzAQAAYQAAAAAFK2Uud4QCMwABGQGlLIHMH7bzfQEAAAAABFla");
    // The error has to come from the memory limit, before the content is unpacked.
    EXPECT_EQ(errorOf(asksForFourGigabytes), 6);
}

TEST(Compression, InflatesWhatZlibWrites) {
    const std::string bytes(300'000, 'x'), deflated = deflateToBuffer(bytes);
    // Bytes behind the end of the deflated data are ignored, and a limit of exactly the inflated
    // size is enough.
    EXPECT_EQ(inflateToBuffer(deflated + "rest", bytes.size()), bytes);
    EXPECT_EQ(inflateToBuffer(deflateToBuffer(""), 0), "");
    EXPECT_THROW(inflateToBuffer(deflated, 1000), Exception) << "a small file could fill the memory";
    EXPECT_THROW(inflateToBuffer(deflated.substr(0, deflated.size() / 2), bytes.size()), Exception);
    EXPECT_THROW(inflateToBuffer("no such data", 1000), Exception);
}
