/*
 * Checks that colours survive the trip through hexadecimal text, decimal lists and packed
 * integers, and that loosely written texts are read in a fixed way.
 */
#include "framework/base/colour.h"

#include <gtest/gtest.h>

using quor::ColourRgba;

// Alpha leads in hexadecimal but comes last in a list: {0, 255, 0x7F, 0x7F} gives #7F00FF7F. It is
// left out of both when the colour was made without one.
TEST(Colour, IsWrittenInBothForms) {
    const struct {
        ColourRgba colour;
        const char* hexadecimal;
        const char* list;
    } cases[] = {
        {{255, 0, 0}, "#FF0000", "255, 0, 0"},
        {{0, 255, 0x7F, 0x7F}, "#7F00FF7F", "0, 255, 127, 127"},
        {{1, 2, 3, 0}, "#00010203", "1, 2, 3, 0"},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(quor::colourToString(each.colour), each.hexadecimal);
        EXPECT_EQ(quor::colourToText(each.colour), each.list);
        EXPECT_EQ(quor::colourFromText(each.hexadecimal), each.colour);
        EXPECT_EQ(quor::colourFromText(each.list), each.colour);
        EXPECT_EQ(ColourRgba::fromAbgr(each.colour.abgr()), each.colour);
    }
    EXPECT_EQ((ColourRgba{0x11, 0x22, 0x33, 0xFF}.abgr()), 0xFF332211);
    EXPECT_EQ((ColourRgba{0x11, 0x22, 0x33, 0xFF}.argb()), 0xFF112233);
}

TEST(Colour, IsReadOutOfForeignTexts) {
    const struct {
        const char* text;
        std::optional<ColourRgba> colour;
    } cases[] = {
        {"#00ff7f", ColourRgba{0, 255, 127}},
        {"#123456XY", ColourRgba{0x12, 0x34, 0x56}},
        {"#1234567", ColourRgba{0x12, 0x34, 0x56}},
        {"#123456789A", ColourRgba{0x34, 0x56, 0x78, 0x12}},
        {"#12345", std::nullopt},
        {"#-1-1-1", std::nullopt},
        {"#", std::nullopt},
        {"", std::nullopt},
        {" 10 ,20,,\t30", ColourRgba{10, 20, 30, 9}},
        {"300, 0, 0, 255", ColourRgba{44, 0, 0, 255}},
        {"10, 20", std::nullopt},
        {"10, x, 30", std::nullopt},
        {"10, , 30", std::nullopt},
    };
    // The 9 is the alpha for lists of three numbers; six hexadecimal digits ignore it. List
    // numbers wrap at 256, so 300 becomes 44. Digits beyond six or eight are dropped: #1234567
    // reads as #123456.
    for (const auto& each : cases) EXPECT_EQ(quor::colourFromText(each.text, 9), each.colour) << each.text;
}
