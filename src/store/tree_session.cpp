/*
 * Owns one tree at a time and swaps it for another. Bookmarks lie in two maps, from number to item
 * and from item to numbers; when an item goes, its numbers stay with a null target until
 * removeBookmark. The index and the bookmarks are cleared before the tree's items are released.
 */
#include "store/tree_session.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Velmora5 {

TreeSession::TreeSession() : top(&items.make(*this)) {}

TreeSession::~TreeSession() {
    destroyTree();
}

uint32_t TreeSession::addReference() noexcept {
    return ++references;
}

uint32_t TreeSession::removeReference() {
    if (references == 0) throw std::runtime_error("Invalid reference count for call to Session::remRefCount");
    return --references;
}

Item& TreeSession::replaceRoot(std::unique_ptr<FileLink> file, std::optional<Encipherment> encipherment) {
    // Made first, so that the old tree is still whole if this throws.
    Item& next = items.make(*this);
    destroyTree();
    top = &next;
    this->file = std::move(file);
    this->encipherment = std::move(encipherment);
    return next;
}

void TreeSession::destroyTree() noexcept {
    index.clear();
    for (auto& [number, target] : bookmarks) {
        if (target) target->isBookmarked = false;
        target = nullptr;
    }
    bookmarkNumbers.clear();
    items.release(*top);
}

void TreeSession::moveToMemory() {
    // Needs the open file. If a value can't be read, the exception leaves the file in place.
    top->loadValues();
    if (file) file->close();
    file.reset();
}

int32_t TreeSession::createBookmark(Item& item) {
    // Numbers count up from 1 and go on after replaceRoot, so a number from the old tree doesn't
    // lead to an item of the new one.
    bookmarks.emplace(++lastBookmark, &item);
    bookmarkNumbers.emplace(&item, lastBookmark);
    item.isBookmarked = true;
    return lastBookmark;
}

Item* TreeSession::bookmark(int32_t number) const {
    const auto found = bookmarks.find(number);
    return found == bookmarks.end() ? nullptr : found->second;
}

bool TreeSession::removeBookmark(int32_t number) {
    const auto found = bookmarks.find(number);
    if (found == bookmarks.end()) return false;
    // The target is null if the item is gone. No entry has a null key, so the range is then empty.
    const auto [first, last] = bookmarkNumbers.equal_range(found->second);
    const auto own = std::find_if(first, last, [&](const auto& each) { return each.second == number; });
    if (own != last) bookmarkNumbers.erase(own);
    bookmarks.erase(found);
    return true;
}

void TreeSession::forgetBookmarksOf(const Item& item) noexcept {
    const auto [first, last] = bookmarkNumbers.equal_range(&item);
    std::for_each(first, last, [&](const auto& each) { bookmarks.at(each.second) = nullptr; });
    bookmarkNumbers.erase(first, last);
}

} // namespace Velmora5
