#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "framework/models/command.h"
#include "framework/models/growing_command.h"
#include "setup/store/item_path.h"
#include "setup/store/kept_value.h"
#include "setup/store/session.h"

class VelmoraUndoListener;
class VelmoraUndoProxy;

/// A change that was made to an open setup's store. The command finds its item by the path, as items may be
/// deleted and created again.
class VelmoraUndoCmd : public quor::Command {
  public:
    void redo() final { replay(revisionBefore, revisionAfter); }
    void undo() final { replay(revisionAfter, revisionBefore); }

  protected:
    /// Call it after the change.
    VelmoraUndoCmd(VelmoraUndoProxy& proxy, Velmora5::ItemHandle item, uint64_t revisionBefore);

    const Velmora5::Session& session() const;
    /// True if the earlier command changed the same item, and nothing was changed since then.
    bool follows(const VelmoraUndoCmd& earlier) const;
    void takeOverStart(const VelmoraUndoCmd& earlier) { revisionBefore = earlier.revisionBefore; }
    /// True if the later command changed this child or an item below it, and nothing was changed in between.
    bool isFollowedWithin(ItemPath::Step child, const VelmoraUndoCmd& later) const;
    void takeOverEnd(const VelmoraUndoCmd& later) { revisionAfter = later.revisionAfter; }

    /// Exchanges the item's state and the kept state, for undo and redo. Changes nothing if it throws.
    virtual void exchange(Velmora5::ItemHandle item) = 0;
    /// Notifies a listener of the last exchange.
    virtual void tell(VelmoraUndoListener& listener) const = 0;

    const ItemPath path;

  private:
    void replay(uint64_t& left, uint64_t& reached);

    VelmoraUndoProxy& proxy;
    uint64_t revisionBefore;
    uint64_t revisionAfter;
};

/// Sets or deletes a value.
class VelmoraUndoCmdInsertValue final : public VelmoraUndoCmd {
  public:
    enum class Kind : uint8_t { Set, Delete, Text };

    VelmoraUndoCmdInsertValue(VelmoraUndoProxy& proxy, Velmora5::ItemHandle item, uint64_t revisionBefore,
                              Kind kind, Velmora5::KeptValue before);

    /// Merges an earlier write of the same value into this command.
    bool mergeWith(quor::Command& earlier) override;
    quor::String getName() const override;

  private:
    void exchange(Velmora5::ItemHandle item) override;
    void tell(VelmoraUndoListener& listener) const override;

    const Kind kind;
    Velmora5::KeptValue kept;
};

/// Replaces an item's data.
class VelmoraUndoCmdInsertData final : public VelmoraUndoCmd {
  public:
    using Data = std::array<Velmora5::KeptValue, 2>;
    static Data readData(Velmora5::ItemHandle item);

    VelmoraUndoCmdInsertData(VelmoraUndoProxy& proxy, Velmora5::ItemHandle item, uint64_t revisionBefore,
                             size_t insertedSize, Data before);

    quor::String getName() const override;

  private:
    void exchange(Velmora5::ItemHandle item) override;
    void tell(VelmoraUndoListener& listener) const override;

    const size_t insertedSize;
    Data kept;
};

/// Appends, copies or deletes a child. While the child is removed, it is kept as a file in memory.
class VelmoraUndoCmdSerialized final : public VelmoraUndoCmd, public quor::GrowingCommand {
  public:
    enum class Kind : uint8_t { Append, Copy, Delete };

    /// Everything that is needed to restore a child.
    struct Snapshot {
        std::vector<char> file;
        int32_t groupIndex; ///< position of the child's group, which is deleted with its last item
    };
    /// Throws VelmoraError.
    static Snapshot takeSnapshot(const Velmora5::Session& session, Velmora5::ItemHandle child);

    /// A snapshot is needed only for a deleted child.
    VelmoraUndoCmdSerialized(VelmoraUndoProxy& proxy, Velmora5::ItemHandle parent, uint64_t revisionBefore,
                             Kind kind, ItemPath::Step child, Snapshot snapshot = {});

    bool changesPositions() const override { return true; }
    bool takeIn(const quor::Command& later) override;
    quor::String getName() const override;

  private:
    void exchange(Velmora5::ItemHandle parent) override;
    void tell(VelmoraUndoListener& listener) const override;
    void saveSnapshot(Velmora5::ItemHandle parent);
    void restoreSnapshot(Velmora5::ItemHandle parent);
    [[noreturn]] void throwMissing() const;

    const Kind kind;
    ItemPath::Step child;
    bool isAway;
    Snapshot snapshot;
};

/// Moves a child among the children of the same TID.
class VelmoraUndoCmdMoveItem final : public VelmoraUndoCmd {
  public:
    VelmoraUndoCmdMoveItem(VelmoraUndoProxy& proxy, Velmora5::ItemHandle parent, uint64_t revisionBefore,
                           uint16_t tid, uint32_t from, uint32_t to);

    /// Throws VelmoraError if an index is past the end.
    static void move(const Velmora5::Session& session, Velmora5::ItemHandle parent, uint16_t tid,
                     uint32_t from, uint32_t to);

    bool changesPositions() const override { return true; }
    quor::String getName() const override;

  private:
    void exchange(Velmora5::ItemHandle parent) override;
    void tell(VelmoraUndoListener& listener) const override;

    const uint16_t tid;
    const uint32_t from;
    const uint32_t to;
    bool isMoved = true;
};
