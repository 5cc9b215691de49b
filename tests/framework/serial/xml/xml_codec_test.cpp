/*
 * Reads and writes small documents with XmlCodec and Dom and compares the outcome with short
 * strings. dump() turns a tree into a notation with its own signs for each kind of node, and
 * parsed() puts the position of a failure before it, so one table row can check tree and error
 * together. The round trips write a tree, read it into a second Dom and compare dumps, while other
 * tests pin the exact spelling of the written XML.
 */
#include "framework/serial/xml/xml_codec.h"

#include <gtest/gtest.h>

#include "framework/serial/streams/memory_streams.h"
#include "framework/serial/xml/dom.h"

using quor::Dom;
using quor::String;
using quor::XmlCodec;

namespace {

// Returns a document as it is in memory, without escaping it.
std::string dump(const quor::DomNode& node) {
    // Text, CDATA and comments have no children and return at once. Whatever gets past them must
    // be a composite, because asComposite() is dereferenced unchecked below. For example, <a
    // b='1'>x</a> becomes "a(b=1;)[x].".
    if (node.asText()) return "[" + node.asText()->text + "]";
    if (node.asCDATA()) return "{" + node.asCDATA()->text + "}";
    if (node.asComment()) return "#" + node.asComment()->text + "#";
    std::string all;
    if (const auto* const element = node.asElement()) {
        all = element->name() + "(";
        for (const auto& attribute : element->attributes())
            all += attribute.name + "=" + attribute.value + ";";
        all += ")";
    }
    for (const auto& child : node.asComposite()->children()) all += dump(*child);
    // The dot closes an element, which makes nesting visible: "a()b().." has b inside a, while
    // "a().b()." has them side by side. The root adds neither a name nor a dot.
    return all + (node.asElement() ? "." : "");
}

// Dumps the tree after a failure too, so a row can state how much of a broken document was kept,
// as in "2:5 a()b()..".
std::string parsed(std::string_view text) {
    Dom dom;
    const quor::XmlParseResult result = dom.parse(text);
    return result
               ? dump(dom.root())
               : std::to_string(result.line) + ":" + std::to_string(result.column) + " " + dump(dom.root());
}

} // namespace

// Runs of literal whitespace shrink to one space in texts and attributes, but characters written
// as references survive, so &#x20;&#x20;&#xA; stays two spaces and a line feed. A repeated
// attribute keeps its first place and takes its last value. Neighbouring CDATA sections become one
// node. By default, the name in an end tag isn't compared, so </c> closes b.
TEST(XmlCodec, ReadsNodes) {
    const struct {
        const char* text;
        const char* document;
    } cases[] = {
        {"<a>x<!---->y</a>", "a()[x]##[y]."},
        {"<a>\n <b/>\n</a>", "a()b().."},
        {"<a> x \n\n y\t</a>", "a()[ x y ]."},
        {"<a b='  1\t2 '/>", "a(b= 1 2 ;)."},
        {"<a b='1' c='2' b='3'/>", "a(b=3;c=2;)."},
        {"<a>&#x20;&#x20;&#xA;x&nbsp;</a>", "a()[  \nx ]."},
        {"<a>&amp;lt;</a>", "a()[&lt;]."},
        {"<a><![CDATA[ &lt;\n]]><![CDATA[>]]></a>", "a(){ &lt;\n>}."},
        {"<a><b></c></a>", "a()b().."},
        {"<a>\n <b>\xC3\xB6</b", "2:8 a()b()[\xC3\xB6].."},
        {"<a>\n<b c=<", "2:5 a()b().."},
    };
    for (const auto& each : cases) EXPECT_EQ(parsed(each.text), each.document) << each.text;
}

// The message names the end tag, not the start tag, and the column lies just behind that name: in
// "<a></b>" six characters come before it. Success leaves the message empty and the column 0.
TEST(XmlCodec, ChecksEndTagsWhenAsked) {
    const struct {
        const char* text;
        const char* message;
        unsigned column;
    } cases[] = {
        {"<a></a>", "", 0},
        {"<a></b>", "End tag does not match start tag (b)", 6},
        {"<a/></a>", "Too many end tags (a)", 7},
        {"<a", "Parse Failure", 2},
    };
    for (const auto& each : cases) {
        Dom dom;
        const auto result = XmlCodec{.checkEndTags = true}.parseText(dom, each.text);
        EXPECT_EQ(result.message.toUtf8(), each.message);
        EXPECT_EQ(result.column, each.column);
    }
}

// The same text goes through an attribute, a text node and a CDATA section, each of which has its
// own rules for escaping. Running it with pretty as well proves that indentation adds nothing to
// the content.
TEST(XmlCodec, TextsComeBackWhole) {
    const char* const texts[] = {
        " ", "  ", " a  b   c ", "\r\n\t x\n", "&lt;&amp;\"'<>]]>", "é€😀\u00A0\x01\x7F", "&amp;nbsp; & ;",
        "",
    };
    for (const std::string text : texts)
        for (const bool pretty : {false, true}) {
            Dom dom;
            quor::DomElement& element = dom.root().appendElement("a").appendElement("b");
            element.setAttribute("c", text);
            element.appendChild(std::make_unique<quor::DomText>(text));
            element.appendElement("d").appendCDATA(text);
            const std::string written = XmlCodec{.pretty = pretty}.writeString(dom);
            Dom again;
            ASSERT_TRUE(again.parse(written)) << written;
            // An empty text node leaves no trace in the written XML and so is missing after
            // reading, whereas an empty attribute and an empty CDATA section do come back.
            const std::string expected = "a()b(c=" + text + ";)" + (text.empty() ? "" : "[" + text + "]");
            EXPECT_EQ(dump(again.root()), expected + "d(){" + text + "}...") << written;
        }
}

// A space is written as a reference where a reader might drop it: at either end and after another
// space. In " a  b " that leaves just the first of the two inner spaces literal.
TEST(XmlCodec, WritesWhatOtherReadersKeep) {
    const struct {
        const char* text;
        const char* written;
    } cases[] = {
        {" a  b ", "&#x20;a &#x20;b&#x20;"},
        {"a\r\n\tb", "a&#xD;&#xA;&#x9;b"},
        {"é 😀", "&#xE9; &#x1F600;"},
        {"<\"'&>", "&lt;\"'&amp;&gt;"},
    };
    for (const auto& each : cases) EXPECT_EQ(Dom::nodeToString(quor::DomText(each.text)), each.written);
    // Double quotes need escaping only inside an attribute, which is written between double
    // quotes; in the text above they stay.
    quor::DomElement element("a");
    element.setAttribute("b", "\"'");
    EXPECT_EQ(Dom::nodeToString(element), "<a b=\"&quot;'\"/>");
    // A section can't contain its own end mark, so the mark is divided: "]]" closes the first
    // section's content and ">" opens the second's.
    EXPECT_EQ(XmlCodec::cdata("a]]>b"), "<![CDATA[a]]]]><![CDATA[>b]]>");
}

// An element with text in it stays on one line with all its children, as in <e>x<f/></e>, because
// line breaks there would become part of its text. Only c and a, which hold no text themselves,
// are spread out.
TEST(XmlCodec, Indents) {
    Dom dom;
    ASSERT_TRUE(dom.parse("<a><b>x</b><c><d/></c><e>x<f/></e><!--y--></a>"));
    const std::string declaration = R"(<?xml version="1.0" encoding="UTF-8" standalone="yes" ?>)";
    EXPECT_EQ(XmlCodec().writeString(dom), declaration + "<a><b>x</b><c><d/></c><e>x<f/></e><!--y--></a>");
    EXPECT_EQ(XmlCodec{.pretty = true}.writeString(dom),
              declaration + "\n<a>\n\t<b>x</b>\n\t<c>\n\t\t<d/>\n\t</c>\n\t<e>x<f/></e>\n\t<!--y-->\n</a>\n");
    const XmlCodec spaces{.pretty = true, .writeDeclaration = false, .useTabs = false, .indentStep = 1};
    EXPECT_EQ(spaces.writeString(dom),
              "<a>\n <b>x</b>\n <c>\n  <d/>\n </c>\n <e>x<f/></e>\n <!--y-->\n</a>\n");
}

// Leading, trailing and repeated spaces become &nbsp; here rather than &#x20;, since HTML
// collapses ordinary spaces. Line breaks and quotes pass through unchanged.
TEST(XmlCodec, EscapesForHtml) {
    EXPECT_EQ(XmlCodec::escaped(" a  b ").toUtf8(), "&nbsp;a &nbsp;b&nbsp;");
    EXPECT_EQ(XmlCodec::escaped(" ").toUtf8(), "&nbsp;");
    EXPECT_EQ(XmlCodec::escaped("<é\n'\">").toUtf8(), "&lt;&eacute;\n'\"&gt;");
}

TEST(XmlCodec, ReadsEveryMarkedOrDeclaredEncoding) {
    using namespace std::string_literals;
    // A byte order mark outranks the declaration: the second text declares ISO-8859-1 but is read
    // as UTF-8. Text declared as iso-8859-1 is read like windows-1252, which is why its byte 0x80
    // gives a euro sign. The UTF-16 texts need the s suffix, as a plain literal would end at its
    // first zero byte.
    const std::string texts[] = {
        "<a>\xC3\xA9\xE2\x82\xAC</a>",
        "\xEF\xBB\xBF<?xml version='1.0' encoding='ISO-8859-1'?><a>\xC3\xA9\xE2\x82\xAC</a>",
        "<?xml version='1.0' encoding='iso-8859-1'?><a>\xE9\x80</a>",
        "<?xml version='1.0' encoding='windows-1252'?><a>\xE9\x80</a>",
        "\xFF\xFE<\0a\0>\0\xE9\0\xAC\x20<\0/\0a\0>\0"s,
        "\xFE\xFF\0<\0a\0>\0\xE9\x20\xAC\0<\0/\0a\0>"s,
    };
    for (const std::string& text : texts) {
        Dom dom;
        quor::StdStringStream stream(text);
        EXPECT_TRUE(XmlCodec().readStream(dom, stream)) << text;
        EXPECT_EQ(dump(dom.root()), "a()[é€].") << text;
    }
}

TEST(XmlCodec, WritesStreamsThatItReads) {
    Dom dom;
    // Neither names nor CDATA can hold character references, so these letters have to survive in
    // the code page itself.
    dom.root().appendElement("größe").appendCDATA("é\n");
    for (const unsigned codePage : {quor::codepage::utf8, quor::codepage::latin1, quor::codepage::utf16}) {
        quor::StdStringStream stream;
        XmlCodec{.codePage = codePage}.writeStream(dom, stream);
        // Writing leaves the position at the end, so the stream must be rewound before it is read.
        stream.seek(0);
        Dom again;
        XmlCodec().readStream(again, stream);
        EXPECT_EQ(dump(again.root()), dump(dom.root())) << codePage;
    }
    quor::StdStringStream stream;
    EXPECT_THROW(XmlCodec{.codePage = 12000}.writeStream(dom, stream), quor::Exception);
    // The unsupported code page has to be noticed before the first byte is written.
    EXPECT_EQ(stream.size(), 0);
}

TEST(XmlCodec, ThrowsForAStreamThatIsNoXml) {
    Dom dom;
    quor::StdStringStream stream(std::string("<a>\n<b>"));
    EXPECT_FALSE(XmlCodec{.throwOnError = false}.readStream(dom, stream));
    stream.seek(0);
    try {
        XmlCodec().readStream(dom, stream);
        FAIL();
    } catch (const quor::DomXmlException& error) {
        EXPECT_EQ(error.message().toUtf8(), "Parse failed at line: 2, column: 3");
    }
}

// Each repeated name replaces the value of the earlier attribute, so the count stays at 100,000
// although 100,002 are read. Comparing every new name with all earlier ones would take about five
// billion comparisons here.
TEST(XmlCodec, ReadsVeryManyAttributesOfWhichTheLastOfANameCounts) {
    std::string xml = "<a";
    for (int at = 0; at < 100'000; ++at) xml += " n" + std::to_string(at) + "='old'";
    Dom dom;
    ASSERT_TRUE(dom.parse(xml + " n1='new' n99999='new'/>"));
    const quor::DomElement& element = *dom.root().findElement("a");
    EXPECT_EQ(element.attributes().size(), 100'000u);
    for (const char* const name : {"n1", "n99999"}) EXPECT_EQ(element.attribute(name), "new");
    EXPECT_EQ(element.attribute("n32"), "old");
}
