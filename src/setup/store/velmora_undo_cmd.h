#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "framework/models/command.h"
#include "setup/store/item_path.h"
#include "setup/store/session.h"
#include "setup/store/store_values.h"

class VelmoraUndoListener;
class VelmoraUndoProxy;

/// A change of an open setup's store that has been made. It finds its item by the path, since items come and
/// go, and throws VelmoraError when none stands there any more.
class VelmoraUndoCmd : public quor::Command {
  public:
    void redo() final { replay(Direction::Redo); }
    void undo() final { replay(Direction::Undo); }

  protected:
    enum class Direction { Undo, Redo };

    /// Comes after the change, which led from one revision to the proxy's present one.
    VelmoraUndoCmd(VelmoraUndoProxy& proxy, Velmora5::ItemHandle item, uint64_t revisionBefore);

    const Velmora5::Session& session() const;
    /// Makes an earlier command's start this one's, if it changed the same item just before.
    bool joins(const VelmoraUndoCmd& earlier);

    /// Changes the store, or throws and leaves it as it was.
    virtual void change(Direction direction, Velmora5::ItemHandle item) = 0;
    virtual void tell(Direction direction, VelmoraUndoListener& listener) const = 0;

    const ItemPath path;

  private:
    void replay(Direction direction);
    void moveRevision(uint64_t& left, uint64_t& reached) const;

    VelmoraUndoProxy& proxy;
    uint64_t revisionBefore;
    uint64_t revisionAfter;
};

/// Sets or deletes a value. Undo and redo exchange the item's value and the one that is kept here.
class VelmoraUndoCmdInsertValue final : public VelmoraUndoCmd {
  public:
    enum class Kind : uint8_t { Set, Delete, Text };

    /// Keeps the value that the item had before, if any.
    VelmoraUndoCmdInsertValue(VelmoraUndoProxy& proxy, Velmora5::ItemHandle item, uint64_t revisionBefore,
                              Kind kind, uint16_t vid, std::optional<Velmora5::StoredBytes> kept);

    /// Takes over earlier writes of the same value. A deletion takes part only as the last one.
    bool mergeWith(quor::Command& earlier) override;
    quor::String getName() const override;

  private:
    void change(Direction direction, Velmora5::ItemHandle item) override;
    void tell(Direction direction, VelmoraUndoListener& listener) const override;

    const Kind kind;
    const uint16_t vid;
    std::optional<Velmora5::StoredBytes> kept;
};

/// Replaces an item's data. Undo and redo exchange them and those that are kept here.
class VelmoraUndoCmdInsertData final : public VelmoraUndoCmd {
  public:
    /// VID_DATA and VID_DATA_SIZE, as far as an item has them.
    struct Data {
        std::optional<Velmora5::StoredBytes> bytes;
        std::optional<Velmora5::StoredBytes> size;
    };
    static Data readData(Velmora5::ItemHandle item);

    VelmoraUndoCmdInsertData(VelmoraUndoProxy& proxy, Velmora5::ItemHandle item, uint64_t revisionBefore,
                             size_t insertedSize, Data kept);

    quor::String getName() const override;

  private:
    void change(Direction direction, Velmora5::ItemHandle item) override;
    void tell(Direction direction, VelmoraUndoListener& listener) const override;

    const size_t insertedSize;
    Data kept;
};

/// Appends, copies or deletes a child. While the child is away, a file in memory keeps it with all below it.
class VelmoraUndoCmdSerialized final : public VelmoraUndoCmd {
  public:
    enum class Kind : uint8_t { Append, Copy, Delete };

    VelmoraUndoCmdSerialized(VelmoraUndoProxy& proxy, Velmora5::ItemHandle parent, uint64_t revisionBefore,
                             Kind kind, ItemPath::Step child, std::vector<char> snapshot = {});

    quor::String getName() const override;

  private:
    bool isInsertion(Direction direction) const {
        return (kind == Kind::Delete) == (direction == Direction::Undo);
    }
    void change(Direction direction, Velmora5::ItemHandle parent) override;
    void tell(Direction direction, VelmoraUndoListener& listener) const override;
    void saveSnapshot(Velmora5::ItemHandle parent);
    void restoreSnapshot(Velmora5::ItemHandle parent);
    [[noreturn]] void throwMissing() const;

    const Kind kind;
    ItemPath::Step child;
    std::vector<char> snapshot;
};

/// Moves a child among its own kind.
class VelmoraUndoCmdMoveItem final : public VelmoraUndoCmd {
  public:
    VelmoraUndoCmdMoveItem(VelmoraUndoProxy& proxy, Velmora5::ItemHandle parent, uint64_t revisionBefore,
                           uint16_t tid, uint32_t from, uint32_t to);

    /// Throws VelmoraError when one of the indexes is past the end.
    static void move(const Velmora5::Session& session, Velmora5::ItemHandle parent, uint16_t tid,
                     uint32_t from, uint32_t to);

    quor::String getName() const override;

  private:
    void change(Direction direction, Velmora5::ItemHandle parent) override;
    void tell(Direction direction, VelmoraUndoListener& listener) const override;

    const uint16_t tid;
    const uint32_t from;
    const uint32_t to;
};
