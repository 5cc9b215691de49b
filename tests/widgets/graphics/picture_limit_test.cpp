/*
 * Builds the first bytes of a picture in six formats and checks whether the size they announce is
 * refused. No pixels are needed, as the decision rests on the header alone.
 */
#include "widgets/graphics/picture_limit.h"

#include <string>

#include <gtest/gtest.h>

using namespace std::string_literals;

TEST(PictureLimits, AreReadFromTheHeaderOfEachFormat) {
    // Returns the header of a square picture. The side is given as two bytes in the format's byte order.
    using Header = std::string (*)(const std::string& side);
    // The suffix s keeps the zero bytes inside the literals, where a plain C string would end at
    // the first one. The lambdas capture nothing and therefore convert to the function pointer
    // Header.
    const struct {
        const char* format;
        bool isBigEndian;
        Header header;
    } formats[] = {
        {"PNG", true,
         [](auto& side) { return "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0"s + side + "\0\0"s + side; }},
        {"JPEG", true, [](auto& side) { return "\xFF\xD8\xFF\xE0\0\4ab\xFF\xC2\0\x11\x08"s + side + side; }},
        {"GIF", false, [](auto& side) { return "GIF89a" + side + side; }},
        {"BMP", false, [](auto& side) { return "BM............(\0\0\0"s + side + "\0\0"s + side + "\0\0"s; }},
        {"ICO", false,
         [](auto& side) {
             return "\0\0\1\0\1\0............\x16\0\0\0(\0\0\0"s + side + "\0\0"s + side + "\0\0"s;
         }},
        {"TIFF", false,
         [](auto& side) {
             return "II*\0\x08\0\0\0\2\0\0\1\3\0\1\0\0\0"s + side + "\0\0\1\1\3\0\1\0\0\0"s + side + "\0\0"s;
         }},
    };
    for (const auto& [format, isBigEndian, header] : formats) {
        // Puts the high byte first or last, as the format demands. The low byte is 0, so 0x20
        // means 0x20 * 256 = 8192.
        const auto square = [&](char high) { return header(isBigEndian ? high + "\0"s : "\0"s + high); };
        EXPECT_FALSE(qwx::asksForTooManyPixels(square(0x20))) << format << " of 8192 pixels a side";
        const std::string huge = square(0x50);
        EXPECT_TRUE(qwx::asksForTooManyPixels(huge)) << format << " of 20480 pixels a side";
        // Seven bytes end before both sides are complete in these formats. A size that cannot be
        // read does not count as too large.
        EXPECT_FALSE(qwx::asksForTooManyPixels(huge.substr(0, 7))) << format << " that is cut";
    }
}
