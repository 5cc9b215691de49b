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

/// Reads and writes XML documents. Set the options that differ from the defaults, as in `XmlCodec{.pretty =
/// true}.writeString(dom)`.
///
/// A document reads back as it was written, character by character, here and in other programs. White space
/// that a reader would remove or shorten, and every character beyond ASCII, is written as a numeric
/// reference. Only names, comments and CDATA sections contain characters beyond ASCII as they are.
///
/// XML 1.0 allows no control characters except tab, line feed and carriage return, and neither U+FFFE nor
/// U+FFFF. They are written as references, too, so that no text is lost. This reader accepts them, but strict
/// readers refuse the document.
struct XmlCodec {
    /// Writes each element and comment on a line of its own, with indentation. Elements that contain text
    /// stay on one line, since white space there would become part of the text.
    bool pretty = false;
    bool writeDeclaration = true;
    /// Indents each level by one tab. If false, indents it by `indentStep` spaces.
    bool useTabs = true;
    unsigned indentStep = 4;
    /// The encoding of written streams: UTF-8, Latin-1 or UTF-16.
    unsigned codePage = codepage::utf8;
    /// Refuses an end tag whose name isn't that of the open element. If false, any end tag closes the
    /// element.
    bool checkEndTags = false;
    /// Makes `readStream` throw a DomXmlException if the text is no XML. If false, only the returned result
    /// reports the error.
    bool throwOnError = true;

    /// Replaces the document. Text that consists only of white space is left out. In other text, each run of
    /// white space becomes one space. After an error, the document contains the part before it.
    XmlParseResult parseText(Dom& dom, std::string_view utf8) const;

    /// Like `parseText`, for the rest of a stream. A byte order mark or the declaration tells its encoding.
    /// Without them, it is UTF-8.
    XmlParseResult readStream(Dom& dom, Stream& stream) const;

    /// Returns the document as UTF-8.
    std::string writeString(const Dom& dom) const;
    /// Writes the document in the encoding `codePage`. Throws an Exception for an unsupported one.
    void writeStream(const Dom& dom, Stream& stream) const;
    /// Returns the XML of a node, or of all its children, without a declaration.
    std::string writeNode(const DomNode& node) const;
    std::string writeChildren(const DomComposite& node) const;

    /// Returns what a text or attribute value of a document stands for: shortens white space, and resolves
    /// references.
    static std::string unescape(std::string_view utf8);
    /// Returns a CDATA section with this text. If the text contains the mark that ends a section, returns
    /// several sections.
    static std::string cdata(std::string_view utf8);
    /// Returns the text as HTML, with named references. Spaces that a browser would leave out become
    /// "&nbsp;". Quotes and line breaks stay.
    static String escaped(const String& text);
};

} // namespace quor
