#pragma once

#include <cstdint>
#include <vector>

#include <boost/container/small_vector.hpp>

#include "framework/base/guarded_object.h"
#include "framework/models/command.h"
#include "setup/store/kept_value.h"
#include "setup/store/undo.h"

namespace Velmora5 {

/// Disables the session's undo hook during its lifetime, so that the store makes changes directly.
class ScopedUndoDisable {
  public:
    explicit ScopedUndoDisable(SessionHandle session)
        : session(session), wasEnabled(VM5_isUndoEnabled(session)) {
        VM5_enableUndo(session, false);
    }
    ScopedUndoDisable(const ScopedUndoDisable&) = delete;
    ScopedUndoDisable& operator=(const ScopedUndoDisable&) = delete;
    ~ScopedUndoDisable() { VM5_enableUndo(session, wasEnabled); }

  private:
    const SessionHandle session;
    const bool wasEnabled;
};

/// The calls that write values, or that add or remove items.
enum class UndoStepKind : uint8_t {
    SetValue,
    DeleteValue,
    SetText,
    InsertData,
    CopyValues,
    AppendItems,
    CopyItem,
    CopyContents,
    CreateReference,
    RemoveReference,
    DeleteItem,
    DetachItem,
    RestoreItem,
    DeleteItems
};

/// A recorded change of a store's tree. The handles of its items stay valid, as removed items are only
/// detached from the tree.
class UndoCmd : public quor::Command {
  public:
    /// Undo and redo throw VelmoraError if the store refuses.
    void redo() final { replay(&UndoListener::beginRedo, &UndoListener::endRedo); }
    void undo() final { replay(&UndoListener::beginUndo, &UndoListener::endUndo); }

    bool changesPositions() const override { return true; }
    /// Notifies a listener of the last change, undo or redo.
    virtual void notify(UndoListener& listener) const = 0;

  protected:
    explicit UndoCmd(Undo& owner) : owner(&owner) {}

    const Undo* recorder() const { return owner.get(); }
    const Session& session() const { return owner->session; }

    /// Exchanges the state in the tree and the kept state, for undo and redo.
    virtual void exchange() = 0;

  private:
    void replay(void (UndoListener::*begin)(), void (UndoListener::*end)());

    const quor::GuardedPtr<Undo> owner;
};

/// The place of an item in its group.
struct ItemPlace {
    explicit ItemPlace(ItemHandle item);
    /// Moves the item back to its place. The item must already be in its group again.
    void restore() const;

    ItemHandle item;
    int32_t index = -1;
    int32_t groupIndex = -1; ///< set only if the item is alone in its group
};

/// Items that are removed from the tree and restored together.
class ItemSet {
  public:
    ItemSet() = default;
    explicit ItemSet(const std::vector<ItemHandle>& items) : places(items.begin(), items.end()) {}

    bool isEmpty() const { return places.empty(); }
    std::vector<ItemRange> ranges() const;

    /// Remove the items from the tree, and restore them to their places. These functions return the store's
    /// error code, 0 for success. After an error, nothing has changed.
    uint32_t takeOut();
    uint32_t putBack();
    /// Deletes the items for good. They must be outside of the tree.
    void destroy();

  private:
    std::vector<ItemPlace> places; // in the order of their group
};

/// The changes that a call made to an item.
struct UndoChanges {
    boost::container::small_vector<KeptValue, 1> values; ///< the item's values before the call
    ItemSet inserted;
    ItemSet removed;
};

/// Written values, and added or removed items.
class UndoCmdContents final : public UndoCmd {
  public:
    /// The number appears in the name of the undo step.
    UndoCmdContents(Undo& owner, ItemHandle item, UndoStepKind kind, uint32_t number, UndoChanges changes);
    ~UndoCmdContents() override;

    /// Merges an earlier write of the same value into this command.
    bool mergeWith(quor::Command& earlier) override;
    bool changesPositions() const override {
        return !changes.inserted.isEmpty() || !changes.removed.isEmpty();
    }
    quor::String getName() const override;
    void notify(UndoListener& listener) const override;

  private:
    void exchange() override;

    const ItemHandle item;
    const UndoStepKind kind;
    const uint32_t number;
    UndoChanges changes;
    bool isDone = true;
};

/// The move of an item within its group.
class UndoCmdMoveItem final : public UndoCmd {
  public:
    /// Call it after the move.
    UndoCmdMoveItem(Undo& owner, ItemHandle item, int32_t from, int32_t to);

    quor::String getName() const override;
    void notify(UndoListener& listener) const override;

  private:
    void exchange() override;

    const ItemHandle item;
    const int32_t from;
    const int32_t to;
    bool isMoved = true;
};

/// The change of an item's TID.
class UndoCmdChangeTid final : public UndoCmd {
  public:
    /// Call it after the change.
    UndoCmdChangeTid(Undo& owner, uint16_t tidBefore, ItemPlace placeBefore);

    quor::String getName() const override;
    void notify(UndoListener& listener) const override;

  private:
    void exchange() override;

    const uint16_t newTid;
    uint16_t otherTid;
    ItemPlace otherPlace;
};

} // namespace Velmora5
