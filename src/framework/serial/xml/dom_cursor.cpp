/*
 * Walks a document tree with a stack of levels, each holding a position among the children of one
 * node. The first `depth` levels lead from the root to the current node. `leave` keeps the level
 * it came from, so that a following `enter` or `enterNext` goes on after the child reached before,
 * while `descend`, `enterLast` and `appendChild` begin a fresh level. A move that finds nothing
 * still opens a level, which then has no node.
 */
#include "framework/serial/xml/dom_cursor.h"

#include <algorithm>

namespace quor {

namespace {

DomElement* elementNamed(const DomNode& node, std::string_view name) {
    const DomElement* const element = node.asElement();
    return element && element->name() == name ? const_cast<DomElement*>(element) : nullptr;
}

} // namespace

void DomCursor::reset(Dom& dom) {
    root = &dom.root();
    levels.clear();
    depth = 0;
}

DomNode* DomCursor::parentNode() const {
    return depth ? levels[depth - 1].composite : nullptr;
}

bool DomCursor::Level::standOn(size_t index) {
    const bool exists = composite && index < composite->children().size();
    position = exists ? index : none;
    if (exists) last = index;
    return exists;
}

size_t DomCursor::Level::search(std::string_view name, size_t start) const {
    const size_t count = composite ? composite->children().size() : 0;
    for (size_t index = start; index < count; ++index)
        if (elementNamed(*composite->children()[index], name)) return index;
    return none;
}

// With the children a, b, a, three calls for "a" reach index 0, then 2, then nothing. A name whose
// first search fails isn't recorded, so a child appended later can still be found.
bool DomCursor::Level::findNamed(std::string_view name) {
    const auto known = std::ranges::find(found, name, &std::pair<std::string, size_t>::first);
    if (known == found.end()) {
        const bool exists = standOn(search(name, 0));
        if (exists) found.emplace_back(name, position);
        return exists;
    }
    // An exhausted name stays at `none`. Without this test, none + 1 would wrap to 0 and the
    // search would start again.
    if (known->second != none) known->second = search(name, known->second + 1);
    return standOn(known->second);
}

DomCursor::Level& DomCursor::pushLevel() {
    DomNode* const above = node();
    levels.resize(depth);
    levels.emplace_back().composite = above ? above->asComposite() : nullptr;
    return levels[depth++];
}

DomCursor::Level& DomCursor::reopenLevel() {
    return levels.size() > depth ? levels[depth++] : pushLevel();
}

DomCursor& DomCursor::descend() {
    pushLevel().standOn(0);
    return *this;
}

DomCursor& DomCursor::enter(std::string_view name) {
    reopenLevel().findNamed(name);
    return *this;
}

DomCursor& DomCursor::enterNext() {
    Level& level = reopenLevel();
    level.standOn(level.last + 1); // none + 1 is 0, the first child
    return *this;
}

DomCursor& DomCursor::enterLast() {
    Level& level = pushLevel();
    // Without children, size() - 1 wraps to `none`, which `standOn` refuses.
    if (level.composite) level.standOn(level.composite->children().size() - 1);
    return *this;
}

DomCursor& DomCursor::leave() {
    // Deeper levels describe children of the node being left, so they must not be reused under its
    // next sibling.
    levels.resize(depth);
    if (depth) --depth;
    return *this;
}

DomCursor& DomCursor::appendChild(std::unique_ptr<DomNode> node) {
    Level& level = pushLevel();
    level.composite->appendChild(std::move(node));
    level.standOn(level.composite->children().size() - 1);
    return *this;
}

bool DomCursor::findSibling(std::string_view name) {
    return depth && levels[depth - 1].findNamed(name);
}

bool DomCursor::hasAttribute(std::string_view name) const {
    return isValid() && node()->attribute(name);
}

bool DomCursor::hasChildElement(std::string_view name) const {
    const DomComposite* const composite = isValid() ? node()->asComposite() : nullptr;
    return composite && composite->findElement(name);
}

bool DomChildIterator::next() {
    reached = nullptr;
    // `following` moves past each examined child, so the next call resumes after the hit.
    while (!reached && following < composite.children().size())
        reached = elementNamed(*composite.children()[following++], name);
    return reached != nullptr;
}

} // namespace quor
