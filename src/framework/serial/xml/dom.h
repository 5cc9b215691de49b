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

/// A node of an XML document. Its texts are UTF-8, without references such as "&amp;".
class DomNode {
  public:
    virtual ~DomNode() = default;
    DomNode& operator=(const DomNode&) = delete;

    /// Returns a copy with everything below it. The copy belongs to no document yet.
    virtual std::unique_ptr<DomNode> clone() const = 0;
    /// Removes all children, or empties the text.
    virtual void clear() = 0;

    /// Returns the node itself if it is of this type, and null otherwise.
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

    /// Returns the value of an element's attribute, or nothing if there is none.
    virtual std::optional<std::string_view> attribute(std::string_view) const { return std::nullopt; }
    virtual bool hasChildren() const { return false; }

    /// Writes the node into an archive of any kind. `archiveContent` writes an element's attributes and
    /// children without the element itself.
    virtual void archive(Archive& target) const { archiveContent(target); }
    virtual void archiveContent(Archive&) const {}

    /// Returns the node that contains this one; null at the top.
    DomComposite* parent() const { return parentNode; }
    /// Removes the node from its parent and deletes it. A node without a parent stays.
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
    /// Returns the first child element with exactly this name; null if there is none.
    DomElement* findElement(std::string_view name) const;

    DomNode& appendChild(std::unique_ptr<DomNode> node);
    DomElement& appendElement(std::string_view name);
    /// Appends the text to a CDATA section at the end, or begins a new section.
    void appendCDATA(std::string_view text);
    /// Deletes the child. Does nothing if it is the child of another node.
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
    /// Returns the attributes in the order in which they were first set.
    const std::vector<DomAttribute>& attributes() const { return values; }
    std::optional<std::string_view> attribute(std::string_view name) const override;
    void setAttribute(std::string_view name, std::string_view value);

  private:
    std::optional<std::size_t> placeOf(std::string_view name) const;

    std::string elementName;
    std::vector<DomAttribute> values;
    // The indexes of attributes by their names. The first attributes are missing, since a plain search finds
    // them as quickly.
    std::map<std::string, std::size_t, std::less<>> places;
};

/// The common part of nodes that contain only text.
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

/// A comment must not contain "--", or end with "-".
class DomComment final : public DomLeaf {
  public:
    explicit DomComment(std::string_view text) : DomLeaf(text) {}
    std::unique_ptr<DomNode> clone() const override { return std::make_unique<DomComment>(*this); }
    using DomNode::asComment;
    DomComment* asComment() override { return this; }
    void archive(Archive& target) const override;
};

/// The result of reading a text, with the place of an error. Lines count from 1, columns from 0.
struct XmlParseResult {
    bool ok = true;
    unsigned line = 0;
    unsigned column = 0;
    String message;

    explicit operator bool() const { return ok; }
};

/// Thrown when a text or a file is no XML.
class DomXmlException : public Exception {
  public:
    DomXmlException(unsigned line, unsigned column);
};

/// An XML document, which archives share. Use it on one thread at a time.
class Dom : public RCObject {
  public:
    DomRoot& root() { return document; }
    const DomRoot& root() const { return document; }
    void clear() { document.clear(); }

    /// Replaces the document by the one in the text.
    XmlParseResult parse(std::string_view utf8);

    /// Replaces the document by the one in a file. Throws an Exception if the file can't be opened, and a
    /// DomXmlException if it is no XML.
    XmlParseResult readFile(const String& path);
    /// Writes the document to a file. If that fails, throws, and the old file stays.
    void writeFile(const String& path) const;

    /// Returns the XML of a node, or of all its children, without a declaration.
    static std::string nodeToString(const DomNode& node);
    static std::string childrenToString(const DomComposite& node);

    /// Returns the element at the end of a path of names such as "notes/event/date"; null if there is none.
    static DomElement* findPath(DomComposite& start, std::string_view path);
    /// Like `findPath`, but adds each missing element.
    static DomElement* ensurePath(DomComposite& start, std::string_view path);

  private:
    DomRoot document;
};

} // namespace quor
