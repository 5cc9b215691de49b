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

/// Is notified of what undo and redo change in an open setup's store, but not of the original changes.
class VelmoraUndoListener {
  public:
    virtual ~VelmoraUndoListener() = default;
    virtual void valueChanged(const ItemPath& item, uint16_t vid) = 0;
    // The ranges are children of one TID, from the first to the last index.
    virtual void itemsRemoved(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) = 0;
    virtual void itemsInserted(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) = 0;
    virtual void itemMoved(const ItemPath& parent, uint16_t tid, uint32_t from, uint32_t to) = 0;
};

/// Owns the store of an open setup and makes all of its changes, so that each can be undone.
///
/// All functions that change the store return false if the change fails or can't be recorded for undo.
class VelmoraUndoProxy {
  public:
    VelmoraUndoProxy() = default;
    VelmoraUndoProxy(const VelmoraUndoProxy&) = delete;
    VelmoraUndoProxy& operator=(const VelmoraUndoProxy&) = delete;

    /// Emitted before and after undo or redo changes the store. The listeners are notified afterwards.
    quor::Signal<> replayStarting;
    quor::Signal<> replayFinished;

    /// Sets the undo handler, which the caller owns. The handler's commands can't be undone after this proxy
    /// is destroyed.
    void setUndoHandler(quor::UndoHandler* handler) { undoHandler = handler; }
    /// Turns recording for undo on or off. It is on at first.
    void setRecording(bool enabled) { recording = enabled; }
    void addListener(VelmoraUndoListener* listener);
    void removeListener(const VelmoraUndoListener* listener) { listeners.remove(listener); }

    Velmora5::Session& session() { return store; }
    const Velmora5::Session& session() const { return store; }
    /// Reads a file completely and closes it, so that it can be replaced.
    bool open(const quor::String& path) { return store.openFile(path, Velmora5::FileReading::Whole) == 0; }
    bool save(const quor::String& path) const { return store.saveFile(path) == 0; }

    /// Returns the number of the store's state. Each state has its own number, which undo and redo restore.
    uint64_t revision() const { return currentRevision; }

    // Values. Writing an unchanged value creates no command.

    /// Writes the bytes of a value. Deletes the value if there are none.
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
    /// Appends a copy of an item from any store, with all items below it. Returns the copy, or null.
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
