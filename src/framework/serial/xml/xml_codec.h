#pragma once

#include <span>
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

/// Reads and writes XML documents. Set the options that differ from the defaults, as in `XmlCodec{.pretty =
/// true}.writeString(dom)`.
///
/// Texts read back exactly as they were written. So white space that a reader would shorten, and all
/// characters beyond ASCII, are written as numeric references.
///
/// Characters that XML 1.0 forbids are written as references, too, but strict readers refuse them.
struct XmlCodec {
    /// Writes each element and comment on a line of its own, with indentation. Elements that contain text
    /// stay on one line, since white space there would become part of the text.
    bool pretty = false;
    bool writeDeclaration = true;
    /// Indents each level by one tab; if false, by `indentStep` spaces.
    bool useTabs = true;
    unsigned indentStep = 4;
    /// The encoding of written streams: UTF-8, Latin-1 or UTF-16.
    unsigned codePage = codepage::utf8;
    /// Refuses end tags that don't match their element. If false, any end tag closes the open element.
    bool checkEndTags = false;
    /// Makes `readStream` throw a DomXmlException if the text is no XML.
    bool throwOnError = true;

    /// Elements whose texts keep their white space, such as scripts of several lines.
    std::span<const std::string_view> verbatimElements{};

    /// Replaces the document. Each run of white space becomes one space, except in `verbatimElements`. Text
    /// that has only white space is left out.
    XmlParseResult parseText(Dom& dom, std::string_view utf8) const;

    /// Like `parseText`, for the rest of a stream. Without a byte order mark or a declared encoding, the
    /// text is UTF-8.
    XmlParseResult readStream(Dom& dom, Stream& stream) const;

    /// Returns the document as UTF-8.
    std::string writeString(const Dom& dom) const;
    /// Writes the document in the encoding `codePage`. Throws an Exception if `codePage` isn't supported.
    void writeStream(const Dom& dom, Stream& stream) const;
    /// Returns the XML of a node, or of all its children, without a declaration.
    std::string writeNode(const DomNode& node) const;
    std::string writeChildren(const DomComposite& node) const;

    enum class WhiteSpace { Shortened, Kept };
    /// Resolves the references in a text or attribute value. Each run of white space becomes one space unless
    /// it is kept.
    static std::string unescape(std::string_view utf8, WhiteSpace whiteSpace = WhiteSpace::Shortened);
    /// Returns a CDATA section with this text, or several sections if the text contains "]]>".
    static std::string cdata(std::string_view utf8);
    /// Returns the text as HTML. Spaces that a browser would leave out become "&nbsp;". Quotes and line
    /// breaks stay.
    static String escaped(const String& text);
};

} // namespace quor
