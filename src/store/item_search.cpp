/*
 * Searches the attached items for one with a given TID and value, and answers quick questions
 * about texts and TIDs. A `Search` carries the key, a read buffer and the error of the latest
 * comparison through the whole recursion. A miss therefore returns null with that error, which may
 * come from an item in another branch. `containsText` asks the session's index instead of walking
 * the tree.
 */
#include "store/item_search.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>

#include "store/item_values.h"
#include "store/text_encoding.h"
#include "store/tree_session.h"

namespace Velmora5 {

namespace {

class Search {
  public:
    explicit Search(const SearchKey& key) : key(key) {}

    Outcome<Item*> findChild(const Item& item) {
        const Group* group = item.findGroup(key.tid);
        if (!group || group->items().empty()) return {error};
        if (key.vid == 0) return {VM5_ERROR_NONE, group->items().front()};
        const auto found = std::find_if(group->items().begin(), group->items().end(),
                                        [&](const Item* child) { return fits(*child); });
        // When a child fits, `error` is 0, as `fits` refuses an item whose value gave an error.
        return {error, found == group->items().end() ? nullptr : *found};
    }

    // Goes down branch by branch, not level by level. If B and C are the children, x lies below B,
    // z below x, and y below C, the order is B, C, x, z, y.
    Outcome<Item*> findBelow(const Item& item) {
        if (const Outcome<Item*> found = findChild(item); found.answer) return found;
        for (const Group* group : item.groups())
            for (const Item* child : group->items())
                if (const Outcome<Item*> found = findBelow(*child); found.answer) return found;
        return {error};
    }

  private:
    bool fits(const Item& item) {
        error = valueSize(item, key.vid).error;
        if (error) return false;
        const char* sought = static_cast<const char*>(key.content);
        // The key has no length, so for a type without a fixed size, it is enough that the item
        // has the value.
        if (!isText(key.vid) && valueType(key.vid).size == 0) return true;
        const std::string_view content = item.findValue(key.vid)->content(buffer);
        if (!isText(key.vid)) return std::memcmp(content.data(), sought, content.size()) == 0;
        const StoredText text = readStoredText(content);
        // Without `isUtf8`, or if both are UTF-8, the characters are compared as they are stored.
        if (key.isUtf8 && !text.isUtf8) return utf8FromWindows1252(text.characters) == sought;
        return text.characters == sought;
    }

    const SearchKey& key;
    std::string buffer;
    uint32_t error = VM5_ERROR_NONE;
};

} // namespace

Outcome<Item*> findChild(const Item& item, const SearchKey& key) {
    return Search(key).findChild(item);
}

Outcome<Item*> findBelow(const Item& item, const SearchKey& key) {
    return Search(key).findBelow(item);
}

bool containsText(TreeSession& session, uint16_t tid, uint16_t vid, const char* utf8) {
    // A temporary item outside of the tree takes the text, so it is cut and marked just like a
    // stored one. If the VID refuses texts, no value is made and the answer is false.
    Item sample(session);
    setUtf8(sample, vid, utf8);
    Value* value = sample.findValue(vid);
    return value && session.index.contains(tid, *value);
}

bool isQuickFind(uint16_t tid) {
    // Both ends belong to a range: 105 and 107 fit, 106 doesn't.
    constexpr struct {
        uint16_t first, last;
    } ranges[] = {{100, 105}, {107, 107}, {114, 127}, {130, 131}, {145, 146}, {161, 161}, {188, 189}};
    return std::any_of(std::begin(ranges), std::end(ranges),
                       [&](const auto& range) { return tid >= range.first && tid <= range.last; });
}

} // namespace Velmora5
