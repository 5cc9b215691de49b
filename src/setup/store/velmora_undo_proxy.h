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

/// Is notified of what undo and redo changed in an open setup's store. It isn't notified of the original
/// changes.
class VelmoraUndoListener {
  public:
    virtual ~VelmoraUndoListener() = default;
    virtual void valueChanged(const ItemPath& item, uint16_t vid) = 0;
    // The ranges are children of one TID, from the first to the last index.
    virtual void itemsRemoved(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) = 0;
    virtual void itemsInserted(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) = 0;
    virtual void itemMoved(const ItemPath& parent, uint16_t tid, uint32_t from, uint32_t to) = 0;
};

/// Owns the store of an open setup and makes all of its changes, so that each can be undone: it gives the
/// undo handler a command that keeps the former state.
///
/// All functions that change the store return true if the change was made. They return false for items that
/// are null, detached or from another store, and if the store refuses the change. They also return false if
/// the undo handler refuses the command. In this case the change stays, but can't be undone.
class VelmoraUndoProxy {
  public:
    VelmoraUndoProxy() = default;
    VelmoraUndoProxy(const VelmoraUndoProxy&) = delete;
    VelmoraUndoProxy& operator=(const VelmoraUndoProxy&) = delete;

    /// Emitted before and after undo or redo changes the store. The listeners are notified afterwards.
    quor::Signal<> replayStarting;
    quor::Signal<> replayFinished;

    /// Sets the undo handler, which the caller owns. There is none at first. The handler's commands can't be
    /// undone after this proxy is destroyed.
    void setUndoHandler(quor::UndoHandler* handler) { undoHandler = handler; }
    /// Turns recording for undo on or off. It is on at first. Changes get a new revision in any case.
    void setRecording(bool enabled) { recording = enabled; }
    /// Adds a listener. Adding it twice has no further effect.
    void addListener(VelmoraUndoListener* listener);
    void removeListener(const VelmoraUndoListener* listener) { listeners.remove(listener); }

    Velmora5::Session& session() { return store; }
    const Velmora5::Session& session() const { return store; }
    /// Reads a file completely and closes it, so that it can be replaced.
    bool open(const quor::String& path) { return store.openFile(path, Velmora5::FileReading::Whole) == 0; }
    bool save(const quor::String& path) const { return store.saveFile(path) == 0; }

    /// Returns the number of the store's state, from 1 on. Undo and redo restore the number together with the
    /// state. No two states have the same number.
    uint64_t revision() const { return currentRevision; }

    // Values. Writing an unchanged value creates no command.

    /// Writes the bytes of a value. If its type has more bytes, the others become 0. Without bytes, deletes
    /// the value. Bytes for VID_DATA are written by `insertData`.
    bool setValue(Velmora5::ItemHandle item, uint16_t vid, std::span<const char> bytes);
    /// Deletes a value. False if the item lacks it.
    bool deleteValue(Velmora5::ItemHandle item, uint16_t vid);
    /// Writes a text, and cuts it if it is too long.
    bool setUtf8(Velmora5::ItemHandle item, uint16_t vid, const std::string& text);
    /// Writes a text without a mark for its encoding. Readers take it as Windows-1252.
    bool setRawString(Velmora5::ItemHandle item, uint16_t vid, const std::string& text);
    /// Writes the bytes to VID_DATA, and their number to VID_DATA_SIZE. Without bytes, deletes both.
    bool insertData(Velmora5::ItemHandle item, std::span<const char> bytes);

    // Items.

    /// Appends a child and returns it, or null. Throws VelmoraError if the store refuses it.
    Velmora5::ItemHandle appendItem(Velmora5::ItemHandle parent, uint16_t tid);
    /// Appends a copy of an item and all items below it, and returns it, or null. The item may be from any
    /// store, but must not be a root.
    Velmora5::ItemHandle appendCopyOf(Velmora5::ItemHandle parent, Velmora5::ItemHandle source);
    /// Deletes a child. False if there is none at the index. Throws VelmoraError if the child can't be kept
    /// for undo.
    bool deleteItem(Velmora5::ItemHandle parent, uint16_t tid, uint32_t index);
    /// Deletes all children of a TID in one undo step.
    bool deleteItems(Velmora5::ItemHandle parent, uint16_t tid);
    /// Moves a child among the children of its TID. Throws VelmoraError if an index is past the end.
    bool moveItem(Velmora5::ItemHandle parent, uint16_t tid, uint32_t from, uint32_t to);
    /// Moves an item among the items of its TID.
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
    uint64_t lastRevision = 1; // the highest number that was ever used
};
