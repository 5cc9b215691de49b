#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "store/file_link.h"
#include "store/find_index.h"
#include "store/group.h"
#include "store/item.h"
#include "store/record_pool.h"
#include "store/value.h"
#include "store/value_stream.h"
#include "store/velmora5.h"

struct VM5_Session {};

namespace Velmora5 {

/// One tree with all that belongs to it.
class TreeSession : public VM5_Session {
  public:
    TreeSession();
    ~TreeSession();
    TreeSession(const TreeSession&) = delete;
    TreeSession& operator=(const TreeSession&) = delete;

    /// Both may be called from any thread and answer the new count. Whoever brings it to 0 deletes the
    /// session. Throws std::runtime_error when there is no reference to remove.
    uint32_t addReference() noexcept;
    uint32_t removeReference();

    Item& root() const { return *top; }
    /// Destroys the tree and begins an empty one, which reads its values from a file if there is one.
    Item& replaceRoot(std::unique_ptr<FileLink> file = {}, std::optional<Encipherment> encipherment = {});

    /// Loads all values, detached ones too, and lets go of the file. Throws FileError, and then keeps the
    /// file.
    void moveToMemory();

    int32_t createBookmark(Item& item);
    Item* bookmark(int32_t number) const;
    bool removeBookmark(int32_t number);
    void forgetBookmarksOf(const Item& item) noexcept;

    RecordPool<Item> items;
    RecordPool<Group> groups;
    RecordPool<Value> values;
    FindIndex index;
    std::vector<VM5_ItemHandle> foundReferences; ///< the list that VM5_findAllReferences gave last

    std::unique_ptr<FileLink> file; ///< while values are read from it; else null
    std::optional<Encipherment>
        encipherment; ///< of the session's own file; others get it unless told otherwise
    std::vector<std::unique_ptr<ValueStream>> streams;
    uint16_t fileType = VM5_FILE_TYPE_STORE;

    IUndoHook* undoHook = nullptr;
    bool isUndoEnabled = true;
    bool destroysItems = true; ///< removed items; else they are detached

    std::atomic<uint32_t> lastError = VM5_ERROR_NONE; ///< streams record it from several threads
    int lastSystemError = 0;                          ///< of the last opening or saving
    std::string lastErrorText;

  private:
    void destroyTree() noexcept;

    std::atomic<uint32_t> references = 0;
    Item* top;
    std::map<int32_t, Item*> bookmarks;
    std::unordered_multimap<const Item*, int32_t> bookmarkNumbers;
    int32_t lastBookmark = 0;
};

} // namespace Velmora5
