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

/// One open tree: its root item, the file that it reads, its index, its bookmarks, and its last error.
class TreeSession : public VM5_Session {
  public:
    TreeSession();
    ~TreeSession();
    TreeSession(const TreeSession&) = delete;
    TreeSession& operator=(const TreeSession&) = delete;

    /// Both return the session's new reference count, and may be called from any thread. The caller that
    /// removes the last reference deletes the session.
    uint32_t addReference() noexcept;
    uint32_t removeReference();

    Item& root() const { return *top; }
    /// Replaces the tree by an empty tree, which reads its values from the file.
    Item& replaceRoot(std::unique_ptr<FileLink> file = {}, std::optional<Encipherment> encipherment = {});

    /// Loads all values into memory, and closes the file. If a value can't be read, throws FileError.
    void moveToMemory();

    int32_t createBookmark(Item& item);
    Item* bookmark(int32_t number) const;
    bool removeBookmark(int32_t number);
    void forgetBookmarksOf(const Item& item) noexcept;

    RecordPool<Item> items;
    RecordPool<Group> groups;
    RecordPool<Value> values;
    FindIndex index;
    std::vector<VM5_ItemHandle> foundReferences; ///< the last result of VM5_findAllReferences

    std::unique_ptr<FileLink> file; ///< from which values are read; null when all are in memory
    /// How the session's own file is enciphered. Saved files are enciphered in the same way by default.
    std::optional<Encipherment> encipherment;
    std::vector<std::unique_ptr<ValueStream>> streams;
    uint16_t fileType = VM5_FILE_TYPE_STORE;

    IUndoHook* undoHook = nullptr;
    bool isUndoEnabled = true;
    bool destroysItems = true; ///< true if removed items are destroyed, false if they are detached

    std::atomic<uint32_t> lastError = VM5_ERROR_NONE; ///< set by streams from several threads
    int lastSystemError = 0;                          ///< the system's error in the last opening or saving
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
