#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/serial/xml/dom.h"

namespace quor {

/// A place in a document, at which archives read and write. Entering the same name again leads to the next
/// child with that name.
///
/// Each call that goes down needs one `leave`, even if it finds no node. Nodes that the cursor has passed
/// must not be removed.
class DomCursor {
  public:
    DomCursor() = default;
    explicit DomCursor(Dom& dom) { reset(dom); }

    /// Moves to the document's root.
    void reset(Dom& dom);

    /// True if the cursor is on a node.
    bool isValid() const { return node() != nullptr; }
    DomNode* node() const { return depth ? levels[depth - 1].node() : root; }
    /// Returns the node above; null at the root.
    DomNode* parentNode() const;
    /// True if both are on the same node, or neither is on any.
    bool operator==(const DomCursor& other) const { return node() == other.node(); }

    /// Goes down to the first child.
    DomCursor& descend();
    /// Goes down to the next child element with this name.
    DomCursor& enter(std::string_view name);
    /// Goes down to the next child, whatever its name.
    DomCursor& enterNext();
    DomCursor& enterLast();
    DomCursor& leave();
    /// Adds a child at the end, and goes down to it. The cursor must be on the root or on an element.
    DomCursor& appendChild(std::unique_ptr<DomNode> node);
    /// Like `leave` and then `enter`.
    bool findSibling(std::string_view name);

    bool hasAttribute(std::string_view name) const;
    bool hasChildElement(std::string_view name) const;

  private:
    static constexpr size_t none = static_cast<size_t>(-1);

    // A position among the children of one node.
    struct Level {
        DomComposite* composite = nullptr;
        size_t position = none;
        // The last child that was reached. Unlike `position`, it stays when a search finds nothing.
        size_t last = none;
        std::vector<std::pair<std::string, size_t>> found; // the child that was found last for each name

        DomNode* node() const { return position == none ? nullptr : composite->children()[position].get(); }
        bool standOn(size_t index);
        bool findNamed(std::string_view name);
        size_t search(std::string_view name, size_t start) const;
    };

    Level& pushLevel();
    // Returns the level below, with its old position if the cursor has been there before.
    Level& reopenLevel();

    DomNode* root = nullptr;
    std::vector<Level> levels; // those below the current depth are kept for the next way down
    size_t depth = 0;
};

/// Visits the child elements with one name: `while (items.next()) use(*items.element());`
class DomChildIterator {
  public:
    DomChildIterator(const DomComposite& composite, std::string_view name)
        : composite(composite), name(name) {}

    bool next();
    /// Returns the child that the last `next` has reached; null if there is none.
    DomElement* element() const { return reached; }

  private:
    const DomComposite& composite;
    std::string name;
    size_t following = 0;
    DomElement* reached = nullptr;
};

} // namespace quor
