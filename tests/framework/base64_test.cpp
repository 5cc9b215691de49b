/*
 * Compares the encoder and decoder with known pairs, then gives the decoder joined, malformed and
 * long texts. The pairs cover input whose length leaves a remainder of 0, 1 or 2 when divided by
 * 3, hence each form of padding.
 */
#include "framework/services/base64.h"

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/serial/streams/memory_streams.h"

TEST(Base64, MatchesThePublishedTexts) { // those of RFC 4648, and one with all characters
    const std::pair<std::string, std::string> cases[] = {
        {"", ""},
        {"f", "Zg=="},
        {"fo", "Zm8="},
        {"foo", "Zm9v"},
        {"foob", "Zm9vYg=="},
        {"fooba", "Zm9vYmE="},
        {"foobar", "Zm9vYmFy"},
        {std::string("\0\x10\x83\x10\x51\x87\x20\x92\x8B\x30\xD3\x8F\x41\x14\x93\x51\x55\x97\x61\x96\x9B\x71"
                     "\xD7\x9F\x82\x18\xA3\x92\x59\xA7\xA2\x9A\xAB\xB2\xDB\xAF\xC3\x1C\xB3\xD3\x5D\xB7\xE3"
                     "\x9E\xBB\xF3\xDF\xBF",
                     48),
         "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/"},
    };
    for (const auto& [bytes, text] : cases) {
        EXPECT_EQ(quor::base64Encode(bytes), text);
        EXPECT_EQ(quor::base64Decode(text), bytes);
    }
}

TEST(Base64, ReadsJoinedTexts) {
    // Padding ends a group of four, not the text: the groups give f, fo and foo.
    EXPECT_EQ(quor::base64Decode("Zg==Zm8=Zm9v"), "ffofoo");
}

TEST(Base64, RefusesEveryOtherText) {
    for (const char* text : {"Zg=", "Zg", "Zg=a", "Z===", "=g==", "Zm9v\n", "Zm 9", "Zm9\xC3"})
        EXPECT_THROW(quor::base64Decode(text), quor::Exception) << text;
}

TEST(Base64, StreamsAreDecodedInPieces) {
    std::string bytes;
    // The unsigned product wraps around, which is well defined.
    for (unsigned at = 0; at < 200'000; ++at) bytes += static_cast<char>(at * at >> 3);
    quor::StdStringStream text(quor::base64Encode(bytes)), decoded;
    quor::base64DecodeStream(text, decoded);
    EXPECT_EQ(decoded.data(), bytes);
}
