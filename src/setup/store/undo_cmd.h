#pragma once

#include <cstdint>
#include <vector>

#include <boost/container/small_vector.hpp>

#include "framework/base/guarded_object.h"
#include "framework/models/command.h"
#include "setup/store/kept_value.h"
#include "setup/store/undo.h"

namespace Velmora5 {

/// Has the store carry out all calls itself instead of handing them to the session's undo hook.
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

/// The calls that write values, or make items come and go.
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

/// A recorded change of a store's tree. Items are known by their handles: those that leave the tree are only
/// detached from it.
class UndoCmd : public quor::Command {
  public:
    /// Both throw VelmoraError when the store refuses, and quor::ObjectExpiredException without the Undo.
    void redo() final { replay(&UndoListener::beginRedo, &UndoListener::endRedo); }
    void undo() final { replay(&UndoListener::beginUndo, &UndoListener::endUndo); }

    bool changesPositions() const override { return true; }
    /// Tells what was changed last: by the recorded call, by undo or by redo.
    virtual void notify(UndoListener& listener) const = 0;

  protected:
    explicit UndoCmd(Undo& owner) : owner(&owner) {}

    const Undo* recorder() const { return owner.get(); }
    const Session& session() const { return owner->session; }

    /// Exchanges the tree's state and the one that is kept here, which serves undo and redo alike.
    virtual void exchange() = 0;

  private:
    void replay(void (UndoListener::*begin)(), void (UndoListener::*end)());

    const quor::GuardedPtr<Undo> owner;
};

/// Where an item stands among its kind, and, when it is alone there, its group among its parent's.
struct ItemPlace {
    explicit ItemPlace(ItemHandle item);
    /// Moves the item, which stands in its group again, back to its place.
    void restore() const;

    ItemHandle item;
    int32_t index = -1;
    int32_t groupIndex = -1;
};

/// Items that leave the tree and come back together.
class ItemSet {
  public:
    ItemSet() = default;
    explicit ItemSet(const std::vector<ItemHandle>& items) : places(items.begin(), items.end()) {}

    bool isEmpty() const { return places.empty(); }
    std::vector<ItemRange> ranges() const;

    /// Both answer the store's error code; unless it is 0, they changed nothing.
    uint32_t takeOut();
    uint32_t putBack();
    /// Ends items that are outside of the tree.
    void destroy();

  private:
    std::vector<ItemPlace> places; // in the order of their group
};

/// What a call changed in an item.
struct UndoChanges {
    boost::container::small_vector<KeptValue, 1> values; ///< of the item, as they were before
    ItemSet inserted;
    ItemSet removed;
};

/// Values that were written, and items that came or went.
class UndoCmdContents final : public UndoCmd {
  public:
    /// The number is the one in the step's name.
    UndoCmdContents(Undo& owner, ItemHandle item, UndoStepKind kind, uint32_t number, UndoChanges changes);
    ~UndoCmdContents() override;

    /// Takes over earlier writes of the same value. A deletion takes part only as the last one.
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

/// An item that was moved within its group.
class UndoCmdMoveItem final : public UndoCmd {
  public:
    /// Comes after the move.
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

/// An item that became one of another TID.
class UndoCmdChangeTid final : public UndoCmd {
  public:
    /// Comes after the change.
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
