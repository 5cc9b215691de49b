/*
 * Builds a setup from its store, keeps the nodes, listeners, checks and undo history in step with
 * changes, and writes the file. A setup is made new, read or cloned into the store, and load then
 * builds the nodes and runs the first checks. Changes are nested between beginInsert and
 * endInsert, which collect events; the outermost end repairs references, delivers the events,
 * tells the listeners and runs the checks. Undo macros enclose the same nesting. Saving labels and
 * prepares the setup, takes its bytes, and notes the new path and state only after the file was
 * written.
 */
#include "setup/model/setup.h"

#include <algorithm>
#include <cstdlib>
#include <exception>
#include <iterator>
#include <optional>
#include <utility>
#include <vector>

#include "framework/base/hex.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/models/command.h"
#include "framework/models/command_history.h"
#include "framework/services/digests.h"
#include "framework/services/files.h"
#include "framework/units/unit_system.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/can_port_items.h"
#include "setup/model/setup_check_runs.h"
#include "setup/model/setup_file.h"
#include "setup/model/setup_file_errors.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/kept_value.h"
#include "setup/store/setup_item_adaptor.h"
#include "setup/store/store_items.h"
#include "setup/store/velmora_error.h"
#include "widgets/dialogs/message_box.h"

using quor::RCPtr;
using quor::translate;
using quor::logging::Log;
using Velmora5::ItemHandle;

namespace {

/// Undoes all changes that are made during its lifetime. Steps that were undone before can still be redone.
class StepForAMoment {
  public:
    // The macro is cancelled in the destructor and doesn't become a step, so it needs no name.
    explicit StepForAMoment(quor::CommandHistory& history) : history(history) {
        history.beginMacro(quor::String());
    }
    StepForAMoment(const StepForAMoment&) = delete;
    StepForAMoment& operator=(const StepForAMoment&) = delete;
    ~StepForAMoment() {
        // An exception must not leave a destructor, as this would end the program, so a failure is
        // only logged.
        try {
            history.cancelMacro();
        } catch (const std::exception& failure) {
            Log::writeError("The preparation of a file can't be taken back: ", failure.what());
        }
    }

  private:
    quor::CommandHistory& history;
};

/// Prepares the setup for saving, and returns the bytes of its file.
std::vector<char> prepareContents(Setup& setup) {
    {
        const SetupUndoScope scope(setup, SetupUndoScope::Mode::Amend);
        const uint32_t ledRuleFormat = prepareSaving(setup);
        // Listeners may change the setup when they hear of the preparation, so they are told
        // before the bytes are taken.
        setup.flushNodeEvents();
        // The version is one above the rule format, so format 2 gives version 3. A version above
        // the latest one stops the saving, as a preview would refuse such a file.
        const uint32_t compatibilityVersion = ledRuleFormat + 1;
        if (compatibilityVersion > latestCompatibilityVersion)
            throw quor::InternalException("Unexpected LED rule condition format version");
        Velmora5::setValueT<uint32_t>(setup.getInfoItem()->storeItem(), VID_COMPATIBILITY_VERSION,
                                      compatibilityVersion);
    }
    return setup.getSession().toBytes();
}

/// Restores an item's value when this object is destroyed.
class ValueForAMoment {
  public:
    // The value is kept from this moment on, so the object must be made before the value is
    // changed.
    ValueForAMoment(ItemHandle item, uint16_t vid) : item(item), kept(item, vid) {}
    ValueForAMoment(const ValueForAMoment&) = delete;
    ValueForAMoment& operator=(const ValueForAMoment&) = delete;
    ~ValueForAMoment() {
        // The item is null if the setup has no such page. A value that didn't change isn't written
        // again.
        if (!item || kept.isHeldBy(item)) return;
        try {
            Velmora5::KeptValue::exchange(item, {&kept, 1});
        } catch (const std::exception& failure) {
            Log::writeError("A value can't be given back: ", failure.what());
        }
    }

  private:
    const ItemHandle item;
    Velmora5::KeptValue kept;
};

std::vector<char> contentsForFile(Setup& setup) {
    // Redo finds items by their positions, so moves by the preparation must be undone.
    std::optional<StepForAMoment> preparation;
    quor::CommandHistory* const history = setup.getUndoHistory();
    // Without steps to redo, no positions can become wrong, and the preparation stays in the
    // setup.
    if (history && history->canRedo()) preparation.emplace(*history);
    // The bytes are complete before the destructor of the step takes the preparation back.
    return prepareContents(setup);
}

// The setup stores its file's name and the program's version. They are written without the history, as undo
// must not change them.

void labelName(const Setup& setup, const quor::String& path) {
    if (const RCPtr<SetupItem> page = getPageItem(setup, PAGE_ALL_SCREENS))
        SetupItemAdaptor(page->storeItem()).changeString(VID_LOCAL_FILENAME, quor::fileName(path));
}

void labelFile(const Setup& setup, const quor::String& path) {
    SetupItemAdaptor(setup.getInfoItem()->storeItem())
        .changeString(VID_EDITOR_VERSION, quor::product::version);
    labelName(setup, path);
}

// Refuses a path without the right extension. It also refuses the present file if the setup can't
// be saved in place, so that an upgraded setup doesn't replace the file it was made from.
void requireFittingName(const Setup& setup, const quor::String& path) {
    if (needsFileExtension(setup, path))
        throw quor::Exception(translate("File must be given the extension .%0.")
                                  .arg(setupExtension(setup.getDisplayType().id)));
    const quor::String& present = setup.getFilePath();
    if (!present.empty() && !setup.canSaveInPlace() && quor::isSameFile(path, present))
        throw quor::Exception(translate("File must be renamed."));
}

} // namespace

// ---- Making and loading

Setup::Setup(OpenMode mode)
    : openMode(mode),
      infoItemTid(EQUIP_JW24),
      displayType(&displayTypeInfo(DISPLAY_UNKNOWN)),
      checkModel(std::make_unique<SetupCheckModel>(*this)),
      unitSystem(std::make_shared<quor::units::UnitSystem>()) {
    Log::writeInfo("SetupModel: initSetupChecker");
    // For a file or a clone, identify sets this again as soon as the kind of the setup is known.
    checkModel->setLive(mode != OpenMode::Preview);
}

std::shared_ptr<Setup> Setup::createNew(uint16_t displayType, OpenMode mode) {
    const std::shared_ptr<Setup> setup(new Setup(mode));
    // A new setup doesn't pass through identify, so the info item and the display type are set
    // here. They must be present before load builds the nodes from the store.
    const ItemHandle info = Velmora5::appendItem(setup->store.session().root(), setup->infoItemTid);
    Velmora5::setValueT<uint16_t>(info, VID_DISPLAY_TYPE, displayType);
    Velmora5::setValueT<uint32_t>(info, VID_COMPATIBILITY_VERSION, 1);
    Velmora5::setString(info, VID_EDITOR_VERSION, quor::product::version);
    setup->displayType = &displayTypeInfo(displayType);
    setup->load();
    return setup;
}

std::shared_ptr<Setup> Setup::openShared(const quor::String& path) {
    return openFile(path, OpenMode::File);
}

std::shared_ptr<Setup> Setup::openPreview(const quor::String& path) {
    return openFile(path, OpenMode::Preview);
}

std::shared_ptr<Setup> Setup::openFile(const quor::String& path, OpenMode mode) {
    const std::shared_ptr<Setup> setup(new Setup(mode));
    ReadSetupFile file = ReadSetupFile::forOpening(path);
    setup->fileStamp = file.stamp;
    setup->attach(std::make_shared<SetupFileDigest>(file.digest));
    setup->store.session() = std::move(file.store);
    // The path must be set before identify, which names the file in its error and passes the path
    // on to settle the display type.
    setup->filePath = path;
    setup->identify();
    setup->load();
    return setup;
}

std::shared_ptr<Setup> Setup::clone() const {
    return cloneWithInfoTid(infoItemTid);
}

std::shared_ptr<Setup> Setup::cloneAsScreenPackage() const {
    // cloneWithInfoTid changes the type of the first info item only, so a second one would keep
    // the old type.
    if (root->itemCount(infoItemTid) != 1)
        throw quor::InternalException(translate("Only intended for single items"));
    return cloneWithInfoTid(TID_SCREEN_PAGES);
}

// Copies the store and builds new nodes from it. The clone gets no path, so it can't be saved in
// place until it has been saved under a name.
std::shared_ptr<Setup> Setup::cloneWithInfoTid(uint16_t tid) const {
    Log::writeInfo("SetupModel: clone");
    const std::shared_ptr<Setup> setup(new Setup(OpenMode::File));
    const Velmora5::Session& copy = setup->store.session();
    if (!VM5_copyItem(store.session().root(), copy.root())) throw VelmoraError(copy);
    // The type must change before identify, which derives the kind of the setup from it.
    if (tid != infoItemTid && VM5_changeTid(Velmora5::getItemAt(copy.root(), infoItemTid, 0), tid))
        throw VelmoraError(copy);
    setup->identify();
    setup->load();
    return setup;
}

Setup::~Setup() {
    // This takes the history out of the store and ends listening to it while both still exist.
    setHistory(nullptr);
    store.removeListener(this);
    parts.clear();
    checkModel.reset();
    // There is no root if opening failed before loadNodes, for example because the file holds no
    // valid setup.
    if (root) root->expire();
}

void Setup::identify() {
    Log::writeInfo("SetupModel: validate");
    const ItemHandle storeRoot = store.session().root();
    infoItemTid = findInfoItemTid(storeRoot);
    if (infoItemTid == 0)
        throw InvalidSetupFileException(
            translate("%0 does not contain a valid %1 setup.").arg(getFileName()).arg(quor::product::name));
    // Live checks are for setups of displays only. Screen packages, locked setups and previews go
    // without them.
    checkModel->setLive(openMode != OpenMode::Preview && getSetupKind() == Kind::Display);
    const ItemHandle info = Velmora5::getItemAt(storeRoot, infoItemTid, 0);
    displayType = &displayTypeInfo(settleDisplayType(info, filePath, *checkModel));
}

void Setup::load() {
    Log::writeInfo("SetupModel: init");
    beginInsert();
    {
        const EditState::Scope loading(edit, SetupActivity::Loading);
        runSetupStages(*this, SetupStage::SavedUnits, SetupStage::ScreenGraphics);
        // An upgrade changes the store directly, so it must be finished before loadNodes builds
        // the nodes from the store.
        requireCompatibility();
        loadNodes();
        if (openMode != OpenMode::Preview) upgradeNodes();
        runSetupStages(*this, SetupStage::UnitPreferences, SetupStage::LapTiming);
        if (checkModel->isLive()) runFirstChecks();
    }
    // The setup isn't marked as initialized yet, so this end delivers the events but starts
    // neither the repair of references nor the checks.
    endInsert();
    // What loading adds to a new setup is not a fix, so the setup starts without unsaved changes.
    if (openMode == OpenMode::New) hasAutomaticFixes = false;
    savedChangeCount = hasAutomaticFixes ? 0 : getChangeCount(); // no state has the revision 0
    if (openMode != OpenMode::Preview) store.addListener(this);
    initialized = true;
    Log::writeInfo("SetupModel: initialized");
}

// A preview is not upgraded, so it is refused if its version is too new. Other setups are upgraded
// in the store, except locked ones, and canSaveInPlace is false from then on.
void Setup::requireCompatibility() {
    const ItemHandle info = Velmora5::getItemAt(store.session().root(), infoItemTid, 0);
    if (openMode == OpenMode::Preview) {
        if (getCompatibilityVersion(info) > latestCompatibilityVersion)
            throw IncompatibleSetupFileException(
                translate("Setup not compatible with this version of %0").arg(quor::product::name));
    } else if (getSetupKind() != Kind::Locked && upgradeSetup(info, *checkModel)) {
        isUpgraded = true;
        hasAutomaticFixes = true;
    }
}

void Setup::loadNodes() {
    Log::writeInfo("SetupModel: loadNodeStructure");
    root = new SetupItem(*this, nullptr, 0, store.session().root());
    root->load();
    infoItem = root->itemAt(infoItemTid, 0);

    protectionLatched = isCanPortProtected(*this, modelCanPort);

    Log::writeInfo("SetupModel: loadVersion");
    editorVersion = quor::parseVersion(infoItem->getString(VID_EDITOR_VERSION));
}

void Setup::upgradeNodes() {
    if (!displayType->keepsFontTables) {
        Log::writeInfo("SetupModel: Remove font tables");
        removeFontTables();
    }
    Log::writeInfo("SetupModel: Fix gauge group references");
    upgradeGroupReferences(*this);
}

void Setup::removeFontTables() {
    // Returns early so that a setup without font tables isn't marked as fixed, which would make it
    // count as changed.
    if (infoItem->itemCount(TID_FONT_TABLE) == 0) return;
    infoItem->deleteItems(TID_FONT_TABLE);
    hasAutomaticFixes = true;
    if (checkModel->isLive())
        checkModel->addAdhocInfo(translate("Removed unneccessary font tables to reduce file size."));
}

void Setup::runFirstChecks() {
    Log::writeInfo("SetupModel: Run startup setup checks");
    runStartupChecks(*checkModel);
    // The checks may have added the speed input that lap timing uses.
    runSetupStages(*this, SetupStage::LapTiming, SetupStage::LapTiming);
    // Only changes by the orphan and gauge checks are measured here. The startup checks ran before
    // and don't count.
    const uint64_t before = getChangeCount();
    Log::writeInfo("SetupModel: Run orphan checks");
    runOrphanChecks(*checkModel);
    Log::writeInfo("SetupModel: Run gauge checks");
    runSetupCheck(*checkModel, SetupCheckKind::Gauges);
    if (getChangeCount() != before) hasAutomaticFixes = true;
}

// ---- Its items

Setup::Kind Setup::getSetupKind() const {
    if (infoItemTid == TID_SCREEN_PAGES) return Kind::ScreenPackage;
    return infoItemTid == TID_SETUP ? Kind::Locked : Kind::Display;
}

RCPtr<SetupGroup> Setup::getGroup(uint16_t tid) {
    return root->getGroup(tid);
}

RCPtr<SetupItem> Setup::getItemOfHandle(ItemHandle item) const {
    // Handles of another store, or of items that were taken out of the tree, are refused before
    // the node pointer in the item is read, as it would not lead to a node of this setup.
    if (!item || VM5_getItemSession(item) != store.session().handle() || VM5_isItemDetached(item))
        return nullptr;
    return static_cast<SetupItem*>(VM5_getClientPtr(item));
}

std::vector<uint16_t> Setup::getLoggerTypeList() const {
    std::vector<uint16_t> types = root->getTypeList();
    std::erase_if(types,
                  [&](uint16_t tid) { return std::ranges::find(loggerTids, tid) == std::end(loggerTids); });
    return types;
}

RCPtr<SetupItem> Setup::findChannelItem(const quor::String& name) const {
    // If both items have a channel of this name, the one of EQUIP_EMS wins.
    for (const RCPtr<SetupItem>& owner : {root->itemAt(EQUIP_EMS, 0), infoItem}) {
        if (!owner) continue;
        if (RCPtr<SetupItem> channel = owner->findLocalUtf8(TID_OUTPUT, VID_NAME, name.toUtf8()))
            return channel;
    }
    return nullptr;
}

RCPtr<SetupItem> Setup::getMenuChannelItem() const {
    const RCPtr<SetupItem> sensor = infoItem->itemAt(TID_MENU_SSR, 0);
    if (!sensor) return nullptr;
    // References point from a channel to the sensor, so the channel is found backwards, through
    // the parents of the sensor's referrers. The first parent that is a TID_OUTPUT is returned.
    for (const RCPtr<SetupItem>& reference : sensor->getReferrers())
        if (const RCPtr<SetupItem> owner = reference->getParent(); owner->getTid() == TID_OUTPUT)
            return owner;
    return nullptr;
}

RCPtr<SetupItem> Setup::getEventManagerItem() const {
    return infoItem->findLocalUtf8(TID_OUTPUT, VID_NAME, "EVENT MGR");
}

const std::shared_ptr<Setup>& Setup::getDefaultSetup() {
    // The default setup is made at the first call and then kept. Its mark makes beginUndoMacro
    // throw, which protects it from edits.
    if (defaultSetup) return defaultSetup;
    Log::writeInfo("Creating default setup for comparisons");
    defaultSetup = createNew(displayType->id);
    defaultSetup->isForComparison = true;
    return defaultSetup;
}

// ---- Its file

quor::String Setup::getFileName() const {
    return quor::fileName(filePath);
}

bool Setup::canSaveInPlace() const {
    return !filePath.empty() && !isUpgraded && !needsFileExtension(*this, filePath);
}

void Setup::clearFilePath() {
    filePath.clear();
    // No state has the count 0, so the setup counts as unsaved until it is written to a new file.
    savedChangeCount = 0;
    labelName(*this, filePath);
}

void Setup::save() {
    if (!canSaveInPlace()) throw quor::Exception(translate("File must be renamed."));
    saveAs(filePath);
}

void Setup::saveAs(const quor::String& path) {
    // If preparing or writing fails, noteSaved isn't reached, and the setup keeps its path and its
    // unsaved state.
    PreparedSetupFile file(*this, path);
    file.write();
    noteSaved(file);
}

void Setup::noteSaved(const PreparedSetupFile& file) {
    // The labels were taken back after the preparation, so they are written again now that the
    // file exists.
    labelFile(*this, file.path);
    filePath = file.path;
    isUpgraded = false;
    // This is the count at the time of the preparation, so a change made since then still counts
    // as unsaved.
    savedChangeCount = file.changeCount;
    fileStamp = file.stamp;
    attach(std::make_shared<SetupFileDigest>(file.digest));
}

PreparedSetupFile::PreparedSetupFile(Setup& setup, const quor::String& path) : path(path) {
    requireFittingName(setup, path);
    const RCPtr<SetupItem> page = getPageItem(setup, PAGE_ALL_SCREENS);
    // Both old labels are kept before labelFile replaces them. They return when the constructor
    // ends, even by an exception, as the file isn't written yet at that point.
    const ValueForAMoment version(setup.getInfoItem()->storeItem(), VID_EDITOR_VERSION);
    const ValueForAMoment name(page ? page->storeItem() : nullptr, VID_LOCAL_FILENAME);
    labelFile(setup, path);
    contents = contentsForFile(setup);
    digest = quor::toHex(quor::Md5::of({contents.data(), contents.size()}));
    // Read after contentsForFile, as the preparation can change the setup itself.
    changeCount = setup.getChangeCount();
}

// The setup itself can be used only if a macro can be opened to undo the preparation. Without a
// history, during a replay or within an open update, a clone is prepared instead.
std::vector<char> contentsOfCopy(const Setup& setup) {
    quor::CommandHistory* const history = setup.getUndoHistory();
    // Cloning a large setup takes seconds, so the setup itself is prepared if possible, and then restored.
    if (!history || !setup.allowsSteps() || setup.isInserting()) return contentsForFile(*setup.clone());
    // The preparation writes this value past the history, so cancelling the macro doesn't bring it
    // back. Declared first, it is destroyed last, and the value returns after the macro was
    // cancelled.
    const ValueForAMoment version(setup.getInfoItem()->storeItem(), VID_COMPATIBILITY_VERSION);
    const StepForAMoment preparation(*history);
    return prepareContents(setup.getRoot()->getSetup());
}

void Setup::saveCopy(const quor::String& path) const {
    writeSetupFile(contentsOfCopy(*this), path);
}

void Setup::close() {
    // The nodes refer to items of the session, so they expire before it closes.
    root->expire();
    store.session().close();
    filePath.clear();
    savedChangeCount = getChangeCount();
}

// ---- Changes

VelmoraUndoProxy& Setup::changeStore() {
    // A recorded change should belong to a macro. A missing macro is only logged, and the change
    // goes ahead.
    if (history && edit.allowsSteps() && !history->isMacroOpen())
        Log::write(quor::logging::Level::Warning, "Active undo macro expected");
    return store;
}

void Setup::raise(const SetupNodeEvent& event) {
    constexpr uint32_t mostRounds = 128;
    // Listeners may answer an event with changes that raise more events, and each such round is
    // one level deeper. Beyond 128 levels they are taken to go on forever, and the program stops.
    if (edit.depth(SetupActivity::Telling) > mostRounds) stopRunawayEvents();
    checkModel->noteChange(event);
    // Within an update, events wait for its end. Outside of one, the node is told at once.
    if (isInserting())
        events.add(event);
    else
        event.getNode().notify(event);
}

RCPtr<SetupItem> Setup::replayedItem(const ItemPath& path) {
    return getItemOfHandle(path.find(store.session().root()));
}

// This method and the three below bring the nodes in line with changes that the store replays. The
// store names items by paths, and a path that leads to no node is skipped.
void Setup::valueChanged(const ItemPath& item, uint16_t) {
    if (const RCPtr<SetupItem> node = replayedItem(item)) node->raiseValueChanged();
}

void Setup::itemsRemoved(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) {
    if (const RCPtr<SetupItem> node = replayedItem(parent)) node->getGroup(tid)->mirrorRemoved(first, last);
}

void Setup::itemsInserted(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) {
    if (const RCPtr<SetupItem> node = replayedItem(parent)) node->getGroup(tid)->mirrorInserted(first, last);
}

void Setup::itemMoved(const ItemPath& parent, uint16_t tid, uint32_t from, uint32_t to) {
    if (const RCPtr<SetupItem> node = replayedItem(parent)) node->getGroup(tid)->mirrorMoved(from, to);
}

void Setup::notifyScopeEnded() {
    endReplay();
}

void Setup::endReplay() {
    // An inner end only lowers the depth. The outermost one is marked as a replay, so that
    // endInsert doesn't repair references in a state that the history has just restored.
    if (edit.depth(SetupActivity::Changing) > 1) return endInsert();
    const EditState::Scope replay(edit, SetupActivity::Replaying);
    endInsert();
}

// ---- Undo

quor::CommandHistory& Setup::keepHistory() {
    if (!history) setHistory(std::make_unique<quor::CommandHistory>());
    return *history;
}

void Setup::setHistory(std::unique_ptr<quor::CommandHistory> newHistory) {
    if (history) history->removeListener(this);
    // The store gets the new handler while the old history still exists, as the assignment below
    // destroys it.
    store.setUndoHandler(newHistory.get());
    history = std::move(newHistory);
    if (!history) return;
    history->addListener(this);
    labelAutomaticFixes();
}

void Setup::requireSteps(const char* message) const {
    if (!allowsSteps()) throw quor::InternalException(translate(message));
}

void Setup::beginUndoMacro(std::unique_ptr<quor::MacroCommand> macro) {
    if (isForComparison) throw quor::EditingNotAllowedError();
    requireSteps("Undo is currently executing commands - cannot begin an undo macro");
    // The macro is opened first. If this throws, no update is left open, and changes by listeners
    // that hear of the update already belong to the macro.
    if (history) history->beginMacro(std::move(macro));
    beginInsert();
}

bool Setup::openPriorUndoMacro() {
    requireSteps("Undo is currently executing commands - cannot begin an undo macro");
    // After a result of false no update was begun, so the caller must not end one.
    if (!history || !history->openPriorUndoMacro()) return false;
    beginInsert();
    return true;
}

void Setup::endUndoMacro(const quor::String& name) {
    // Changes by listeners belong to the step as well. If a listener throws, the step ends nevertheless.
    std::exception_ptr failure;
    try {
        endInsert();
    } catch (...) {
        failure = std::current_exception();
    }
    requireSteps("Undo is currently executing commands - cannot end an undo macro");
    if (history && name.empty())
        history->endMacro();
    else if (history)
        history->endMacro(name);
    if (failure) std::rethrow_exception(failure);
}

void Setup::cancelUndoMacro() {
    if (!history) return endInsert(); // nothing can be undone without a history
    std::exception_ptr failure;
    try {
        // The history restores the items before endReplay delivers the events, so listeners see
        // the restored state. The update is ended even if this fails, as its begin would otherwise
        // have no end.
        history->cancelMacro();
    } catch (...) {
        failure = std::current_exception();
    }
    endReplay();
    if (failure) std::rethrow_exception(failure);
}

void Setup::beginNoUndo() {
    // Calls can be nested. Only the outermost begin stops the recording, and only the matching end
    // starts it again.
    if (edit.begin(SetupActivity::Unrecorded)) store.setRecording(false);
}

void Setup::endNoUndo() {
    if (edit.end(SetupActivity::Unrecorded)) store.setRecording(true);
}

void Setup::foldIntoBaseState() {
    // Only a single step is folded. Clearing the history makes its changes part of the initial
    // state, so they can no longer be undone.
    if (getUndoPosition() != 1) return;
    hasAutomaticFixes = true;
    history->clear();
    labelAutomaticFixes();
}

void Setup::labelAutomaticFixes() const {
    if (hasAutomaticFixes && openMode != OpenMode::New)
        history->setInitialStateText(translate("Automatic Fixes Applied"));
}

// ---- Events

void Setup::addUpdateListener(SetupUpdateListener* listener) {
    if (!updateListeners.contains(listener)) updateListeners.add(listener);
}

void Setup::beginInsert() {
    if (edit.begin(SetupActivity::Changing)) updateListeners.call(&SetupUpdateListener::onBeginUpdate);
}

void Setup::endInsert() {
    if (!isInserting()) throw quor::InternalException("SetupModel beginInsert/endInsert mismatch");
    // The depth is still 1 during the repair below, so the changes it makes are nested in this
    // update, and their events are delivered with the others.
    const bool isOutermost = edit.depth(SetupActivity::Changing) == 1;
    // Repairs references before listeners are notified, as listeners must not find references to removed
    // items.
    if (isOutermost && initialized && !isReplaying() && checkModel->isLive() && events.hasItemRemoval())
        runSetupCheck(*checkModel, SetupCheckKind::References);
    if (!edit.end(SetupActivity::Changing)) return;

    std::exception_ptr failure;
    try {
        flushNodeEvents();
    } catch (...) {
        failure = std::current_exception(); // listeners are still notified of the end
    }
    // Changes by listeners belong to the update whose events are being delivered.
    const bool isChange = !edit.has(SetupActivity::Telling) && std::exchange(hadEvents, false);
    // During a delivery, the flag hadEvents is not cleared and isChange is false, so the end
    // outside the delivery is the one that reports the change and runs the checks.
    updateListeners.call(&SetupUpdateListener::onEndUpdate, isChange);
    if (failure) std::rethrow_exception(failure);
    if (isChange && initialized && checkModel->isLive()) runChecks();
}

void Setup::flushNodeEvents() {
    if (events.isEmpty()) return;
    {
        const EditState::Scope telling(edit, SetupActivity::Telling);
        hadEvents = true;
        // An update is open during the delivery, so that events raised by listeners are collected
        // for the next round.
        beginInsert();
        try {
            events.deliverAll();
        } catch (...) {
            endInsert();
            throw;
        }
        // If this is the outermost end, it delivers the events that listeners have raised, in a
        // nested call of this method. This is how the depth that raise limits grows.
        endInsert();
    }
    eventsTold.emit();
}

void Setup::runChecks() {
    // Repairs by a check end an update of their own, which calls this method again. That call only
    // leaves the flag, and the loop of the outer call then runs another round.
    needsCheck = true;
    if (edit.has(SetupActivity::Checking)) return;
    const EditState::Scope checking(edit, SetupActivity::Checking);
    // Repairs of one check may concern another one, so the checks run again. The limit stops two checks that
    // undo each other's repairs.
    constexpr int mostRounds = 8;
    // If the first round repairs something, the flag is set again and a second round follows. A
    // round without changes leaves it cleared, which ends the loop.
    for (int round = 0; round < mostRounds && std::exchange(needsCheck, false); ++round) {
        const SetupUndoScope scope(*this, SetupUndoScope::Mode::Amend);
        runCommonChecks(*checkModel);
        runSetupCheck(*checkModel, SetupCheckKind::Gauges);
    }
    checkModel->endChecks();
}

void Setup::stopRunawayEvents() const {
    Log::writeError("FATAL ERROR: SetupModel::checkNotificationDepth(): Notification depth exceeded limit");
    // The program is about to abort, which runs no destructors, so the log is written out now.
    Log::flush();
    quor::String message;
    try {
        const quor::String path = backupPath(*this);
        // The store is written as it is. The usual preparation would change the setup and raise
        // more events.
        writeSetupFile(store.session(), path, platform::Links::Replace);
        message =
            translate("An internal error occurred.\n\nA backup of your setup was saved to:\n%0").arg(path);
    } catch (const std::exception& failure) {
        message = translate("An internal error occurred.\n\nNo backup of your setup could be saved:\n%0")
                      .arg(failure.what());
    }
    showErrorMessageBox(message);
    std::abort();
}
