/*
 * Holds an XML document as a tree. A composite owns its children, and each child has a plain
 * pointer back to its parent, which every change of owner must update. The `archive` functions
 * replay a tree as calls to an Archive, which is how mementos copy their content. Parsing and
 * writing are left to XmlCodec, and files are replaced only after the whole document is written.
 */
#include "framework/serial/xml/dom.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"
#include "framework/serial/streams/file_stream.h"
#include "framework/serial/streams/replacing_file_stream.h"
#include "framework/serial/xml/xml_codec.h"

namespace quor {

namespace {

/// This many attributes are found faster without an index.
constexpr std::size_t searchedAttributes = 32;

} // namespace

// This destroys the node, since the parent owns it, so it must not be used afterwards. A node
// without a parent stays as it is.
void DomNode::remove() {
    if (parentNode) parentNode->removeChild(*this);
}

// Looks at direct children only, and returns the first of several with the same name.
DomElement* DomComposite::findElement(std::string_view name) const {
    for (const auto& node : nodes) {
        DomElement* const element = node->asElement();
        if (element && element->name() == name) return element;
    }
    return nullptr;
}

DomNode& DomComposite::appendChild(std::unique_ptr<DomNode> node) {
    node->parentNode = this;
    nodes.push_back(std::move(node));
    // The list holds pointers, so this reference stays valid when the list grows.
    return *nodes.back();
}

DomElement& DomComposite::appendElement(std::string_view name) {
    return *appendChild(std::make_unique<DomElement>(name)).asElement();
}

void DomComposite::appendCDATA(std::string_view text) {
    // Joins pieces written one after another: "a" and then "b" give one section "ab". Any other
    // node between them starts a new section.
    DomCDATA* const last = nodes.empty() ? nullptr : nodes.back()->asCDATA();
    if (last)
        last->text += text;
    else
        appendChild(std::make_unique<DomCDATA>(text));
}

void DomComposite::removeChild(DomNode& node) {
    std::erase_if(nodes, [&](const auto& child) { return child.get() == &node; });
}

void DomComposite::copyChildren(const DomComposite& other) {
    const size_t count = other.nodes.size(); // a node may get copies of its own children
    nodes.reserve(nodes.size() + count);
    for (size_t index = 0; index < count; ++index) appendChild(other.nodes[index]->clone());
}

void DomComposite::swapChildren(DomComposite& other) {
    nodes.swap(other.nodes);
    // The swap moves the nodes, but their parent pointers still lead to the former owner. Without
    // this, `remove` would search the wrong list.
    adoptChildren();
    other.adoptChildren();
}

void DomComposite::adoptChildren() {
    for (const auto& node : nodes) node->parentNode = this;
}

std::optional<std::size_t> DomElement::placeOf(std::string_view name) const {
    // The first 32 attributes are compared one by one; only later ones are in the index. Of 40
    // attributes, the 33rd has place 32 and is found through `places`.
    for (std::size_t place = 0; place < std::min(values.size(), searchedAttributes); ++place)
        if (values[place].name == name) return place;
    const auto found = places.find(name);
    return found == places.end() ? std::nullopt : std::optional(found->second);
}

std::optional<std::string_view> DomElement::attribute(std::string_view name) const {
    const auto place = placeOf(name);
    if (!place) return std::nullopt;
    // The view refers to the stored text, so it may dangle once an attribute is set.
    return values[*place].value;
}

void DomElement::setAttribute(std::string_view name, std::string_view value) {
    if (const auto place = placeOf(name)) {
        // Overwriting keeps the place, so the order and the index remain right.
        values[*place].value = value;
        return;
    }
    values.push_back({std::string(name), std::string(value)});
    // The 33rd attribute makes the size 33, and is entered with place 32. The index holds
    // positions, so code that erases or reorders attributes would have to rebuild it.
    if (values.size() > searchedAttributes) places.emplace(values.back().name, values.size() - 1);
}

void DomComposite::archiveContent(Archive& target) const {
    for (const auto& node : nodes) node->archive(target);
}

void DomElement::archive(Archive& target) const {
    // The scope keeps the element entered in the target until its content is written.
    const ArchiveScope element(elementName, target);
    archiveContent(target);
}

void DomElement::archiveContent(Archive& target) const {
    // Attributes come before children. They count as content, so a memento of an element copies
    // them as well.
    for (const DomAttribute& attribute : values) {
        const ArchiveValueScope scope(attribute.name, target);
        target.writeUtf8(attribute.value);
    }
    DomComposite::archiveContent(target);
}

void DomText::archive(Archive& target) const {
    target.writeUtf8(text);
}

void DomCDATA::archive(Archive& target) const {
    // Without this frame, an XML target would store the text as an ordinary text node.
    target.beginCData();
    target.writeUtf8(text);
    target.endCData();
}

void DomComment::archive(Archive& target) const {
    target.writeComment(text);
}

DomXmlException::DomXmlException(unsigned line, unsigned column)
    : Exception(translate("Parse failed at line: %1, column: %2").arg(line).arg(column)) {}

XmlParseResult Dom::parse(std::string_view utf8) {
    return XmlCodec().parseText(*this, utf8);
}

namespace {

// Opens a file for a document. If that fails, throws an Exception with this message.
template <class FileType, class... Arguments>
std::unique_ptr<FileType> open(const char* failure, const String& path, Arguments... arguments) {
    // Only system errors get the general message. The one about a read-only target is a plain
    // Exception, and passes through unchanged.
    try {
        return std::make_unique<FileType>(path, arguments...);
    } catch (const SystemException&) {
        throw Exception(translate(failure).arg(path));
    }
}

} // namespace

XmlParseResult Dom::readFile(const String& path) {
    const auto file =
        open<FileStream>("Could not open file for reading: %0", path, FileMode::Read | FileMode::ShareAll);
    return XmlCodec().readStream(*this, *file);
}

void Dom::writeFile(const String& path) const {
    const auto file = open<ReplacingFileStream>("Could not open file for writing: %0", path);
    XmlCodec{.pretty = true}.writeStream(*this, *file);
    // Must come last: if writing throws, the stream is destroyed without a commit, and the target
    // keeps its old content.
    file->commit();
}

std::string Dom::nodeToString(const DomNode& node) {
    return XmlCodec().writeNode(node);
}

std::string Dom::childrenToString(const DomComposite& node) {
    return XmlCodec().writeChildren(node);
}

namespace {

// Follows a path separated by slashes, and asks `step` for the node of each name; null ends the
// walk. Empty names are skipped, so "/a//b/" leads to the same element as "a/b".
template <class Step>
DomElement* walk(DomComposite& start, std::string_view path, Step step) {
    DomComposite* reached = &start;
    while (reached && !path.empty()) {
        const std::string_view name = path.substr(0, path.find('/'));
        // Removes the name and its slash. The last name may have no slash: for "b", the limit
        // removes 1 character instead of 2.
        path.remove_prefix(std::min(path.size(), name.size() + 1));
        if (!name.empty()) reached = step(*reached, name);
    }
    // With an empty path this is the start itself, or null if the start isn't an element.
    return reached ? reached->asElement() : nullptr;
}

} // namespace

DomElement* Dom::findPath(DomComposite& start, std::string_view path) {
    return walk(start, path,
                [](DomComposite& node, std::string_view name) { return node.findElement(name); });
}

DomElement* Dom::ensurePath(DomComposite& start, std::string_view path) {
    return walk(start, path, [](DomComposite& node, std::string_view name) {
        // Adds only what is missing: if "a" exists, "a/b" appends just "b" to it.
        DomElement* const found = node.findElement(name);
        return found ? found : &node.appendElement(name);
    });
}

} // namespace quor
