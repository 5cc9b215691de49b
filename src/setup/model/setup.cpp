#include "setup/model/setup.h"

#include <exception>
#include <utility>

#include "framework/base/log.h"
#include "framework/base/translate.h"
#include "framework/models/command.h"
#include "framework/models/command_history.h"
#include "setup/checks/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/store/store_items.h"

using quor::RCPtr;
using Velmora5::ItemHandle;

namespace {

constexpr uint16_t infoItemTid = EQUIP_JW24;

/// Counts as long as it lives.
class DepthScope {
  public:
    explicit DepthScope(uint32_t& depth) : depth(depth) { ++depth; }
    DepthScope(const DepthScope&) = delete;
    DepthScope& operator=(const DepthScope&) = delete;
    ~DepthScope() { --depth; }

  private:
    uint32_t& depth;
};

} // namespace

// ---- Making and loading

Setup::Setup(uint16_t type, OpenMode mode) : displayType(&displayTypeInfo(type)), openMode(mode) {
    checkModel = std::make_unique<SetupCheckModel>(*this);
    const ItemHandle info = Velmora5::appendItem(store.session().root(), infoItemTid);
    Velmora5::setValueT<uint16_t>(info, VID_DISPLAY_TYPE, type);
}

std::shared_ptr<Setup> Setup::createNew(uint16_t displayType, OpenMode mode) {
    const std::shared_ptr<Setup> setup(new Setup(displayType, mode));
    runSetupStages(*setup, SetupStage::PredefinedChannels, SetupStage::PredefinedChannels);
    setup->load();
    return setup;
}

Setup::~Setup() {
    if (history) history->removeListener(this);
    store.removeListener(this);
    parts.clear();
    checkModel.reset();
    if (root) root->expire();
}

void Setup::load() {
    beginInsert();
    {
        const DepthScope quiet(quietDepth);
        runSetupStages(*this, SetupStage::ScreenGraphics, SetupStage::ScreenGraphics);
        quor::logging::Log::writeInfo("SetupModel: loadNodeStructure");
        loadNodes();
        runSetupStages(*this, SetupStage::ChannelModel, SetupStage::Tags);
    }
    endInsert();
    savedChangeCount = getChangeCount();
    if (openMode != OpenMode::Preview) store.addListener(this);
    initialized = true;
    quor::logging::Log::writeInfo("SetupModel: initialized");
}

void Setup::loadNodes() {
    root = new SetupItem(*this, nullptr, 0, store.session().root());
    root->load();
    infoItem = root->itemAt(infoItemTid, 0);
}

RCPtr<SetupGroup> Setup::getGroup(uint16_t tid) {
    return root->getGroup(tid);
}

RCPtr<SetupItem> Setup::getItemOfHandle(ItemHandle item) const {
    if (!item || VM5_getItemSession(item) != store.session().handle() || VM5_isItemDetached(item))
        return nullptr;
    return static_cast<SetupItem*>(VM5_getClientPtr(item));
}

// ---- Changes

VelmoraUndoProxy& Setup::changeStore() {
    if (history && quietDepth == 0 && noUndoDepth == 0 && !history->isMacroOpen())
        quor::logging::Log::write(quor::logging::Level::Warning, "Active undo macro expected");
    return store;
}

void Setup::raise(const SetupNodeEvent& event) {
    if (isInserting())
        events.add(event);
    else
        event.getNode().notify(event);
}

RCPtr<SetupItem> Setup::itemAtPath(const ItemPath& path) const {
    return getItemOfHandle(path.find(store.session().root()));
}

void Setup::valueChanged(const ItemPath& item, uint16_t) {
    if (const RCPtr<SetupItem> node = itemAtPath(item)) node->raiseValueChanged();
}

void Setup::itemsRemoved(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) {
    if (const RCPtr<SetupItem> node = itemAtPath(parent)) node->getGroup(tid)->mirrorRemoved(first, last);
}

void Setup::itemsInserted(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) {
    if (const RCPtr<SetupItem> node = itemAtPath(parent)) node->getGroup(tid)->mirrorInserted(first, last);
}

void Setup::itemMoved(const ItemPath& parent, uint16_t tid, uint32_t from, uint32_t to) {
    if (const RCPtr<SetupItem> node = itemAtPath(parent)) node->getGroup(tid)->mirrorMoved(from, to);
}

// ---- Undo

void Setup::setUndoHandler(quor::UndoHandler* newHistory) {
    if (history) history->removeListener(this);
    history = newHistory;
    store.setUndoHandler(newHistory);
    if (history) history->addListener(this);
}

bool Setup::isUndoExecuting() const {
    return quietDepth > 0 || noUndoDepth > 0 || (history && history->isExecuting());
}

int Setup::getUndoPosition() const {
    return history ? static_cast<int>(history->position()) : -1;
}

void Setup::requireNoReplay(const char* message) const {
    if (isUndoExecuting()) throw quor::InternalException(quor::translate(message));
}

void Setup::beginUndoMacro(std::unique_ptr<quor::MacroCommand> macro) {
    requireNoReplay("Undo is currently executing commands - cannot begin an undo macro");
    beginInsert();
    if (history) history->beginMacro(std::move(macro));
}

bool Setup::openPriorUndoMacro() {
    requireNoReplay("Undo is currently executing commands - cannot begin an undo macro");
    if (!history || !history->openPriorUndoMacro()) return false;
    beginInsert();
    return true;
}

void Setup::endUndoMacro(const quor::String& name) {
    // Listeners may change the setup too: that belongs to the step. If one fails, the step ends all the same.
    std::exception_ptr failure;
    try {
        endInsert();
    } catch (...) {
        failure = std::current_exception();
    }
    requireNoReplay("Undo is currently executing commands - cannot end an undo macro");
    if (history && name.empty())
        history->endMacro();
    else if (history)
        history->endMacro(name);
    if (failure) std::rethrow_exception(failure);
}

void Setup::cancelUndoMacro() {
    if (history) history->cancelMacro();
    endInsert();
}

void Setup::beginNoUndo() {
    if (noUndoDepth++ == 0) store.setRecording(false);
}

void Setup::endNoUndo() {
    if (--noUndoDepth == 0) store.setRecording(true);
}

void Setup::foldIntoBaseState() {
    if (getUndoPosition() != 1) return;
    history->clear();
    if (auto* const steps = dynamic_cast<quor::CommandHistory*>(history); steps && openMode != OpenMode::New)
        steps->setInitialStateText(quor::translate("Automatic Fixes Applied"));
}

// ---- Events

void Setup::addUpdateListener(SetupUpdateListener* listener) {
    if (!updateListeners.contains(listener)) updateListeners.add(listener);
}

void Setup::beginInsert() {
    if (insertDepth++ == 0) updateListeners.call(&SetupUpdateListener::onBeginUpdate);
}

void Setup::endInsert() {
    if (!isInserting()) throw quor::InternalException("SetupModel beginInsert/endInsert mismatch");
    if (--insertDepth > 0) return;
    {
        const DepthScope ending(endDepth);
        flushNodeEvents();
    }
    const bool isOutermost = endDepth == 0;
    updateListeners.call(&SetupUpdateListener::onEndUpdate, isOutermost && std::exchange(hadEvents, false));
}

void Setup::flushNodeEvents() {
    if (events.isEmpty()) return;
    const DepthScope quiet(quietDepth);
    hadEvents = true;
    beginInsert();
    try {
        events.deliverAll();
    } catch (...) {
        endInsert();
        throw;
    }
    endInsert();
}
