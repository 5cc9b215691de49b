#pragma once

#include <cstdint>
#include <memory>

#include "framework/base/listener_list.h"
#include "framework/models/undo_handler.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/reference_index.h"
#include "setup/model/setup_item.h"
#include "setup/model/setup_node_event.h"
#include "setup/model/setup_parts.h"
#include "setup/model/setup_update_listener.h"
#include "setup/store/velmora_undo_proxy.h"

class SetupCheckModel;

/// The open document: a tree of items that stands over a store and can be edited, with an undo step for every
/// change, and all that other folders attach to it.
///
/// One thread works on a setup at a time.
class Setup : public std::enable_shared_from_this<Setup>,
              private VelmoraUndoListener,
              private quor::UndoHandlerListener {
  public:
    enum class OpenMode : uint8_t {
        File,
        New,
        Preview, ///< only looked at: nothing is repaired, checked or undone
        NewFromDialog
    };

    /// An empty setup for displays of a type.
    static std::shared_ptr<Setup> createNew(uint16_t displayType, OpenMode mode = OpenMode::New);
    ~Setup() override;

    OpenMode getOpenMode() const { return openMode; }
    /// Whether loading is over.
    bool isInitialized() const { return initialized; }
    const DisplayTypeInfo& getDisplayType() const { return *displayType; }

    // Its items

    const quor::RCPtr<SetupItem>& getRoot() const { return root; }
    /// The item that holds the setup's channels, pages and all other contents.
    const quor::RCPtr<SetupItem>& getInfoItem() const { return infoItem; }
    /// The root's children of a TID.
    quor::RCPtr<SetupGroup> getGroup(uint16_t tid);
    /// Null for an item that is detached or of another store.
    quor::RCPtr<SetupItem> getItemOfHandle(Velmora5::ItemHandle item) const;
    Velmora5::Session getSession() const { return Velmora5::Session(store.session().handle()); }

    // What other folders have attached

    /// Throws quor::InternalException while there is none.
    template <class Part>
    Part& part() const {
        const std::shared_ptr<Part> found = findPart<Part>();
        if (!found) SetupParts::throwMissing(typeid(Part));
        return *found;
    }
    /// Null while there is none.
    template <class Part>
    std::shared_ptr<Part> findPart() const {
        return parts.find<Part>();
    }
    /// Replaces a part of the same type.
    template <class Part>
    Part& attach(std::shared_ptr<Part> part) {
        return parts.attach(std::move(part));
    }

    SetupCheckModel& getSetupCheck() const { return *checkModel; }

    // Undo. SetupUndoScope and NoUndoScope call most of this.

    /// The history isn't owned, and stays until the setup is gone or has another one. None at first.
    void setUndoHandler(quor::UndoHandler* newHistory);
    quor::UndoHandler* getUndoHistory() const { return history; }
    /// Whether no undo step can be opened now.
    bool isUndoExecuting() const;
    /// -1 without a history.
    int getUndoPosition() const;

    // Each macro that is begun or opened again needs its end. All throw quor::InternalException while undo is
    // executing.
    void beginUndoMacro(std::unique_ptr<quor::MacroCommand> macro);
    /// False when the last step can't be opened again.
    bool openPriorUndoMacro();
    /// An empty name leaves the macro's own.
    void endUndoMacro(const quor::String& name = {});
    /// Undoes what the innermost macro holds, and ends it.
    void cancelUndoMacro();

    void beginNoUndo();
    void endNoUndo();
    /// Makes the only step of the history a part of the state that can't be undone.
    void foldIntoBaseState();

    // Events

    /// Holds back all events until the last bracket is closed.
    void beginInsert();
    void endInsert();
    bool isInserting() const { return insertDepth > 0; }
    /// Tells the events that are held back.
    void flushNodeEvents();
    void addUpdateListener(SetupUpdateListener* listener);
    void removeUpdateListener(const SetupUpdateListener* listener) { updateListeners.remove(listener); }

    // State

    bool isModified() const { return getChangeCount() != savedChangeCount; }
    /// Names the present contents: undo brings the number back with them.
    uint64_t getChangeCount() const { return store.revision(); }

  private:
    friend class SetupNode;
    friend class SetupItem;
    friend class SetupGroup;

    Setup(uint16_t displayType, OpenMode mode);

    void load();
    void loadNodes();

    // For the nodes

    /// The store, to change it. Logs a warning where no undo step is open for the change.
    VelmoraUndoProxy& changeStore();
    /// Tells an event now, or when the insert bracket is closed.
    void raise(const SetupNodeEvent& event);
    ReferenceIndex& references() { return referenceIndex; }

    // What undo and redo did
    void valueChanged(const ItemPath& item, uint16_t vid) override;
    void itemsRemoved(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) override;
    void itemsInserted(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) override;
    void itemMoved(const ItemPath& parent, uint16_t tid, uint32_t from, uint32_t to) override;
    void notifyScopeBegun() override { beginInsert(); }
    void notifyScopeEnded() override { endInsert(); }

    quor::RCPtr<SetupItem> itemAtPath(const ItemPath& path) const;
    void requireNoReplay(const char* message) const;

    VelmoraUndoProxy store;
    const DisplayTypeInfo* displayType;
    const OpenMode openMode;
    bool initialized = false;
    quor::UndoHandler* history = nullptr;
    ReferenceIndex referenceIndex;
    quor::RCPtr<SetupItem> root;
    quor::RCPtr<SetupItem> infoItem;
    std::unique_ptr<SetupCheckModel> checkModel;
    SetupParts parts;

    SetupEventQueue events;
    quor::ListenerList<SetupUpdateListener> updateListeners;
    uint32_t insertDepth = 0;
    uint32_t endDepth = 0;    // outermost brackets that are being closed
    uint32_t quietDepth = 0;  // while above 0, no undo step is opened or missed
    uint32_t noUndoDepth = 0; // open NoUndoScopes
    bool hadEvents = false;   // since the last outermost bracket was closed
    uint64_t savedChangeCount = 0;
};
