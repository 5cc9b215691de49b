#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "framework/base/guarded_object.h"
#include "framework/base/listener_list.h"
#include "setup/store/session.h"
#include "store/undo_hook.h"

namespace quor {
class UndoHandler;
}

namespace Velmora5 {

class UndoCmd;
struct UndoChanges;
enum class UndoStepKind : uint8_t;

/// Neighbouring items of a group. Removed items have their former indexes.
struct ItemRange {
    GroupHandle group;
    int32_t first;
    int32_t last;
    bool operator==(const ItemRange&) const = default;
};

/// Is notified of changes in a store's tree, and when they are undone and redone.
class UndoListener {
  public:
    virtual ~UndoListener() = default;
    virtual void valueChanged(ItemHandle item, uint16_t vid) = 0;
    virtual void itemsRemoved(const ItemRange& range) = 0;
    virtual void itemsInserted(const ItemRange& range) = 0;
    virtual void itemMoved(ItemHandle item, int32_t from) = 0;
    virtual void tidChanged(ItemHandle item, uint16_t before) = 0;
    // Called before and after undo and redo change the store. The functions above are called afterwards.
    virtual void beginUndo() = 0;
    virtual void endUndo() = 0;
    virtual void beginRedo() = 0;
    virtual void endRedo() = 0;
};

/// Records all changes that are made to a session's tree through the store's C interface, so that they can be
/// undone. An open setup is changed through VelmoraUndoProxy instead.
///
/// Nothing is recorded while the session's undo is disabled.
class Undo final : public quor::GuardedObject, private IUndoHook {
  public:
    /// Becomes the session's undo hook. The caller owns the handler, which may be null. The handler's
    /// commands can't be undone after this object is destroyed.
    Undo(const Session& session, quor::UndoHandler* handler);
    Undo(const Undo&) = delete;
    Undo& operator=(const Undo&) = delete;
    ~Undo() override;

    void addListener(UndoListener* listener);
    void removeListener(const UndoListener* listener) { listeners.remove(listener); }

  private:
    friend class UndoCmd;
    class Call;

    int32_t version() override { return 0; }
    uint32_t setValue(ItemHandle item, uint16_t vid, const void* bytes, uint32_t length) override;
    uint32_t setUtf8(ItemHandle item, uint16_t vid, const char* text) override;
    uint32_t setUtf16(ItemHandle item, uint16_t vid, const char16_t* text) override;
    uint32_t allocData(ItemHandle item, uint32_t size) override;
    uint32_t insertData(ItemHandle item, const VM5_FileParams* source, uint64_t offset) override;
    uint32_t deleteValue(ItemHandle item, uint16_t vid) override;
    uint32_t deleteItem(ItemHandle item) override;
    uint32_t deleteItems(ItemHandle item, uint16_t tid) override;
    uint32_t moveItem(ItemHandle item, uint32_t index) override;
    uint32_t appendItems(ItemHandle item, uint16_t tid, uint32_t count) override;
    ItemHandle copyItem(ItemHandle source, ItemHandle destination) override;
    uint32_t copyContents(ItemHandle source, ItemHandle destination) override;
    uint32_t copyValues(ItemHandle source, ItemHandle destination) override;
    uint32_t copyValue(uint16_t vid, ItemHandle source, ItemHandle destination) override;
    uint32_t changeTid(ItemHandle item, uint16_t tid) override;
    ItemHandle createReference(ItemHandle item, uint16_t number, uint16_t keyVid, ItemHandle target) override;
    uint32_t removeReference(ItemHandle item, uint16_t number) override;
    uint32_t writeValue(SessionHandle session, ValueHandle value, uint32_t offset, const void* bytes,
                        uint32_t length) override;
    uint32_t detachItem(ItemHandle item) override;
    uint32_t restoreItem(ItemHandle item) override;

    bool isRecording() const;
    /// Runs `write`, and records how it changed the values of these VIDs.
    template <class Write>
    uint32_t changeValues(ItemHandle item, std::span<const uint16_t> vids, UndoStepKind kind, uint32_t number,
                          Write write);
    /// Detaches items from the tree, and records that.
    uint32_t removeItems(UndoStepKind kind, const std::vector<ItemHandle>& items);
    void push(ItemHandle item, UndoStepKind kind, uint32_t number, UndoChanges changes);
    void push(std::unique_ptr<UndoCmd> command);

    Session session;
    quor::UndoHandler* handler;
    quor::ListenerList<UndoListener> listeners;
};

} // namespace Velmora5
