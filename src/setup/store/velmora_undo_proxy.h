#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "framework/base/listener_list.h"
#include "framework/base/signal.h"
#include "setup/store/item_path.h"
#include "setup/store/session.h"

namespace quor {
class UndoHandler;
}

/// Is told what undo and redo changed in an open setup's store. What a change did when it was made is known
/// to whoever made it.
class VelmoraUndoListener {
  public:
    virtual ~VelmoraUndoListener() = default;
    virtual void valueChanged(const ItemPath& item, uint16_t vid) = 0;
    // The children of a TID from the first to the last index.
    virtual void itemsRemoved(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) = 0;
    virtual void itemsInserted(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) = 0;
    virtual void itemMoved(const ItemPath& parent, uint16_t tid, uint32_t from, uint32_t to) = 0;
};

/// Owns the store of an open setup and makes all of its changes, so that each can be undone: a command for
/// the undo handler keeps what was there before.
///
/// All changes answer whether they were made; one that the store refuses leaves no command. They refuse items
/// that are null, detached or of another store. The answer is also false when the undo handler refuses the
/// command: the change stays then, but can't be undone.
class VelmoraUndoProxy {
  public:
    VelmoraUndoProxy() = default;
    VelmoraUndoProxy(const VelmoraUndoProxy&) = delete;
    VelmoraUndoProxy& operator=(const VelmoraUndoProxy&) = delete;

    /// Emitted before and after each change that undo or redo makes. The listeners are told afterwards.
    quor::Signal<> replayStarting;
    quor::Signal<> replayFinished;

    /// The handler isn't owned. What it was given can't be undone any more when this proxy is gone. None at
    /// first.
    void setUndoHandler(quor::UndoHandler* handler) { undoHandler = handler; }
    /// Whether changes can be undone, as at first. Without recording they are made and counted all the same.
    void setRecording(bool enabled) { recording = enabled; }
    /// A listener that is added twice is called once.
    void addListener(VelmoraUndoListener* listener);
    void removeListener(const VelmoraUndoListener* listener) { listeners.remove(listener); }

    Velmora5::Session& session() { return store; }
    const Velmora5::Session& session() const { return store; }
    /// Reads a file whole, so that it is free to be replaced.
    bool open(const quor::String& path) { return store.openFile(path, Velmora5::FileReading::Whole) == 0; }
    bool save(const quor::String& path) const { return store.saveFile(path) == 0; }

    /// Names the store's state, from 1 on. Undo and redo bring a state's number back with it; no other state
    /// ever gets the same one.
    uint64_t revision() const { return currentRevision; }

    // Values. One that is written as it was leaves no command.

    /// Where the VID has more bytes than these, the others are zeros. No bytes delete the value.
    /// VID_DATA is written as `insertData` does.
    bool setValue(Velmora5::ItemHandle item, uint16_t vid, std::span<const char> bytes);
    /// False also for a value that the item lacks.
    bool deleteValue(Velmora5::ItemHandle item, uint16_t vid);
    /// A text that is too long is cut.
    bool setUtf8(Velmora5::ItemHandle item, uint16_t vid, const std::string& text);
    /// Writes a text without telling its encoding: Windows-1252.
    bool setRawString(Velmora5::ItemHandle item, uint16_t vid, const std::string& text);
    /// Makes the bytes the item's VID_DATA and their number its VID_DATA_SIZE. No bytes delete both.
    bool insertData(Velmora5::ItemHandle item, std::span<const char> bytes);

    // Items.

    /// The new last child, or null. Throws VelmoraError when the store refuses it.
    Velmora5::ItemHandle appendItem(Velmora5::ItemHandle parent, uint16_t tid);
    /// Copies an item of any store, but no root, with all below it. The new last child, or null.
    Velmora5::ItemHandle appendCopyOf(Velmora5::ItemHandle parent, Velmora5::ItemHandle source);
    /// False also when there is no such child. Throws VelmoraError when the item can't be kept for undo.
    bool deleteItem(Velmora5::ItemHandle parent, uint16_t tid, uint32_t index);
    /// Deletes all children of a TID in one undo step.
    bool deleteItems(Velmora5::ItemHandle parent, uint16_t tid);
    /// Throws VelmoraError when one of the indexes is past the end.
    bool moveItem(Velmora5::ItemHandle parent, uint16_t tid, uint32_t from, uint32_t to);
    /// Moves an item among its own kind.
    bool moveCurrentItem(Velmora5::ItemHandle item, uint32_t to);

  private:
    friend class VelmoraUndoCmd;

    bool contains(Velmora5::ItemHandle item) const;
    bool isRecording() const { return undoHandler && recording; }
    template <class Command, class... Details>
    bool record(Velmora5::ItemHandle item, Details&&... details);
    template <class Kind, class Write>
    bool changeValue(Velmora5::ItemHandle item, uint16_t vid, Kind kind, Write write);

    Velmora5::Session store;
    quor::UndoHandler* undoHandler = nullptr;
    bool recording = true;
    quor::ListenerList<VelmoraUndoListener> listeners;
    uint64_t currentRevision = 1;
    uint64_t lastRevision = 1; // the highest number that was ever given
};
