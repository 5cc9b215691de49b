#include "store/tree_session.h"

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
    items.release(*top);
}

void TreeSession::moveToMemory() {
    top->loadValues();
    if (file) file->close();
    file.reset();
}

int32_t TreeSession::createBookmark(Item& item) {
    bookmarks.emplace(++lastBookmark, &item);
    item.isBookmarked = true;
    return lastBookmark;
}

Item* TreeSession::bookmark(int32_t number) const {
    const auto found = bookmarks.find(number);
    return found == bookmarks.end() ? nullptr : found->second;
}

bool TreeSession::removeBookmark(int32_t number) {
    return bookmarks.erase(number) != 0;
}

void TreeSession::forgetBookmarksOf(const Item& item) noexcept {
    for (auto& [number, target] : bookmarks)
        if (target == &item) target = nullptr;
}

} // namespace Velmora5
