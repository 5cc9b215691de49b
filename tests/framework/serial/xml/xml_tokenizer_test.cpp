/*
 * Feeds texts to XmlTokenizer and records the calls it makes to its handler as one string.
 * Recorder collects these events, and eventsOf() adds whether the text was accepted or at which
 * byte reading stopped. Further tests cover the nesting limit and the translation of a byte offset
 * into line and column.
 */
#include "framework/serial/xml/xml_tokenizer.h"

#include <string>

#include <gtest/gtest.h>

using quor::XmlTokenizer;

namespace {

// The quotes make empty values visible, and the space behind them separates one event from the
// next.
std::string quoted(std::string_view text) {
    return "'" + std::string(text) + "' ";
}

// Stores what it is given word for word, so the expected strings show that references arrive
// unresolved and that <a/> ends with an empty name.
struct Recorder : quor::XmlHandler {
    void startElement(std::string_view name) { events += "start " + quoted(name); }
    void attribute(std::string_view name, std::string_view value) {
        events += "attribute " + quoted(name) + quoted(value);
    }
    void endElement(std::string_view name) { events += "end " + quoted(name); }
    void text(std::string_view text) { events += "text " + quoted(text); }
    void cdata(std::string_view text) { events += "cdata " + quoted(text); }
    void comment(std::string_view text) { events += "comment " + quoted(text); }
    void instructionAttribute(std::string_view name, std::string_view value) {
        events += "instruction " + quoted(name) + quoted(value);
    }

    std::string events;
};

// Events reported before a refusal stay in the result, because the tokenizer calls its handler
// while it is still reading.
std::string eventsOf(std::string_view text) {
    Recorder recorder;
    XmlTokenizer tokenizer(recorder);
    const bool accepted = tokenizer.read(text);
    return recorder.events + (accepted ? "ok" : "refused at " + std::to_string(tokenizer.position()));
}

// Yields depth start tags followed by as many end tags; each start tag takes three bytes.
std::string nested(int depth) {
    std::string text;
    for (int level = 0; level < depth; ++level) text += "<a>";
    for (int level = 0; level < depth; ++level) text += "</a>";
    return text;
}

} // namespace

// Whitespace alone between tags isn't reported, but whitespace around other text is kept. An
// attribute without a value arrives with an empty one. In "x]]]>" the first bracket belongs to the
// content and only the last two close the section.
TEST(XmlTokenizer, ReportsThePiecesOfAText) {
    const struct {
        const char* text;
        const char* events;
    } cases[] = {
        {"", "ok"},
        {"<a>x</a>", "start 'a' text 'x' end 'a' ok"},
        {"<a>  \n</a >\n", "start 'a' end 'a' ok"},
        {"<a/>", "start 'a' end '' ok"},
        {"<a> &lt;x </a>", "start 'a' text ' &lt;x ' end 'a' ok"},
        {"<a>x<!--y-->z</a>", "start 'a' text 'x' comment 'y' text 'z' end 'a' ok"},
        {"<!----><!-- a-b --><a/>", "comment '' comment ' a-b ' start 'a' end '' ok"},
        {"<a><![CDATA[x]]]></a>", "start 'a' cdata 'x]' end 'a' ok"},
        {"<a><![CDATA[]]><![CDATA[a]>b]]></a>", "start 'a' cdata '' cdata 'a]>b' end 'a' ok"},
        {"<a b = 'x\"' c=\"\"d=\"<\"/>",
         "start 'a' attribute 'b' 'x\"' attribute 'c' '' attribute 'd' '<' end '' ok"},
        {"<a b=xy />", "start 'a' attribute 'b' 'xy' end '' ok"},
        {"<?xml version='1.0' encoding=\"UTF-8\"?>\n<!DOCTYPE a>\n<a/>",
         "instruction 'version' '1.0' instruction 'encoding' 'UTF-8' start 'a' end '' ok"},
        {"<gr\xC3\xB6\xC3\x9F"
         "e/>",
         "start 'gr\xC3\xB6\xC3\x9F"
         "e' end '' ok"},
        // After an attribute without a value, reading continues normally.
        {"<a b c=\"1\"/>", "start 'a' attribute 'b' '' attribute 'c' '1' end '' ok"},
        {"<a b >x</a>", "start 'a' attribute 'b' '' text 'x' end 'a' ok"},
        {"<a b/>", "start 'a' attribute 'b' '' end '' ok"},
        // A processing instruction doesn't end the content around it.
        {"<a>x<?go on='1'?>y</a>", "start 'a' text 'x' instruction 'on' '1' text 'y' end 'a' ok"},
        {"<a/><b c='", "start 'a' end '' start 'b' ok"},
    };
    for (const auto& each : cases) EXPECT_EQ(eventsOf(each.text), each.events) << each.text;
}

// Positions count bytes from 0. In "<a><!--x--y-->" reading stops at the y, byte 10, because two
// hyphens must be followed by ">". Input that ends too early is refused at its length, as "<!--
// cut" is at 8. A byte order mark is refused too, so callers have to remove it first.
TEST(XmlTokenizer, RefusesWhatMayNotStandThere) {
    const struct {
        const char* text;
        size_t position;
    } cases[] = {
        {"x<a/>", 0},
        {"\xEF\xBB\xBF<a/>", 0},
        {"< a/>", 1},
        {"<a b=x/>", 7},
        {"<a b=x<", 6},
        {"<a b=<", 5},
        {"<a><!--x--y--></a>", 10},
        {"<a><![CDAT[x]]></a>", 11},
        {"<?xml?><a/>", 6},
        {"<a\xFF/>", 2},
        {"<a></a></b><c>", 10},
        {"<a><b></b>", 10},
        {"<a b=\"cut", 9},
        {"<!-- cut", 8},
    };
    for (const auto& each : cases) {
        const std::string events = eventsOf(each.text);
        const std::string refused = "refused at " + std::to_string(each.position);
        // Compares just the end, since the events before a refusal differ from row to row and
        // don't matter here.
        EXPECT_TRUE(events.ends_with(refused)) << each.text << ": " << events;
    }
}

TEST(XmlTokenizer, LimitsTheDepth) {
    constexpr int maximum = XmlTokenizer<Recorder>::maximumDepth;
    EXPECT_TRUE(eventsOf(nested(maximum)).ends_with("ok"));
    // With a limit of 1000, the start tag that is one too many begins at byte 3000 and is refused
    // at its name, one byte later. A different maximumDepth needs a different number here.
    EXPECT_TRUE(eventsOf(nested(maximum + 1)).ends_with("refused at 3001"));
}

// Columns count characters before the position, not bytes: the second line holds the emoji, x and
// "<", seven... six bytes but three columns. The carriage return and line feed together count as
// one line break.
TEST(XmlTokenizer, TellsLineAndColumn) {
    const std::string_view text = "\xC3\xB6\r\n\xF0\x9F\x98\x80x<";
    EXPECT_EQ(quor::xmlPositionOf(text, text.size()).line, 2u);
    EXPECT_EQ(quor::xmlPositionOf(text, text.size()).column, 3u);
    EXPECT_EQ(quor::xmlPositionOf(text, 2).column, 1u);
}
