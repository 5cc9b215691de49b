#pragma once

#include <cstdint>
#include <memory>

#include "framework/base/listener_list.h"
#include "framework/base/signal.h"
#include "framework/models/command_history.h"
#include "framework/services/file_version.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/edit_state.h"
#include "setup/model/reference_index.h"
#include "setup/model/setup_item.h"
#include "setup/model/setup_node_event.h"
#include "setup/model/setup_parts.h"
#include "setup/model/setup_resource_access.h"
#include "setup/model/setup_update_listener.h"
#include "setup/store/velmora_undo_proxy.h"

class SetupCheckModel;
struct PreparedSetupFile;

/// Tells whether a setup's file is still the same one. Zeros for a missing file.
struct SetupFileStamp {
    uint64_t modified = 0;
    uint64_t size = 0;
    bool operator==(const SetupFileStamp&) const = default;
};

namespace quor::units {
class UnitSystem;
}

/// The open document: a tree of items that stands over a store and can be edited, with an undo step for every
/// change, and all that other folders attach to it.
///
/// One thread works on a setup at a time.
class Setup : public std::enable_shared_from_this<Setup>,
              public ISetupResourceAccess,
              private VelmoraUndoListener,
              private quor::UndoHandlerListener {
  public:
    enum class OpenMode : uint8_t {
        File,
        New,
        Preview, ///< only looked at: nothing is repaired, checked or undone
        NewFromDialog
    };
    enum class Kind : uint8_t {
        Display,
        ScreenPackage, ///< has nothing but screens
        Locked         ///< can't be edited
    };

    /// An empty setup for displays of a type.
    static std::shared_ptr<Setup> createNew(uint16_t displayType, OpenMode mode = OpenMode::New);
    /// Opens a file to edit it, and mends what an older program did otherwise. Throws a quor::Exception, of a
    /// class in setup/model/setup_file_errors.h when the file is at fault.
    static std::shared_ptr<Setup> openShared(const quor::String& path);
    /// The same for a file that is only looked at. A thread may do so while another one edits setups.
    static std::shared_ptr<Setup> openPreview(const quor::String& path);
    /// Another setup with the same contents, which has no file.
    std::shared_ptr<Setup> clone() const;
    /// The same as a package of screens. Throws quor::InternalException for a file with several setups.
    std::shared_ptr<Setup> cloneAsScreenPackage() const;
    ~Setup() override;

    OpenMode getOpenMode() const { return openMode; }
    Kind getSetupKind() const;
    const DisplayTypeInfo& getDisplayType() const override { return *displayType; }
    /// The version of the program that saved it last, as it was when the setup was opened.
    const quor::FileVersion& getEditorVersion() const { return editorVersion; }
    /// Whether loading is over.
    bool isInitialized() const { return initialized; }
    /// For whoever takes part in loading: the setup has been mended, and should be saved.
    void reportAutomaticFix() { hasAutomaticFixes = true; }

    // Its items

    const quor::RCPtr<SetupItem>& getRoot() const { return root; }
    /// The item that holds the setup's channels, pages and all other contents.
    const quor::RCPtr<SetupItem>& getInfoItem() const { return infoItem; }
    /// The root's children of a TID.
    quor::RCPtr<SetupGroup> getGroup(uint16_t tid);
    /// Null for an item that is detached or of another store.
    quor::RCPtr<SetupItem> getItemOfHandle(Velmora5::ItemHandle item) const;
    Velmora5::Session getSession() const { return Velmora5::Session(store.session().handle()); }
    /// The TIDs of the items of loggers and other equipment below the root, in the store's order.
    std::vector<uint16_t> getLoggerTypeList() const;
    /// The channel of a name. Those of the engine management go before the setup's own.
    quor::RCPtr<SetupItem> findChannelItem(const quor::String& name) const;
    /// The channel that a menu gauge moves by; null when there is none.
    quor::RCPtr<SetupItem> getMenuChannelItem() const;
    /// The channel that page buttons and events are set on; null when there is none.
    quor::RCPtr<SetupItem> getEventManagerItem() const;
    /// A new setup for displays of the same type, to compare with. Opening an undo step in it throws a
    /// quor::EditingNotAllowedError.
    const std::shared_ptr<Setup>& getDefaultSetup();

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
    /// The units that the setup's values may have.
    const std::shared_ptr<quor::units::UnitSystem>& getUnitSystem() const { return unitSystem; }

    // Undo. Steps are made by the scopes in setup/model/setup_undo_scope.h.

    /// From now on, each change is a step that can be undone. The history is the setup's own, and ends with
    /// it.
    quor::CommandHistory& keepHistory();
    /// Null for a setup that keeps none, as at first.
    quor::CommandHistory* getUndoHistory() const { return history.get(); }
    /// Whether no undo step can be opened now.
    bool isUndoExecuting() const { return !edit.allowsSteps() || (history && history->isExecuting()); }
    /// Whether the events that are told come from undo, redo or a cancelled step. Those bring back contents
    /// that were sound: nothing is kept up after them.
    bool isReplaying() const { return edit.has(SetupActivity::Replaying); }
    /// -1 without a history.
    int getUndoPosition() const { return history ? static_cast<int>(history->position()) : -1; }

    // Events

    /// Holds back all events until the last bracket is closed.
    void beginInsert();
    void endInsert();
    bool isInserting() const { return edit.has(SetupActivity::Changing); }
    /// Tells the events that are held back.
    void flushNodeEvents();
    /// Emitted whenever events have been told, and before the update listeners hear that the update is over.
    quor::Signal<> eventsTold;
    void addUpdateListener(SetupUpdateListener* listener);
    void removeUpdateListener(const SetupUpdateListener* listener) { updateListeners.remove(listener); }

    // Its file. setup/model/setup_file.h has more.

    /// Empty for a setup without a file.
    const quor::String& getFilePath() const { return filePath; }
    quor::String getFileName() const;
    /// Leaves the file: the setup counts as modified until it is saved under another name.
    void clearFilePath();
    /// False for a setup without a file, and for one that needs a new name: the old one doesn't fit the type
    /// of display, or older programs couldn't read the file any more.
    bool canSaveInPlace() const;
    /// Of the file when the setup was opened or saved.
    const SetupFileStamp& getFileStamp() const { return fileStamp; }
    /// Whether somebody else has written the file since then.
    bool isFileChangedByOthers() const;

    // All three replace a file as a whole or throw a quor::Exception and leave it as it was. None is a step,
    // nor costs one: what was undone can still be redone.
    void save();
    /// Also throws for the file that needs a new name.
    void saveAs(const quor::String& path);
    /// Neither the setup nor its file are touched.
    void saveCopy(const quor::String& path) const;
    /// The setup is saved as it was when this file, which has been written, was prepared of it.
    void noteSaved(const PreparedSetupFile& file);
    /// Somebody has given the setup's file another path.
    void noteRenamed(const quor::String& path);
    /// Lets go of all contents. The items that others hold are as empty as removed ones.
    void close();

    // State

    bool isModified() const { return getChangeCount() != savedChangeCount; }
    /// Names the present contents: undo brings the number back with them.
    uint64_t getChangeCount() const { return store.revision(); }

    /// During a batch of changes gauges aren't drawn, and units stay as they are.
    bool isBatch() const { return batch; }
    void setBatch(bool isRunning) { batch = isRunning; }
    /// Whether the setup came with a protected model, until another one is installed.
    bool isProtectionLatched() const { return protectionLatched; }
    void releaseProtection() { protectionLatched = false; }
    void latchProtection() { protectionLatched = true; }

  private:
    friend class SetupNode;
    friend class SetupItem;
    friend class SetupGroup;
    friend class SetupUndoScope;
    friend class NoUndoScope;
    friend class BorrowedHistory;

    explicit Setup(OpenMode mode);

    static std::shared_ptr<Setup> openFile(const quor::String& path, OpenMode mode);
    std::shared_ptr<Setup> cloneWithInfoTid(uint16_t tid) const;
    /// Finds out what the store holds, which was filled from a file or another setup.
    void identify();
    void load();
    void requireCompatibility();
    void loadNodes();
    void upgradeNodes();
    void removeFontTables();
    void runFirstChecks();

    void labelAutomaticFixes() const;

    // For the scopes. Each macro that is begun or opened again needs its end. All throw a
    // quor::InternalException while no step can be opened.

    void beginUndoMacro(std::unique_ptr<quor::MacroCommand> macro);
    /// False when the last step can't be opened again.
    bool openPriorUndoMacro();
    /// An empty name leaves the macro's own.
    void endUndoMacro(const quor::String& name);
    /// Undoes what the innermost macro holds, and ends it.
    void cancelUndoMacro();
    void beginNoUndo();
    void endNoUndo();
    /// Makes the only step of the history a part of the state that can't be undone.
    void foldIntoBaseState();
    void setHistory(std::unique_ptr<quor::CommandHistory> newHistory);

    // For the nodes

    /// The store, to change it. Logs a warning where no undo step is open for the change.
    VelmoraUndoProxy& changeStore();
    /// Tells an event now, or when the insert bracket is closed.
    void raise(const SetupNodeEvent& event);
    ReferenceIndex& references() { return referenceIndex; }

    Velmora5::ItemHandle contentsItem() const override { return infoItem->storeItem(); }

    // What undo and redo did
    void valueChanged(const ItemPath& item, uint16_t vid) override;
    void itemsRemoved(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) override;
    void itemsInserted(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) override;
    void itemMoved(const ItemPath& parent, uint16_t tid, uint32_t from, uint32_t to) override;
    void notifyScopeBegun() override { beginInsert(); }
    void notifyScopeEnded() override;

    quor::RCPtr<SetupItem> replayedItem(const ItemPath& path);
    /// Closes a bracket in which nothing but undo and redo changed the setup.
    void endReplay();
    void requireSteps(const char* message) const;

    /// Checks what events told of, and then what the checks have changed.
    void runChecks();
    /// Listeners answer one another's events for ever: saves a copy and ends the program.
    [[noreturn]] void stopRunawayEvents() const;

    VelmoraUndoProxy store;
    const OpenMode openMode;
    uint16_t infoItemTid;
    const DisplayTypeInfo* displayType;
    quor::FileVersion editorVersion;
    quor::String filePath;
    SetupFileStamp fileStamp;
    bool isUpgraded = false; ///< older programs couldn't read its file any more
    bool initialized = false;
    bool hasAutomaticFixes = false;
    bool isForComparison = false;
    bool batch = false;
    bool protectionLatched = false;

    ReferenceIndex referenceIndex;
    quor::RCPtr<SetupItem> root;
    quor::RCPtr<SetupItem> infoItem;
    std::unique_ptr<SetupCheckModel> checkModel;
    const std::shared_ptr<quor::units::UnitSystem> unitSystem;
    std::shared_ptr<Setup> defaultSetup;
    SetupParts parts;

    SetupEventQueue events;
    quor::ListenerList<SetupUpdateListener> updateListeners;
    EditState edit;
    bool hadEvents = false; // since the last outermost bracket was closed
    bool needsCheck = false;
    uint64_t savedChangeCount = 0;
    std::unique_ptr<quor::CommandHistory> history; // goes before all that its steps change
};
