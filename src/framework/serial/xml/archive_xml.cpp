/*
 * Maps the calls of an archive to a tree of XML nodes. A cursor marks the current node, and a
 * non-empty attribute name redirects reading and writing from the node's text to that attribute.
 * ArchiveXml parses its document at construction when it loads; when it stores, the calls fill the
 * tree, and the destructor passes it on for writing. Mementos take a copy of the state, so they
 * have a cursor of their own in the same document.
 */
#include "framework/serial/xml/archive_xml.h"

#include "framework/base/translate.h"
#include "framework/serial/archive/archive_errors.h"
#include "framework/serial/streams/stream.h"

namespace quor {

namespace {

// Returns the text of a node, or the first piece of text in an element. Comments are ignored.
std::optional<std::string> textOf(const DomNode& node) {
    if (const DomText* const text = node.asText()) return text->text;
    if (const DomCDATA* const section = node.asCDATA()) return section->text;
    const DomComposite* const composite = node.asComposite();
    if (!composite) return std::nullopt;
    // The first child that isn't a comment decides: an element means that there is no text, and a
    // text is returned without looking at what follows. An element that is empty or has only
    // comments gives an empty string, which callers can tell from a missing one.
    for (const auto& child : composite->children())
        if (!child->asComment()) return child->asElement() ? std::nullopt : textOf(*child);
    return std::string();
}

} // namespace

template <class Base>
std::optional<std::string> ArchiveOverDom<Base>::readUtf8() {
    const DomNode* const node = state.cursor.node();
    if (!node) return std::nullopt;
    if (!inAttribute()) return textOf(*node);
    const auto value = node->attribute(state.attributeName);
    return value ? std::optional<std::string>(*value) : std::nullopt;
}

template <class Base>
void ArchiveOverDom<Base>::writeUtf8(std::string_view text) {
    // Storing needs a cursor on a node that can have children. An attribute is written only if
    // that node is an element; at the root of the document the text is dropped.
    DomComposite& node = *state.cursor.node()->asComposite();
    if (!inAttribute() && state.inCData)
        node.appendCDATA(text);
    else if (!inAttribute())
        node.appendChild(std::make_unique<DomText>(text));
    else if (DomElement* const element = node.asElement())
        element->setAttribute(state.attributeName, text);
}

template <class Base>
bool ArchiveOverDom<Base>::enterElement(std::string_view name) {
    if (inAttribute())
        throw ArchiveException(
            translate("Attribute '%1' may not have children").arg(String(state.attributeName)));
    // A failed entry isn't undone here, in contrast to firstChild.
    if (this->isLoading()) return state.cursor.enter(name).isValid();
    // Storing adds a new element even if one of this name exists, so lists can repeat a name.
    state.cursor.appendChild(std::make_unique<DomElement>(name));
    return true;
}

template <class Base>
bool ArchiveOverDom<Base>::hasElement(std::string_view name) const {
    return !this->isLoading() || state.cursor.hasChildElement(name);
}

template <class Base>
bool ArchiveOverDom<Base>::beginCData() {
    if (state.inCData) throw ArchiveException(translate("CDATA sections may not be nested."));
    // Only writeUtf8 looks at this flag. Reading treats both kinds of text alike.
    state.inCData = true;
    return true;
}

template <class Base>
bool ArchiveOverDom<Base>::enterAttribute(std::string_view name) {
    const bool exists = hasAttribute(name);
    // Set only on success, so after a failed entry inAttribute still answers for the element.
    if (exists) state.attributeName = name;
    return exists;
}

template <class Base>
bool ArchiveOverDom<Base>::hasAttribute(std::string_view name) const {
    // While storing, every name counts as present, so that enterAttribute succeeds for attributes
    // not yet written.
    return !this->isLoading() || state.cursor.hasAttribute(name);
}

template <class Base>
void ArchiveOverDom<Base>::writeComment(const String& text) {
    const std::string comment = text.toUtf8();
    // XML doesn't allow two hyphens in a row inside a comment, and a hyphen at the edge would join
    // those of the delimiters. So "a-b" passes, but "a--b" and "a-" are refused, before the
    // document changes.
    if (comment.find("--") != std::string::npos || comment.starts_with('-') || comment.ends_with('-'))
        throw ArchiveException(translate("Invalid comment: \"%0\"").arg(text));
    state.cursor.node()->asComposite()->appendChild(std::make_unique<DomComment>(comment));
}

template <class Base>
bool ArchiveOverDom<Base>::firstChild() {
    if (!this->isLoading()) return false;
    const bool exists = state.cursor.descend().isValid();
    // Takes back the step to a child that doesn't exist, so the cursor stays on the parent.
    if (!exists) state.cursor.leave();
    return exists;
}

template <class Base>
bool ArchiveOverDom<Base>::nextNode() {
    if (!this->isLoading()) return false;
    const bool exists = state.cursor.enterNext().isValid();
    // Leaves the level when no sibling follows, so a loop over children must not leave it once
    // more.
    if (!exists) state.cursor.leave();
    return exists;
}

template <class Base>
String ArchiveOverDom<Base>::currentName() const {
    const DomElement* const element = state.cursor.isValid() ? state.cursor.node()->asElement() : nullptr;
    return element ? String(element->name()) : String();
}

// The members are defined here and not in the header, so another base needs its own line here.
template class ArchiveOverDom<Archive>;
template class ArchiveOverDom<ArchiveMemento>;

ArchiveXml::ArchiveXml(ArchiveMode mode) : ArchiveXml(mode, NumberTexts::InAnyBase, {}) {}

ArchiveXml::ArchiveXml(ArchiveMode mode, NumberTexts numberTexts, const XmlCodec& codec)
    : ArchiveOverDom(ArchiveXmlState(), mode, numberTexts), codec(codec) {}

ArchiveXml::ArchiveXml(Stream& stream, ArchiveMode mode) : ArchiveXml(mode) {
    setStream(stream);
    if (isLoading()) load();
}

ArchiveXml::ArchiveXml(const String& path, ArchiveMode mode) : ArchiveXml(mode) {
    open(path);
    if (isLoading()) load();
}

ArchiveXml::~ArchiveXml() {
    // This must happen in this destructor: the function uses the document and the codec, which are
    // gone when the destructors of the bases run.
    finishStoring([this](Stream& stream) { writeTo(stream); });
}

void ArchiveXml::load() {
    try {
        // DomXmlException is an Exception too, so its handler has to come first.
        codec.readStream(startDocument(), inputStream());
    } catch (const DomXmlException& error) {
        throw ArchiveCorruptedException(
            String(translate("Corrupted XML Archive:\n\n\"%0\"\n\n").arg(name())) + error.message());
    } catch (const Exception& error) {
        throw ArchiveException(name().empty() ? error.message() : error.message() + "\n" + name());
    }
}

void ArchiveXml::setPretty(bool on) {
    codec.pretty = on;
}

Dom& ArchiveXml::startDocument() {
    // The old document lives on if a memento still refers to it. References to nodes obtained
    // earlier must not be used without one.
    state = ArchiveXmlState();
    return *state.dom;
}

void ArchiveXml::parseBytes(std::string_view utf8) {
    // The old document is already replaced when parsing begins, so it doesn't come back after an
    // error.
    const XmlParseResult result = codec.parseText(startDocument(), utf8);
    if (!result) throw DomXmlException(result.line, result.column);
}

void ArchiveXml::assignDocument(const Dom& dom) {
    // Copied before the new document starts, because the argument may be this archive's own
    // document. The swap then moves the copied nodes without copying them again.
    const RCPtr<Dom> copy = new Dom(dom);
    startDocument().root().swapChildren(copy->root());
}

RCPtr<ArchiveMemento> ArchiveXml::createMemento() const {
    return RCPtr<ArchiveMemento>(new ArchiveXmlMemento(*this, state));
}

void ArchiveXmlMemento::copyTo(Archive& target) const {
    // Copies what is inside the current node, but not the node itself. A missing element copies
    // nothing.
    if (state.cursor.isValid()) state.cursor.node()->archiveContent(target);
}

RCPtr<ArchiveMemento> ArchiveXmlMemento::clone() const {
    return RCPtr<ArchiveMemento>(new ArchiveXmlMemento(*this, state));
}

String ArchiveXmlMemento::toText() const {
    // Writes the whole document, wherever the cursor stands.
    return XmlCodec{.pretty = true}.writeString(*state.dom);
}

} // namespace quor
