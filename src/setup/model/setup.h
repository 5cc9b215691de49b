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

/// The time and size of a setup's file, to notice when the file has changed. Both are 0 for a missing file.
struct SetupFileStamp {
    uint64_t modified = 0;
    uint64_t size = 0;
    bool operator==(const SetupFileStamp&) const = default;
};

namespace quor::units {
class UnitSystem;
}

/// An open setup: a tree of items in a store. It can be edited, and each change can be undone. Other folders
/// attach their own data to it as parts.
///
/// Only one thread may use a setup at a time.
class Setup : public std::enable_shared_from_this<Setup>,
              public ISetupResourceAccess,
              private VelmoraUndoListener,
              private quor::UndoHandlerListener {
  public:
    enum class OpenMode : uint8_t {
        File,
        New,
        Preview, ///< for reading only: no repairs, no checks, no undo
        NewFromDialog
    };
    enum class Kind : uint8_t {
        Display,
        ScreenPackage, ///< contains only screens
        Locked         ///< can't be edited
    };

    /// Creates a setup with the usual contents for a type of display.
    static std::shared_ptr<Setup> createNew(uint16_t displayType, OpenMode mode = OpenMode::New);
    /// Opens a file for editing, and upgrades what older programs stored differently. Throws a
    /// quor::Exception if that fails.
    static std::shared_ptr<Setup> openShared(const quor::String& path);
    /// Opens a file for reading only. Any thread may do this.
    static std::shared_ptr<Setup> openPreview(const quor::String& path);
    /// Returns another setup with the same contents and without a file.
    std::shared_ptr<Setup> clone() const;
    /// Returns the contents as a package of screens.
    std::shared_ptr<Setup> cloneAsScreenPackage() const;
    ~Setup() override;

    OpenMode getOpenMode() const { return openMode; }
    Kind getSetupKind() const;
    const DisplayTypeInfo& getDisplayType() const override { return *displayType; }
    /// Returns the version of the program that saved the setup before it was opened.
    const quor::FileVersion& getEditorVersion() const { return editorVersion; }
    /// True when loading is complete.
    bool isInitialized() const { return initialized; }
    /// Makes the setup count as modified. Called by code that repairs the setup during loading.
    void reportAutomaticFix() { hasAutomaticFixes = true; }

    // Items

    const quor::RCPtr<SetupItem>& getRoot() const { return root; }
    /// Returns the item that holds the setup's channels, pages and all other contents.
    const quor::RCPtr<SetupItem>& getInfoItem() const { return infoItem; }
    /// Returns the group that holds the root's children with this TID.
    quor::RCPtr<SetupGroup> getGroup(uint16_t tid);
    /// Returns the node of an item in the store. Null if the setup lacks the item.
    quor::RCPtr<SetupItem> getItemOfHandle(Velmora5::ItemHandle item) const;
    Velmora5::Session getSession() const { return Velmora5::Session(store.session().handle()); }
    /// Returns the TIDs of the loggers and other equipment below the root, in the store's order.
    std::vector<uint16_t> getLoggerTypeList() const;
    /// Finds a channel by its name. Channels received from the engine management come before the setup's own.
    quor::RCPtr<SetupItem> findChannelItem(const quor::String& name) const;
    /// Returns the channel that controls menu gauges, or null if there is none.
    quor::RCPtr<SetupItem> getMenuChannelItem() const;
    /// Returns the hidden channel with settings of the whole display, or null if there is none.
    quor::RCPtr<SetupItem> getEventManagerItem() const;
    /// Returns a setup with the usual contents for this type of display, to compare with. It can't be edited.
    const std::shared_ptr<Setup>& getDefaultSetup();

    // Parts that other folders have attached

    /// Returns an attached part. Throws quor::InternalException if there is none of this type.
    template <class Part>
    Part& part() const {
        const std::shared_ptr<Part> found = findPart<Part>();
        if (!found) SetupParts::throwMissing(typeid(Part));
        return *found;
    }
    /// Returns an attached part, or null if there is none of this type.
    template <class Part>
    std::shared_ptr<Part> findPart() const {
        return parts.find<Part>();
    }
    /// Attaches a part, and replaces one of the same type.
    template <class Part>
    Part& attach(std::shared_ptr<Part> part) {
        return parts.attach(std::move(part));
    }

    SetupCheckModel& getSetupCheck() const { return *checkModel; }
    /// Returns the units that the setup's values can have.
    const std::shared_ptr<quor::units::UnitSystem>& getUnitSystem() const { return unitSystem; }

    // Undo. The scopes in setup/model/setup_undo_scope.h make the undo steps.

    /// Starts recording changes, so that they can be undone. The setup owns the history.
    quor::CommandHistory& keepHistory();
    /// Returns null if changes aren't recorded.
    quor::CommandHistory* getUndoHistory() const { return history.get(); }
    /// True if an undo step can be opened. False during undo and loading, in listeners, and in a
    /// `NoUndoScope`.
    bool allowsSteps() const { return edit.allowsSteps() && !(history && history->isExecuting()); }
    /// True while the events of undo, redo or a cancelled step are delivered. Listeners must not update other
    /// items then, as undo restores these as well.
    bool isReplaying() const { return edit.has(SetupActivity::Replaying); }
    /// Returns -1 without a history.
    int getUndoPosition() const { return history ? static_cast<int>(history->position()) : -1; }

    // Events

    /// Holds back all events until the matching `endInsert`. Calls can be nested.
    void beginInsert();
    void endInsert();
    bool isInserting() const { return edit.has(SetupActivity::Changing); }
    /// Delivers the events that are held back.
    void flushNodeEvents();
    /// Emitted after events have been delivered.
    quor::Signal<> eventsTold;
    void addUpdateListener(SetupUpdateListener* listener);
    void removeUpdateListener(const SetupUpdateListener* listener) { updateListeners.remove(listener); }

    // The setup's file. setup/model/setup_file.h has more functions.

    /// Returns an empty path for a setup without a file.
    const quor::String& getFilePath() const { return filePath; }
    quor::String getFileName() const;
    /// Detaches the setup from its file. The setup counts as modified until it is saved under another name.
    void clearFilePath();
    /// True if the setup can be saved without a new name.
    bool canSaveInPlace() const;
    /// Returns the stamp that the file had when the setup was opened or saved.
    const SetupFileStamp& getFileStamp() const { return fileStamp; }

    // `save`, `saveAs` and `saveCopy` replace the whole file. If they fail, they throw a quor::Exception and
    // leave the old file unchanged. They add no undo step.
    void save();
    /// Saves the setup under another name. Throws also if the name doesn't fit the type of display.
    void saveAs(const quor::String& path);
    /// Writes a copy. Changes neither the setup nor its file.
    void saveCopy(const quor::String& path) const;
    /// Makes the prepared state count as saved. Called after the file has been written.
    void noteSaved(const PreparedSetupFile& file);
    /// Releases all contents. Remaining pointers lead to empty items.
    void close();

    // State

    bool isModified() const { return getChangeCount() != savedChangeCount; }
    /// Returns the number of the present state. Undo and redo restore the number together with the state.
    uint64_t getChangeCount() const { return store.revision(); }

    /// True during a batch of changes. Gauges aren't drawn then, and units don't change.
    bool isBatch() const { return batch; }
    void setBatch(bool isRunning) { batch = isRunning; }
    /// True if the setup was opened with a protected model package and no other has been installed since.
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
    /// Reads the type of the setup and of its display from the store.
    void identify();
    void load();
    void requireCompatibility();
    void loadNodes();
    void upgradeNodes();
    void removeFontTables();
    void runFirstChecks();

    void labelAutomaticFixes() const;

    // For the undo scopes. Each macro that is begun or opened again must be ended.

    void beginUndoMacro(std::unique_ptr<quor::MacroCommand> macro);
    /// Opens the last step again. False if that isn't possible.
    bool openPriorUndoMacro();
    /// Ends the macro. Keeps its name if `name` is empty.
    void endUndoMacro(const quor::String& name);
    /// Undoes the changes of the innermost macro, and ends it.
    void cancelUndoMacro();
    void beginNoUndo();
    void endNoUndo();
    /// If there is only one undo step, makes its changes permanent.
    void foldIntoBaseState();
    void setHistory(std::unique_ptr<quor::CommandHistory> newHistory);

    // For the nodes

    /// Returns the store, for callers that change it.
    VelmoraUndoProxy& changeStore();
    /// Delivers an event at once, or after the outermost `endInsert`.
    void raise(const SetupNodeEvent& event);
    ReferenceIndex& references() { return referenceIndex; }

    Velmora5::ItemHandle contentsItem() const override { return infoItem->storeItem(); }

    // Notifications of what undo and redo changed
    void valueChanged(const ItemPath& item, uint16_t vid) override;
    void itemsRemoved(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) override;
    void itemsInserted(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) override;
    void itemMoved(const ItemPath& parent, uint16_t tid, uint32_t from, uint32_t to) override;
    void notifyScopeBegun() override { beginInsert(); }
    void notifyScopeEnded() override;

    quor::RCPtr<SetupItem> replayedItem(const ItemPath& path);
    /// Calls `endInsert`, and makes `isReplaying` return true while the events are delivered.
    void endReplay();
    void requireSteps(const char* message) const;

    /// Checks the changed items, and repeats this for items that the checks themselves have changed.
    void runChecks();
    /// Saves a copy and ends the program. Called when listeners cause new events endlessly.
    [[noreturn]] void stopRunawayEvents() const;

    VelmoraUndoProxy store;
    const OpenMode openMode;
    uint16_t infoItemTid;
    const DisplayTypeInfo* displayType;
    quor::FileVersion editorVersion;
    quor::String filePath;
    SetupFileStamp fileStamp;
    bool isUpgraded = false; ///< saving makes the file unreadable for older programs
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
    bool hadEvents = false; // since the last outermost `endInsert`
    bool needsCheck = false;
    uint64_t savedChangeCount = 0;
    std::unique_ptr<quor::CommandHistory> history; // destroyed first, as its steps use the other members
};
