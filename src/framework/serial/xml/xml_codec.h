#pragma once

#include <string>
#include <string_view>

#include "framework/base/string.h"
#include "framework/base/text_encoding.h"

namespace quor {

class Dom;
class DomComposite;
class DomNode;
class Stream;
struct XmlParseResult;

/// Reads and writes XML documents. Set what differs from the usual, as in
/// `XmlCodec{.pretty = true}.writeString(dom)`.
///
/// What was written reads back the same, character by character, here and in other programs: white space that
/// a reader would drop or shrink, and every character beyond ASCII, is written as a numeric reference. Only
/// names, comments and CDATA sections hold other characters as they are.
///
/// XML 1.0 has no form for control characters other than tab, line feed and carriage return, nor for U+FFFE
/// and U+FFFF. They are written as references too, so that no text is lost: this reader takes them, and
/// strict ones refuse the document.
struct XmlCodec {
    /// Each element and comment stands on a line of its own, indented. Elements that hold text stay on one
    /// line, because white space there would become part of it.
    bool pretty = false;
    bool writeDeclaration = true;
    /// An indentation of one tab for each level, else of `indentStep` spaces.
    bool useTabs = true;
    unsigned indentStep = 4;
    /// The encoding of written streams: UTF-8, Latin-1 or UTF-16.
    unsigned codePage = codepage::utf8;
    /// Refuse an end tag whose name isn't that of the open element; else any end tag closes it.
    bool checkEndTags = false;
    /// Let `readStream` throw a DomXmlException when the text is no XML; else only its result tells.
    bool throwOnError = true;

    /// Replaces the document. Text that is only white space gives no node; elsewhere, a run of white space
    /// counts as one space. After a failure the document holds what stood before it.
    XmlParseResult parseText(Dom& dom, std::string_view utf8) const;

    /// The same with the rest of a stream. Its encoding is told by its byte-order mark or its declaration,
    /// and is UTF-8 else.
    XmlParseResult readStream(Dom& dom, Stream& stream) const;

    /// The document as UTF-8.
    std::string writeString(const Dom& dom) const;
    /// Throws an Exception when the encoding is none of those above.
    void writeStream(const Dom& dom, Stream& stream) const;
    /// One node, or all children of one, without declaration.
    std::string writeNode(const DomNode& node) const;
    std::string writeChildren(const DomComposite& node) const;

    /// The text of an XML text or attribute value as it was written: white space shrunk, references resolved.
    static std::string unescape(std::string_view utf8);
    /// A CDATA section with this text, in several pieces when it holds the mark of a section's end.
    static std::string cdata(std::string_view utf8);
    /// The text as HTML shows it, with named references and spaces that don't collapse. Quotes and line
    /// breaks stay.
    static String escaped(const String& text);
};

} // namespace quor
