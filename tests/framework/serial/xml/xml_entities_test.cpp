/*
 * Checks the translation of characters into entity references and back, without any XML around
 * them. The two directions aren't mirror images: reading knows more names than writing uses.
 */
#include "framework/serial/xml/xml_entities.h"

#include <gtest/gtest.h>

using quor::escapeEntities;
using quor::String;
using quor::unescapeEntities;

TEST(XmlEntities, EscapesMarkupAndAllBeyondAscii) {
    EXPECT_EQ(escapeEntities("<a & b>").toUtf8(), "&lt;a &amp; b&gt;");
    // The second argument lists characters to leave alone, here ">".
    EXPECT_EQ(escapeEntities("<a & b>", L">").toUtf8(), "&lt;a &amp; b>");
    EXPECT_EQ(escapeEntities("\t\r\n \x01\x7F\"'").toUtf8(), "\t\r\n &#x1;\x7F&quot;&apos;");
    // U+00A0 is written as a number, although &nbsp; is understood when reading.
    EXPECT_EQ(escapeEntities("é\u0101\u00A0€😀").toUtf8(), "&eacute;&#x101;&#xA0;&euro;&#x1F600;");
}

// Names are case-sensitive, each reference is resolved once, and two surrogates in a row join into
// one character. A lone surrogate stays as text.
TEST(XmlEntities, ResolvesReferences) {
    const struct {
        const char* text;
        const char* expected;
    } cases[] = {
        {"&#65;&#x42;&amp;", "AB&"},
        {"&nbsp;&dollar;&apos;&Eacute;&eacute;&diams;", " $'Éé♦"},
        {"&cr;&lf;&tab;", "\r\n\t"},
        {"&amp;lt;", "&lt;"},
        {"&#x1F600;&#128512;", "😀😀"},
        {"&#xD83D;&#xDE00;", "😀"},
        // Text that is no reference stays as it is.
        {"&Amp;&#xZZ;&#X41;&#;&;&#-1;&#99999999999;", "&Amp;&#xZZ;&#X41;&#;&;&#-1;&#99999999999;"},
        {"&#xD83D;x&#xDE00;&#x110000;", "&#xD83D;x&#xDE00;&#x110000;"},
        {"a & b", "a & b"},
        {"a & b &lt; c", "a & b < c"},
        {"&amp", "&amp"},
    };
    for (const auto& each : cases) EXPECT_EQ(unescapeEntities(each.text).toUtf8(), each.expected);
}
