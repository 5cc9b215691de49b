#pragma once

#include <cstddef>
#include <string_view>

namespace quor {

constexpr bool isXmlSpace(char character) {
    return character == ' ' || character == '\t' || character == '\n' || character == '\r';
}

/// True if the character may begin the name of an element or attribute.
bool isXmlNameStart(char32_t character);
/// True if the character may stand in a name after its beginning.
bool isXmlNameCharacter(char32_t character);

bool startsXmlName(std::string_view utf8);
/// Returns the length in bytes of the name at the beginning of the text.
std::size_t xmlNameLength(std::string_view utf8);

struct XmlPosition {
    unsigned line = 1;   ///< from 1
    unsigned column = 0; ///< characters before it in its line
};
XmlPosition xmlPositionOf(std::string_view utf8, std::size_t offset);

/// The base of all handlers for an XmlTokenizer. A handler defines only the functions that it needs. Texts
/// still contain references such as "&amp;".
struct XmlHandler {
    void startElement(std::string_view) {}
    /// An attribute of the element that was started last.
    void attribute(std::string_view, std::string_view) {}
    /// The name is empty for `<name/>`. It may differ from the name of the open element.
    void endElement(std::string_view) {}
    /// Text between two tags. It never consists only of white space.
    void text(std::string_view) {}
    void cdata(std::string_view) {}
    void comment(std::string_view) {}
    /// An attribute in a processing instruction, as in `<?xml encoding="UTF-8"?>`.
    void instructionAttribute(std::string_view, std::string_view) {}
};

/// Splits an XML text into its parts, and passes them to a handler. Also accepts attributes without quotes or
/// value, and several elements at the top.
template <class Handler>
class XmlTokenizer {
  public:
    /// Deeper elements are refused, so that other code may walk a document by recursion.
    static constexpr int maximumDepth = 1000;

    explicit XmlTokenizer(Handler& handler) : handler(handler) {}

    /// Reads a text. Returns false if it is no XML. The handler then has everything before the error.
    bool read(std::string_view utf8);
    /// Returns how many bytes have been read.
    std::size_t position() const { return at; }

  private:
    bool readMarkup();
    bool readStartTag();
    bool readAttribute();
    bool readUnquotedValue(std::string_view name);
    bool readEndTag();
    bool readInstruction();
    bool readInstructionAttribute();
    bool readDeclaration();
    bool readComment();
    bool readCData();
    void readText();

    bool ended() const { return at >= all.size(); }
    char next() const { return all[at]; }
    bool nextIsOneOf(std::string_view characters) const {
        return characters.find(next()) != std::string_view::npos;
    }
    std::string_view from(std::size_t start) const { return all.substr(start, at - start); }
    void skipSpace() {
        while (!ended() && isXmlSpace(next())) ++at;
    }
    std::string_view takeName();
    bool skipTo(std::string_view end);
    bool refuse() {
        refused = true;
        return false;
    }

    Handler& handler;
    std::string_view all;
    std::size_t at = 0;
    int depth = 0;
    bool refused = false;
    bool inContent = false; // an element has begun, so text is allowed
    bool anyComplete = false;
};

template <class Handler>
bool XmlTokenizer<Handler>::read(std::string_view utf8) {
    all = utf8;
    at = 0;
    depth = 0;
    refused = inContent = anyComplete = false;
    bool cut = false;
    while (!ended() && !refused) {
        if (next() == '<') {
            ++at;
            cut = !readMarkup();
        } else if (inContent) {
            readText();
        } else if (isXmlSpace(next())) {
            ++at;
        } else {
            refuse();
        }
    }
    return !refused && depth == 0 && (!cut || anyComplete);
}

// The functions below return false if the text ends too early, or if it was refused.

template <class Handler>
bool XmlTokenizer<Handler>::readMarkup() {
    if (ended()) return false;
    switch (next()) {
        case '/':
            ++at;
            return readEndTag();
        case '?':
            ++at;
            return readInstruction();
        case '!':
            ++at;
            return readDeclaration();
        default:
            return readStartTag();
    }
}

template <class Handler>
bool XmlTokenizer<Handler>::readStartTag() {
    if (!startsXmlName(all.substr(at)) || depth == maximumDepth) return refuse();
    const std::string_view name = takeName();
    if (ended()) return false;
    if (!nextIsOneOf(" \t\n\r/>")) return refuse();
    inContent = true;
    handler.startElement(name);
    while (true) {
        skipSpace();
        if (ended()) return false;
        if (next() == '>') {
            ++at;
            ++depth;
            return true;
        }
        if (next() == '/') break;
        if (!readAttribute()) return false;
    }
    ++at;
    if (ended()) return false;
    if (next() != '>') return refuse();
    handler.endElement({});
    ++at;
    anyComplete = true;
    return true;
}

template <class Handler>
bool XmlTokenizer<Handler>::readAttribute() {
    const std::string_view name = takeName();
    if (ended()) return false;
    if (name.empty() || !nextIsOneOf(" \t\n\r=/>")) return refuse();
    skipSpace();
    if (ended()) return false;
    if (next() != '=') {
        handler.attribute(name, {});
        return true;
    }
    ++at;
    skipSpace();
    if (ended()) return false;
    if (!nextIsOneOf("\"'")) return readUnquotedValue(name);
    const std::string_view quote = all.substr(at++, 1);
    const std::size_t start = at;
    if (!skipTo(quote)) return false;
    handler.attribute(name, from(start));
    ++at;
    return true;
}

template <class Handler>
bool XmlTokenizer<Handler>::readUnquotedValue(std::string_view name) {
    if (nextIsOneOf("<>")) return refuse();
    const std::size_t start = at++;
    while (!ended() && !isXmlSpace(next())) {
        if (nextIsOneOf("\"&'<>")) return refuse();
        ++at;
    }
    if (ended()) return false;
    handler.attribute(name, from(start));
    return true;
}

template <class Handler>
bool XmlTokenizer<Handler>::readEndTag() {
    if (ended()) return false;
    if (!startsXmlName(all.substr(at))) return refuse();
    const std::string_view name = takeName();
    if (ended()) return false;
    if (!nextIsOneOf(" \t\n\r>")) return refuse();
    handler.endElement(name);
    if (depth == 0) return refuse();
    --depth;
    anyComplete = true;
    skipSpace();
    if (ended()) return false;
    if (next() != '>') return refuse();
    ++at;
    return true;
}

template <class Handler>
bool XmlTokenizer<Handler>::readInstruction() {
    if (ended()) return false;
    if (!startsXmlName(all.substr(at))) return refuse();
    takeName();
    if (ended()) return false;
    if (!nextIsOneOf(" \t\n\r?")) return refuse();
    ++at;
    while (true) {
        skipSpace();
        if (ended()) return false;
        if (next() == '?') break;
        if (!readInstructionAttribute()) return false;
    }
    if (!skipTo(">")) return false;
    ++at;
    return true;
}

template <class Handler>
bool XmlTokenizer<Handler>::readInstructionAttribute() {
    const std::string_view name = takeName();
    if (ended()) return false;
    if (name.empty()) return refuse();
    skipSpace();
    if (ended()) return false;
    if (next() != '=') return refuse();
    ++at;
    skipSpace();
    if (ended()) return false;
    if (!nextIsOneOf("\"'")) return refuse();
    const char quote = all[at++];
    const std::size_t start = at;
    for (; !ended() && next() != quote; ++at)
        if (next() == '<') return refuse();
    if (ended()) return false;
    handler.instructionAttribute(name, from(start));
    ++at;
    return true;
}

template <class Handler>
bool XmlTokenizer<Handler>::readDeclaration() {
    if (ended()) return false;
    if (next() == '-') {
        ++at;
        return readComment();
    }
    if (next() == '[') {
        ++at;
        return readCData();
    }
    if (!startsXmlName(all.substr(at))) return refuse();
    if (!skipTo(">")) return false;
    ++at;
    return true;
}

template <class Handler>
bool XmlTokenizer<Handler>::readComment() {
    if (ended()) return false;
    if (next() != '-') return refuse();
    const std::size_t start = ++at;
    if (!skipTo("--")) return false;
    const std::string_view comment = from(start);
    at += 2;
    if (ended()) return false;
    if (next() != '>') return refuse();
    handler.comment(comment);
    ++at;
    return true;
}

template <class Handler>
bool XmlTokenizer<Handler>::readCData() {
    constexpr std::string_view opening = "CDATA[";
    const std::string_view found = all.substr(at, opening.size());
    at += found.size();
    if (found.size() < opening.size()) return false;
    if (found != opening) {
        --at;
        return refuse();
    }
    const std::size_t start = at;
    if (!skipTo("]]>")) return false;
    handler.cdata(from(start));
    at += 3;
    return true;
}

template <class Handler>
void XmlTokenizer<Handler>::readText() {
    const std::size_t start = at;
    if (!skipTo("<")) return;
    const std::string_view text = from(start);
    for (const char character : text) {
        if (isXmlSpace(character)) continue;
        handler.text(text);
        return;
    }
}

template <class Handler>
std::string_view XmlTokenizer<Handler>::takeName() {
    const std::size_t start = at;
    at += xmlNameLength(all.substr(at));
    return from(start);
}

template <class Handler>
bool XmlTokenizer<Handler>::skipTo(std::string_view end) {
    const std::size_t found = all.find(end, at);
    at = found == std::string_view::npos ? all.size() : found;
    return !ended();
}

} // namespace quor
