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

/// A change of an open setup's store that has been made. It finds its item by the path, since items come and
/// go, and throws VelmoraError when none stands there any more.
class VelmoraUndoCmd : public quor::Command {
  public:
    void redo() final { replay(revisionBefore, revisionAfter); }
    void undo() final { replay(revisionAfter, revisionBefore); }

  protected:
    /// Comes after the change, which led from one revision to the proxy's present one.
    VelmoraUndoCmd(VelmoraUndoProxy& proxy, Velmora5::ItemHandle item, uint64_t revisionBefore);

    const Velmora5::Session& session() const;
    /// Whether the earlier command changed the same item, and nothing was changed since then.
    bool follows(const VelmoraUndoCmd& earlier) const;
    void takeOverStart(const VelmoraUndoCmd& earlier) { revisionBefore = earlier.revisionBefore; }
    /// Whether the later command changed this child of the item or something below it, and nothing was
    /// changed in between.
    bool isFollowedWithin(ItemPath::Step child, const VelmoraUndoCmd& later) const;
    void takeOverEnd(const VelmoraUndoCmd& later) { revisionAfter = later.revisionAfter; }

    /// Exchanges the item's state and the one that is kept here, which serves undo and redo alike. Throws and
    /// leaves both as they were.
    virtual void exchange(Velmora5::ItemHandle item) = 0;
    /// Tells what the last exchange changed.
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

    /// Takes over earlier writes of the same value. A deletion takes part only as the last one.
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

/// Appends, copies or deletes a child. While the child is away, a file in memory keeps it with all below it,
/// also what was written there since.
class VelmoraUndoCmdSerialized final : public VelmoraUndoCmd, public quor::GrowingCommand {
  public:
    enum class Kind : uint8_t { Append, Copy, Delete };

    /// All that it takes to bring a child back.
    struct Snapshot {
        std::vector<char> file;
        int32_t groupIndex; ///< a group goes with its last item
    };
    /// Throws VelmoraError.
    static Snapshot takeSnapshot(const Velmora5::Session& session, Velmora5::ItemHandle child);

    /// A deleted child comes with its snapshot.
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

/// Moves a child among its own kind.
class VelmoraUndoCmdMoveItem final : public VelmoraUndoCmd {
  public:
    VelmoraUndoCmdMoveItem(VelmoraUndoProxy& proxy, Velmora5::ItemHandle parent, uint64_t revisionBefore,
                           uint16_t tid, uint32_t from, uint32_t to);

    /// Throws VelmoraError when one of the indexes is past the end.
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
