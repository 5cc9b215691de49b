#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/serial/xml/dom.h"

namespace quor {

/// A place in a document, from which archives read and write. Going down and up again, the cursor remembers
/// for each element name the child that it entered last, so that entering a name again leads to the next such
/// child.
///
/// Every way down, found or not, is undone by one `leave`. The document may grow meanwhile, but no node that
/// the cursor has come through may go.
class DomCursor {
  public:
    DomCursor() = default;
    explicit DomCursor(Dom& dom) { reset(dom); }

    /// Stands on the document's root.
    void reset(Dom& dom);

    /// Whether the cursor stands on a node.
    bool isValid() const { return node() != nullptr; }
    DomNode* node() const { return depth ? levels[depth - 1].node() : root; }
    /// The node above; null at the root.
    DomNode* parentNode() const;
    /// Whether both stand on the same node, or neither on any.
    bool operator==(const DomCursor& other) const { return node() == other.node(); }

    /// Down to the first child.
    DomCursor& descend();
    /// Down to the next child element of this name: the first one when none was entered yet.
    DomCursor& enter(std::string_view name);
    /// Down to the child after the one that was entered last, whatever it is.
    DomCursor& enterNext();
    DomCursor& enterLast();
    DomCursor& leave();
    /// Adds a last child and goes down to it. The cursor must stand on the root or an element.
    DomCursor& appendChild(std::unique_ptr<DomNode> node);
    /// From a child to the next of this name, by the same memory as `enter`.
    bool findSibling(std::string_view name);

    bool hasAttribute(std::string_view name) const;
    bool hasChildElement(std::string_view name) const;

  private:
    static constexpr size_t none = static_cast<size_t>(-1);

    // A walk over one node's children.
    struct Level {
        DomComposite* composite = nullptr;
        size_t position = none;
        size_t last = none; // the child stood on last, which `position` forgets when a search finds nothing
        std::vector<std::pair<std::string, size_t>> found; // the child found last under each name

        DomNode* node() const { return position == none ? nullptr : composite->children()[position].get(); }
        bool standOn(size_t index);
        bool findNamed(std::string_view name);
        size_t search(std::string_view name, size_t start) const;
    };

    Level& pushLevel();
    // The level below the current one, kept from the last time when there was one.
    Level& reopenLevel();

    DomNode* root = nullptr;
    std::vector<Level> levels; // those below the current depth are kept for the next way down
    size_t depth = 0;
};

/// Walks the child elements of one name: `while (items.next()) use(*items.element());`
class DomChildIterator {
  public:
    DomChildIterator(const DomComposite& composite, std::string_view name)
        : composite(composite), name(name) {}

    bool next();
    /// The child reached by the last `next`; null before the first and after the last.
    DomElement* element() const { return reached; }

  private:
    const DomComposite& composite;
    std::string name;
    size_t following = 0;
    DomElement* reached = nullptr;
};

} // namespace quor
