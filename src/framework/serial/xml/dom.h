#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/base/exception.h"
#include "framework/base/rc_object.h"

namespace quor {

class Archive;
class DomCDATA;
class DomComment;
class DomComposite;
class DomElement;
class DomText;

/// A node of an XML document. Its names and texts are UTF-8, and hold the characters themselves: references
/// are made and resolved when a document is written and read.
class DomNode {
  public:
    virtual ~DomNode() = default;
    DomNode& operator=(const DomNode&) = delete;

    /// A copy with everything below it, which stands in no document yet.
    virtual std::unique_ptr<DomNode> clone() const = 0;
    /// Removes all children, or empties the text.
    virtual void clear() = 0;

    /// The node as what it is, else null.
    virtual DomComposite* asComposite() { return nullptr; }
    virtual DomElement* asElement() { return nullptr; }
    virtual DomText* asText() { return nullptr; }
    virtual DomCDATA* asCDATA() { return nullptr; }
    virtual DomComment* asComment() { return nullptr; }
    const DomComposite* asComposite() const { return const_cast<DomNode*>(this)->asComposite(); }
    const DomElement* asElement() const { return const_cast<DomNode*>(this)->asElement(); }
    const DomText* asText() const { return const_cast<DomNode*>(this)->asText(); }
    const DomCDATA* asCDATA() const { return const_cast<DomNode*>(this)->asCDATA(); }
    const DomComment* asComment() const { return const_cast<DomNode*>(this)->asComment(); }

    /// The value of an element's attribute; nothing when there is none, or when the node is no element.
    virtual std::optional<std::string_view> attribute(std::string_view) const { return std::nullopt; }
    virtual bool hasChildren() const { return false; }

    /// Writes the node into an archive of any kind; without the element itself, its attributes and children.
    virtual void archive(Archive& target) const { archiveContent(target); }
    virtual void archiveContent(Archive&) const {}

    /// The node that holds this one; null at the top.
    DomComposite* parent() const { return parentNode; }
    /// Takes the node out of its parent and deletes it. A node without parent stays.
    void remove();

  protected:
    DomNode() = default;
    DomNode(const DomNode&) {}

  private:
    friend class DomComposite;
    DomComposite* parentNode = nullptr;
};

/// A node with children, which it owns.
class DomComposite : public DomNode {
  public:
    using Children = std::vector<std::unique_ptr<DomNode>>;

    void clear() override { nodes.clear(); }
    using DomNode::asComposite;
    DomComposite* asComposite() override { return this; }
    bool hasChildren() const override { return !nodes.empty(); }
    void archiveContent(Archive& target) const override;

    const Children& children() const { return nodes; }
    DomNode* firstChild() const { return nodes.empty() ? nullptr : nodes.front().get(); }
    /// The first child element with exactly this name; null when there is none.
    DomElement* findElement(std::string_view name) const;

    DomNode& appendChild(std::unique_ptr<DomNode> node);
    DomElement& appendElement(std::string_view name);
    /// Continues a CDATA section that is the last child, else begins one: a section that had to be written in
    /// several pieces is one again.
    void appendCDATA(std::string_view text);
    /// Deletes the child; does nothing when it is the child of another node.
    void removeChild(DomNode& node);
    /// Appends copies of the other node's children.
    void copyChildren(const DomComposite& other);
    void swapChildren(DomComposite& other);

  protected:
    DomComposite() = default;
    DomComposite(const DomComposite& other) : DomNode(other) { copyChildren(other); }

  private:
    void adoptChildren();

    Children nodes;
};

/// The document itself, above its elements.
class DomRoot final : public DomComposite {
  public:
    std::unique_ptr<DomNode> clone() const override { return std::make_unique<DomRoot>(*this); }
};

struct DomAttribute {
    std::string name;
    std::string value;
};

class DomElement final : public DomComposite {
  public:
    explicit DomElement(std::string_view name) : elementName(name) {}

    std::unique_ptr<DomNode> clone() const override { return std::make_unique<DomElement>(*this); }
    using DomNode::asElement;
    DomElement* asElement() override { return this; }
    void archive(Archive& target) const override;
    void archiveContent(Archive& target) const override;

    const std::string& name() const { return elementName; }
    /// In the order in which they were first set.
    const std::vector<DomAttribute>& attributes() const { return values; }
    std::optional<std::string_view> attribute(std::string_view name) const override;
    void setAttribute(std::string_view name, std::string_view value);

  private:
    std::optional<std::size_t> placeOf(std::string_view name) const;

    std::string elementName;
    std::vector<DomAttribute> values;
    std::map<std::string, std::size_t, std::less<>> places; // of the values behind the first few
};

/// What the nodes that hold only text have in common.
class DomLeaf : public DomNode {
  public:
    void clear() override { text.clear(); }

    std::string text;

  protected:
    explicit DomLeaf(std::string_view text) : text(text) {}
};

class DomText final : public DomLeaf {
  public:
    explicit DomText(std::string_view text) : DomLeaf(text) {}
    std::unique_ptr<DomNode> clone() const override { return std::make_unique<DomText>(*this); }
    using DomNode::asText;
    DomText* asText() override { return this; }
    void archive(Archive& target) const override;
};

class DomCDATA final : public DomLeaf {
  public:
    explicit DomCDATA(std::string_view text) : DomLeaf(text) {}
    std::unique_ptr<DomNode> clone() const override { return std::make_unique<DomCDATA>(*this); }
    using DomNode::asCDATA;
    DomCDATA* asCDATA() override { return this; }
    void archive(Archive& target) const override;
};

/// XML allows no two hyphens in a row in a comment, and none at its end.
class DomComment final : public DomLeaf {
  public:
    explicit DomComment(std::string_view text) : DomLeaf(text) {}
    std::unique_ptr<DomNode> clone() const override { return std::make_unique<DomComment>(*this); }
    using DomNode::asComment;
    DomComment* asComment() override { return this; }
    void archive(Archive& target) const override;
};

/// How reading a text ended. A failure tells where: the line from 1, the characters before it in that line.
struct XmlParseResult {
    bool ok = true;
    unsigned line = 0;
    unsigned column = 0;
    String message;

    explicit operator bool() const { return ok; }
};

/// A text or file that is no XML.
class DomXmlException : public Exception {
  public:
    DomXmlException(unsigned line, unsigned column);
};

/// An XML document, which archives share. One thread at a time may use it.
class Dom : public RCObject {
  public:
    DomRoot& root() { return document; }
    const DomRoot& root() const { return document; }
    void clear() { document.clear(); }

    /// Replaces the document by what the text holds; after a failure, by what stood before it.
    XmlParseResult parse(std::string_view utf8);

    /// The same with a file. Throws an Exception when it can't be opened, and a DomXmlException when it is no
    /// XML.
    XmlParseResult readFile(const String& path);
    /// Replaces the file at once, or throws and leaves it as it was.
    void writeFile(const String& path) const;

    /// The XML of a node, and that of all its children, without a declaration.
    static std::string nodeToString(const DomNode& node);
    static std::string childrenToString(const DomComposite& node);

    /// The element at the end of a path of names such as "notes/event/date", each step the first child of
    /// that name; null when there is none. The empty path is the start itself, if that is an element.
    static DomElement* findPath(DomComposite& start, std::string_view path);
    /// The same, with each missing element appended.
    static DomElement* ensurePath(DomComposite& start, std::string_view path);

  private:
    DomRoot document;
};

} // namespace quor
