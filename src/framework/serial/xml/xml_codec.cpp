/*
 * Turns XML text into a document tree and back. For reading, the stream's bytes are converted to
 * UTF-8 first; then the tokenizer reports each piece to a DomBuilder, which adds it below the
 * element that is open at that moment. For writing, an XmlWriter walks the tree recursively and
 * collects UTF-8, which it either hands over as a string or converts and sends to a stream in
 * blocks. `writeText` and `unescape` are counterparts: what one writes as a reference to protect
 * it, the other resolves after it has shortened the white space around it.
 */
#include "framework/serial/xml/xml_codec.h"

#include <algorithm>

#include "framework/base/text_encoding.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/byte_order_mark.h"
#include "framework/serial/streams/stream.h"
#include "framework/serial/xml/dom.h"
#include "framework/serial/xml/xml_entities.h"
#include "framework/serial/xml/xml_tokenizer.h"

namespace quor {

namespace {

// Carries a message out of the tokenizer's callbacks: thrown in `checkEndTag`, caught in
// `parseText`.
struct EndTagError {
    String message;
};

// `open` is the innermost element whose end tag hasn't come yet, or the root. `startElement` moves
// it down and `endElement` moves it up, so attributes and texts need no other context.
class DomBuilder : public XmlHandler {
  public:
    DomBuilder(Dom& dom, const XmlCodec& settings) : open(&dom.root()), settings(settings) {}

    void startElement(std::string_view name) { open = &open->appendElement(name); }
    void attribute(std::string_view name, std::string_view value) {
        open->asElement()->setAttribute(name, XmlCodec::unescape(value));
    }
    void endElement(std::string_view name) {
        // An empty name is accepted without a check.
        if (settings.checkEndTags && !name.empty()) checkEndTag(name);
        // The root has no parent, so surplus end tags leave `open` there when they aren't checked.
        if (open->parent()) open = open->parent();
    }
    void text(std::string_view text) {
        const DomElement* const element = open->asElement();
        // Only the element directly around the text counts; a verbatim element further up has no
        // effect.
        const bool isKept = element && std::ranges::find(settings.verbatimElements, element->name()) !=
                                           settings.verbatimElements.end();
        open->appendChild(std::make_unique<DomText>(
            XmlCodec::unescape(text, isKept ? XmlCodec::WhiteSpace::Kept : XmlCodec::WhiteSpace::Shortened)));
    }
    // References aren't resolved in CDATA. Adjacent sections join into one node, which undoes the
    // splitting in `XmlCodec::cdata`.
    void cdata(std::string_view text) { open->appendCDATA(text); }
    void comment(std::string_view text) { open->appendChild(std::make_unique<DomComment>(text)); }

  private:
    void checkEndTag(std::string_view name) const {
        const DomElement* const element = open->asElement();
        if (!element) throw EndTagError{translate("Too many end tags (%0)").arg(String(name))};
        if (element->name() != name)
            throw EndTagError{translate("End tag does not match start tag (%0)").arg(String(name))};
    }

    DomComposite* open;
    const XmlCodec& settings;
};

struct DeclarationReader : XmlHandler {
    void instructionAttribute(std::string_view name, std::string_view value) {
        if (name == std::string_view("encoding")) encoding = String(value).lower();
    }

    String encoding;
};

// Returns the encoding that a text declares. Older programs declared Latin-1, but wrote Windows-1252.
unsigned declaredCodePage(std::string_view bytes) {
    // The declaration must be at the very beginning; even a space before it makes the text count
    // as UTF-8.
    if (!bytes.starts_with("<?xml")) return codepage::utf8;
    DeclarationReader reader;
    // Reads just the declaration, without its closing "?>". If that is missing, `find` returns
    // npos and the whole text is read. Whether the tokenizer succeeds doesn't matter here, only
    // whether it reported an encoding.
    XmlTokenizer(reader).read(bytes.substr(0, bytes.find("?>")));
    return reader.encoding == "iso-8859-1" ? codepage::windowsWestern : codepage::utf8;
}

constexpr struct {
    unsigned codePage;
    const char* name;
    std::string_view mark; // UTF-16 can't be read without its byte-order mark
} encodings[] = {{codepage::utf8, "UTF-8", ""},
                 {codepage::latin1, "ISO-8859-1", ""},
                 {codepage::utf16, "UTF-16", "\xFF\xFE"}};

// Throws for a code page that isn't in the table. `writeDeclaration` needs the name, so
// `writeString` can throw, too.
const auto& encodingOf(const XmlCodec& codec) {
    for (const auto& encoding : encodings)
        if (encoding.codePage == codec.codePage) return encoding;
    throw Exception("Unsupported character encoding in 'EncodeString' function");
}

// True if a character is never written as a reference.
constexpr bool isPlain(char character) {
    // Where char is signed, the bytes of characters beyond ASCII are negative and fail the first
    // comparison, so they go to `writeSpecial`.
    return character > ' ' && character != '"' && character != '&' && character != '<' && character != '>';
}

size_t plainLength(std::string_view text) {
    return std::ranges::find_if_not(text, isPlain) - text.begin();
}

constexpr bool isAscii(char character) {
    return static_cast<unsigned char>(character) < 0x80;
}

// Collects the output as UTF-8 in `written`, whatever the target encoding; `flush` converts it.
// `pretty` is a copy of the setting, since `writeContent` turns it off for a while. The settings
// are held by reference and must outlive the writer.
class XmlWriter {
  public:
    /// Without a stream, the text is kept for `take`.
    explicit XmlWriter(const XmlCodec& settings, Stream* stream = nullptr)
        : settings(settings), pretty(settings.pretty), stream(stream) {}

    void writeDeclaration();
    void writeNode(const DomNode& node);
    void writeChildren(const DomComposite& node) {
        for (const auto& child : node.children()) writeNode(*child);
    }
    std::string take() { return std::move(written); }
    void flush();

  private:
    void writeElement(const DomElement& element);
    void writeContent(const DomElement& element);
    void writeText(std::string_view text, bool inAttribute);
    size_t writeSpecial(std::string_view text, bool inAttribute);
    void indent();
    void endLine() {
        if (pretty) written += '\n';
    }

    const XmlCodec& settings;
    bool pretty;
    size_t level = 0;
    std::string written;
    Stream* stream;
};

// Needs a stream. It runs between nodes or at the end, so a block never ends within a UTF-8
// sequence, and each block can be converted by itself.
void XmlWriter::flush() {
    const bool isUtf8 = settings.codePage == codepage::utf8;
    stream->write(isUtf8 ? written : encodeCodePage(settings.codePage, decodeUtf8(written)));
    written.clear();
}

void XmlWriter::writeDeclaration() {
    written.append(R"(<?xml version="1.0" encoding=")").append(encodingOf(settings).name);
    written += R"(" standalone="yes" ?>)";
    endLine();
}

void XmlWriter::writeNode(const DomNode& node) {
    if (const DomText* const text = node.asText()) {
        writeText(text->text, false);
    } else if (const DomCDATA* const section = node.asCDATA()) {
        written += XmlCodec::cdata(section->text);
    } else if (const DomComment* const comment = node.asComment()) {
        indent();
        written.append("<!--").append(comment->text).append("-->");
        endLine();
    } else if (const DomElement* const element = node.asElement()) {
        indent();
        writeElement(*element);
        endLine();
    } else {
        // The remaining kind is the root, which has no markup of its own.
        writeChildren(*node.asComposite());
    }
    // Nested nodes pass here, too, so a large tree is written in parts while its outer elements
    // are still open. A single long text is still collected whole.
    constexpr size_t block = 0x40000;
    if (stream && written.size() >= block) flush();
}

void XmlWriter::writeElement(const DomElement& element) {
    written.append("<").append(element.name());
    for (const DomAttribute& attribute : element.attributes()) {
        written.append(" ").append(attribute.name).append("=\"");
        writeText(attribute.value, true);
        written += '"';
    }
    // An element with an empty text node does have children, so it gets a start tag and an end
    // tag.
    if (!element.hasChildren()) {
        written += "/>";
        return;
    }
    written += '>';
    writeContent(element);
    written.append("</").append(element.name()).append(">");
}

void XmlWriter::writeContent(const DomElement& element) {
    const bool holdsText = std::ranges::any_of(
        element.children(), [](const auto& child) { return child->asText() || child->asCDATA(); });
    // One text or CDATA child turns the layout off for the whole subtree, including elements
    // within it, because a line break there would be read as text.
    const bool outerPretty = std::exchange(pretty, pretty && !holdsText);
    endLine();
    ++level;
    writeChildren(element);
    --level;
    // Must come before `pretty` is restored; otherwise the end tag of an element with text would
    // be indented, and the indentation would join the text.
    indent();
    pretty = outerPretty;
}

void XmlWriter::indent() {
    if (!pretty) return;
    if (settings.useTabs)
        written.append(level, '\t');
    else
        written.append(level * settings.indentStep, ' ');
}

void XmlWriter::writeText(std::string_view text, bool inAttribute) {
    // Readers shorten several spaces to one, and may remove spaces at both ends. So these spaces are written
    // as references.
    bool spaceIsLost = true;
    // A space stays plain if something other than a plain space precedes it and more text follows.
    // So "a  b" becomes "a &#x20;b", and with three spaces the third is plain again, since a
    // reference separates it from the first. A text of one space becomes a reference and isn't
    // lost as mere white space.
    while (!text.empty()) {
        size_t length = plainLength(text);
        if (length) {
            written += text.substr(0, length);
            spaceIsLost = false;
        } else if (text[0] == ' ' && !spaceIsLost && text.size() > 1) {
            written += ' ';
            length = 1;
            spaceIsLost = true;
        } else {
            length = writeSpecial(text, inAttribute);
            spaceIsLost = false;
        }
        text.remove_prefix(length);
    }
}

// Writes the characters at the beginning of the text as references, and returns how many bytes they had.
size_t XmlWriter::writeSpecial(std::string_view text, bool inAttribute) {
    switch (text[0]) {
        case '&':
            written += "&amp;";
            return 1;
        case '<':
            written += "&lt;";
            return 1;
        case '>':
            written += "&gt;";
            return 1;
        case '"':
            // Attribute values are written between double quotes, so a quote would end them; in a
            // text it does no harm.
            written += inAttribute ? "&quot;" : "\"";
            return 1;
    }
    // Spaces, tabs, line breaks and other control characters arrive here. A tab becomes "&#x9;",
    // which a reader doesn't shorten.
    if (isAscii(text[0])) {
        appendNumericReference(written, static_cast<char32_t>(text[0]));
        return 1;
    }
    // Takes the whole run of bytes beyond ASCII, as a single byte of a UTF-8 sequence can't be
    // decoded. Where wchar_t has 16 bits, a character beyond U+FFFF becomes two references, which
    // `appendReferenced` joins again.
    const size_t length = std::ranges::find_if(text, isAscii) - text.begin();
    for (const wchar_t character : decodeUtf8(text.substr(0, length)))
        appendNumericReference(written, static_cast<char32_t>(character));
    return length;
}

} // namespace

XmlParseResult XmlCodec::parseText(Dom& dom, std::string_view utf8) const {
    // The old document is gone even if parsing fails; the nodes read up to the error remain in
    // `dom`.
    dom.clear();
    DomBuilder builder(dom, *this);
    XmlTokenizer tokenizer(builder);
    String message;
    try {
        if (tokenizer.read(utf8)) return {};
        message = translate("Parse Failure");
    } catch (const EndTagError& error) {
        message = error.message;
    }
    const XmlPosition position = xmlPositionOf(utf8, tokenizer.position());
    return {false, position.line, position.column, message};
}

XmlParseResult XmlCodec::readStream(Dom& dom, Stream& stream) const {
    // Latin-1 stands for "no mark found" here and leaves the decision to the declaration. In the
    // middle of a stream, no mark is looked for.
    const unsigned marked = stream.tell() == 0 ? readByteOrderMark(stream) : codepage::latin1;
    std::string bytes = stream.readRest();
    const unsigned codePage = marked == codepage::latin1 ? declaredCodePage(bytes) : marked;
    // Error positions refer to the converted UTF-8 text, not to the bytes of the stream.
    XmlParseResult result = parseText(dom, toUtf8(codePage, std::move(bytes)));
    if (!result && throwOnError) throw DomXmlException(result.line, result.column);
    return result;
}

std::string XmlCodec::writeString(const Dom& dom) const {
    XmlWriter writer(*this);
    if (writeDeclaration) writer.writeDeclaration();
    writer.writeChildren(dom.root());
    return writer.take();
}

void XmlCodec::writeStream(const Dom& dom, Stream& stream) const {
    // `encodingOf` throws before anything is written, so an unsupported code page leaves the
    // stream unchanged.
    stream.write(std::string(encodingOf(*this).mark));
    XmlWriter writer(*this, &stream);
    if (writeDeclaration) writer.writeDeclaration();
    writer.writeChildren(dom.root());
    // Writes the rest that didn't fill a block.
    writer.flush();
}

std::string XmlCodec::writeNode(const DomNode& node) const {
    XmlWriter writer(*this);
    writer.writeNode(node);
    return writer.take();
}

std::string XmlCodec::writeChildren(const DomComposite& node) const {
    XmlWriter writer(*this);
    writer.writeChildren(node);
    return writer.take();
}

std::string XmlCodec::unescape(std::string_view utf8, WhiteSpace whiteSpace) {
    std::string text;
    text.reserve(utf8.size());
    const auto isOrdinary = [](char character) { return character != '&' && !isXmlSpace(character); };
    while (!utf8.empty()) {
        size_t length = std::ranges::find_if_not(utf8, isOrdinary) - utf8.begin();
        if (length) {
            text += utf8.substr(0, length);
        } else if (utf8[0] == '&') {
            // Takes at least one byte, so the loop ends even for a lone "&". Referenced spaces are
            // appended here and so escape the shortening: "a &#x20; b" yields three spaces.
            length = appendReferenced(text, utf8);
        } else {
            length = std::ranges::find_if_not(utf8, isXmlSpace) - utf8.begin();
            std::string space(whiteSpace == WhiteSpace::Kept ? utf8.substr(0, length) : " ");
            // Removes only literal carriage returns; one written as a reference has been resolved
            // above and stays.
            std::erase(space, '\r'); // files may end their lines with "\r\n"
            text += space;
        }
        utf8.remove_prefix(length);
    }
    return text;
}

std::string XmlCodec::cdata(std::string_view utf8) {
    constexpr std::string_view end = "]]>";
    std::string section = "<![CDATA[";
    for (size_t found = utf8.find(end); found != std::string_view::npos; found = utf8.find(end)) {
        // Cuts between "]]" and ">", so that neither part contains the end mark. For "a]]>b", the
        // first section holds "a]]" and the second ">b".
        section.append(utf8.substr(0, found + 2)).append("]]><![CDATA[");
        utf8.remove_prefix(found + 2);
    }
    return section.append(utf8).append(end);
}

String XmlCodec::escaped(const String& text) {
    String html = escapeEntities(text, L"\"'");
    // Must follow `escapeEntities`, which would escape the "&" of these references. "a  b" becomes
    // "a &nbsp;b", which leaves one ordinary space where a line can break.
    html.Replace(L"  ", L" &nbsp;");
    if (html.StartsWith(L" ")) html = L"&nbsp;" + String(html.Mid(1));
    if (html.EndsWith(L" ")) html = String(html.Left(html.length() - 1)) + L"&nbsp;";
    return html;
}

} // namespace quor
