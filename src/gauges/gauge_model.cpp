/*
 * Builds a tree of gauges from the flat item list of a page and presents it to views. Events from
 * the setup only mark the tree as stale; onEndUpdate() then lets catchUp() repair tree and bounds,
 * and a later pass through it reaches tellChanges(), which informs the views. Gauges queue their
 * refreshes for that same step. Items and gauges are linked through gaugesByItem, so a gauge
 * survives a rebuild of the tree as long as its item does, while reload() replaces them all.
 */
#include "gauges/gauge_model.h"

#include <algorithm>
#include <tuple>
#include <unordered_set>

#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "framework/models/message_log.h"
#include "framework/services/work_pauses.h"
#include "gauges/gauge_group.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_property_set.h"
#include "gauges/gauge_renderer.h"
#include "gauges/gauge_selection.h"
#include "gauges/unknown_gauge.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_node_event.h"
#include "setup/store/item_uuid.h"

using quor::ModelIndex;
using quor::ModelSelection;
using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

/// The part of a row's index that identifies the row's group.
struct GaugeModelPrivate : quor::ModelPrivate {
    explicit GaugeModelPrivate(GaugeGroup& group) : group(&group) {}

    const quor::GuardedPtr<GaugeGroup> group;
};

GaugeGroup* groupAbove(const ModelIndex& index) {
    const auto* const node = dynamic_cast<const GaugeModelPrivate*>(index.node());
    return node && node->group && node->group->isValid() ? node->group.get() : nullptr;
}

// Lists a group before its members, in drawing order. readTree() relies on this for the depths and
// for retiring members before their groups.
void collectGauges(const GaugeGroup& group, GaugeList& all) {
    for (const auto& member : group.children()) {
        all.push_back(member);
        if (const GaugeGroup* const inner = member->asGroup()) collectGauges(*inner, all);
    }
}

} // namespace

GaugeModel::GaugeModel(GaugePage& page)
    : ownPage(page), setup(page.getSetup()), items(page.item()->getGroup(TID_GAUGE)) {
    rootGroup = std::make_shared<GaugeRoot>(*this);
    items->addListener(this);
    setup.addUpdateListener(this);
}

GaugeModel::~GaugeModel() {
    ownSelection.reset();
    items->removeListener(this);
    setup.removeUpdateListener(this);
    for (const auto& [item, gauge] : gaugesByItem) gauge->retire();
    rootGroup->retire();
}

GaugeSelection& GaugeModel::gaugeSelection() {
    if (!ownSelection) ownSelection = std::make_unique<GaugeSelection>(*this);
    return *ownSelection;
}

bool GaugeModel::isAnimated() const {
    return rootGroup->isAnimated();
}

void GaugeModel::drawPage(GaugeRenderer& renderer) const {
    rootGroup->draw(renderer);
    if (!renderer.isPreview()) rootGroup->drawOverlay(renderer);
    renderer.setOrigin({0, 0});
}

// ---- Loading

void GaugeModel::reload() {
    const GaugeUpdateScope update(setup);
    const quor::ValueScope loading(isLoading, true);
    // Must be taken while the tree is whole, since allGauges() walks down from the root.
    const GaugeList former = allGauges();
    notifyStructureChanging();
    setChildren(*rootGroup, {});
    // Takes the old gauges out of gaugesByItem, so that readTree() creates new ones for the items.
    // Clearing failedItems gives the items that failed another chance.
    retire(former);
    failedItems.clear();
    readTree();
    rootGroup->recalculateAll();
    // The work is done here already; flags left set would make the end of the update scope repeat
    // it.
    hasStaleTree = hasStaleBounds = false;
}

void GaugeModel::readTree() {
    GaugeList gone = allGauges();
    std::erase_if(gone, std::mem_fn(&Gauge::isValid));
    std::ranges::reverse(gone);
    std::erase_if(failedItems, [](const auto& entry) { return !entry.second->isValid(); });

    groupsByUuid.clear();
    GaugeList all;
    std::unordered_map<const GaugeGroup*, GaugeList> children;
    for (const RCPtr<SetupItem>& item : items->items()) {
        std::shared_ptr<Gauge> gauge = findGaugeByItem(*item);
        if (!gauge) gauge = loadGaugeItem(item);
        quor::WorkPauses::pause();
        if (!gauge) continue;
        children[&findParentGroup(*gauge)].push_back(gauge);
        all.push_back(gauge);
    }

    // Looking up a group without members adds an empty list, so a group that has lost its last
    // member is emptied too.
    setChildren(*rootGroup, std::move(children[rootGroup.get()]));
    for (const auto& gauge : all)
        if (GaugeGroup* const group = gauge->asGroup()) setChildren(*group, std::move(children[group]));
    // Depths follow the drawing order: a group with two members and a gauge behind it get 0, 1, 2
    // and 3.
    for (int depth = 0; const auto& gauge : allGauges()) gauge->depth = depth++;
    retire(gone);
}

std::shared_ptr<Gauge> GaugeModel::loadGaugeItem(const RCPtr<SetupItem>& item) {
    const std::optional<uint16_t> code = item->getValueTP<uint16_t>(VID_GAUGE);
    if (!item->isValid() || !code || !isGaugeCode(*code) || failedItems.contains(item.get())) return nullptr;
    std::shared_ptr<Gauge> gauge;
    try {
        // Comes before the gauge is made, as findParentGroup() registers a group by its UUID and
        // the gauges behind it look for that.
        if (code == GAUGE_GROUP) identifyGroup(*item);
        const GaugeType::Maker make = makerOf(*code);
        gauge = make ? make(*this, item, *code) : std::make_shared<UnknownGauge>(*this, item, *code);
        gauge->reloadFromItem();
    } catch (const quor::Exception& failure) {
        if (gauge) gauge->retire();
        // Keeps the error from being logged at every readTree(). The map also holds a reference to
        // the item, so its address, the key, can't be reused by another item meanwhile.
        failedItems.emplace(item.get(), item);
        appLogError(translate("Failed to load Gauge %0 on page %1 due to error: %2")
                        .arg(item->indexInGroup())
                        .arg(ownPage.number())
                        .arg(failure.message()));
        return nullptr;
    }
    usedNames.insert({gauge->name(), item->getString(VID_NAME)});
    gaugesByItem.emplace(item.get(), gauge);
    return gauge;
}

// Returns the UUID of the gauge's group. The reference itself may lead to a group on another page.
quor::Uuid GaugeModel::referencedUuid(const SetupItem& gauge) {
    const RCPtr<SetupItem> holder = gauge.itemAt(TID_XREF, 0);
    const RCPtr<SetupItem> reference = holder ? holder->findReferenceItem(RID_PARENT_GROUP) : nullptr;
    return reference ? reference->getUuid() : quor::Uuid();
}

// Gives a group without a UUID a new one, but leaves a nil UUID in place and only warns: such a
// group can't be found by its members, which then go to the root.
void GaugeModel::identifyGroup(SetupItem& item) {
    if (item.hasValue(VID_UUID_STR)) {
        if (item.getUuid().isNil())
            appLogWarning(translate("Group with null UUID detected on page %0").arg(ownPage.number()));
    } else if (!setup.isReplaying()) {
        const SetupUndoScope step(setup, SetupUndoScope::Mode::Amend);
        item.setUtf8(VID_UUID_STR, newUuidText());
    }
}

GaugeGroup& GaugeModel::findParentGroup(Gauge& gauge) {
    // Only groups that come earlier in the list are known, so that no group can become its own member.
    const auto found = groupsByUuid.find(referencedUuid(*gauge.item()));
    // Outermost groups have the nesting 1, groups in them 2, and so on. A gauge whose group lies
    // deeper than deepestNesting goes to the root, and if it is a group itself, counting starts at
    // 1 again.
    const bool isFound = found != groupsByUuid.end() && found->second.group &&
                         found->second.group->isValid() && found->second.nesting <= deepestNesting;
    GaugeGroup& parent = isFound ? *found->second.group : *rootGroup;
    const int nesting = isFound ? found->second.nesting + 1 : 1;
    if (GaugeGroup* const group = gauge.asGroup())
        if (const quor::Uuid uuid = group->item()->getUuid(); !uuid.isNil())
            groupsByUuid[uuid] = {group, nesting};
    return parent;
}

void GaugeModel::setChildren(GaugeGroup& group, GaugeList children) {
    // Compares the pointers and their order. An equal list leaves views and bounds alone, so a
    // readTree() that finds the same structure causes no rebuild.
    if (group.children() == children) return;
    notifyStructureChanging();
    group.setChildren(std::move(children));
    hasStaleBounds = true;
}

void GaugeModel::appendGauge(const std::shared_ptr<Gauge>& gauge, GaugeGroup& group) {
    notifyStructureChanging();
    gauge->depth = gauge->item()->indexInGroup();
    group.appendChild(gauge);
    group.queuePropertyRebuild();
    hasStaleBounds = true;
}

// Tells listeners only after all the gauges are retired, so that one that calls back finds none of
// them through gaugesByItem.
void GaugeModel::retire(const GaugeList& gauges) {
    for (const auto& gauge : gauges) {
        gaugesByItem.erase(gauge->item().get());
        gauge->retire();
        if (GaugeGroup* const group = gauge->asGroup()) group->members.clear();
    }
    for (const auto& gauge : gauges) gaugeRemoved.emit(gauge.get());
}

String GaugeModel::reserveName(const String& base) {
    String name = base;
    // Inserting tests and reserves in one step. With "Dial" and "Dial1" taken, the loop ends at
    // "Dial2".
    for (int number = 1; !usedNames.insert(name).second; ++number) name = base + quor::formatInteger(number);
    return name;
}

// ---- Updates

bool GaugeModel::mayWrite() const {
    return !isLoading && !setup.isReplaying();
}

void GaugeModel::onNodeEvent(const SetupNodeEvent& event) {
    const GaugeUpdateScope update(setup);
    const SetupNode& node = event.getNode();
    const RCPtr<SetupItem> above = node.getParent();
    // Group membership is stored in a reference below the gauge's item, so changes to it arrive as
    // events of that holder or of its children.
    const bool isMembership = node.getTid() == TID_XREF || (above && above->getTid() == TID_XREF);
    // An item may be added without a type, and get it later.
    const bool isStranger = event.has(SetupNodeEvent::Item) && node.getTid() == TID_GAUGE &&
                            !gaugesByItem.contains(event.getItem().get());
    if (&node == items.get() || isMembership || isStranger) hasStaleTree = true;
}

// May run several times for one update. A pass that finds stale flags repairs the tree and bounds,
// and the pass started by the end of the scope then finds the flags cleared and tells the changes.
void GaugeModel::onEndUpdate(bool hadEvents) {
    if (setup.isInserting()) return;
    if (hadEvents && !setup.isBatch()) followUnits();
    if (hasStaleTree || hasStaleBounds) {
        // The end of this scope calls this function again.
        const GaugeUpdateScope update(setup);
        catchUp();
    } else {
        tellChanges();
    }
}

void GaugeModel::followUnits() {
    // Without the flag, queueGaugeRefresh() would call onEndUpdate(), and a readTree() from there
    // could change gaugesByItem during the loop.
    const quor::ValueScope following(isFollowingUnits, true); // holds back the notifications
    for (const auto& [item, gauge] : gaugesByItem) {
        if (!gauge->propertySet || !gauge->isValid()) continue;
        for (const auto& follow : gauge->propertySet->unitFollowers) follow();
    }
}

void GaugeModel::catchUp() {
    // The tree comes first because readTree() can make the bounds stale. Each flag is cleared
    // before its work, so that a change made meanwhile sets it again.
    if (std::exchange(hasStaleTree, false)) readTree();
    if (std::exchange(hasStaleBounds, false)) rootGroup->recalculateAll();
}

void GaugeModel::notifyStructureChanging() {
    if (!std::exchange(hasNewStructure, true)) beginRebuild();
}

void GaugeModel::gaugeChanged(Gauge& gauge) {
    if (!isLoading && !setup.isBatch() && gauge.item()) queueGaugeRefresh(gauge, RefreshRedraw);
}

void GaugeModel::queueGaugeRefresh(Gauge& gauge, int flags) {
    std::shared_ptr<Gauge> shared = gauge.weak_from_this().lock();
    if (!shared) return; // the gauge is still being constructed
    // Each gauge is queued once, and its flags add up: a redraw and a later change of properties
    // become one entry with both. The shared pointer in pendingGauges keeps the gauge, and with it
    // the map's key, alive.
    const auto [entry, isNew] = pendingRefreshes.try_emplace(&gauge, 0);
    entry->second |= flags;
    if (isNew) pendingGauges.push_back(std::move(shared));
    if (!setup.isInserting() && !isFollowingUnits) onEndUpdate(false);
}

void GaugeModel::tellChanges() {
    // Takes the queues away first, so that changes made by listeners start a new round and don't
    // disturb the loops below.
    const GaugeList gauges = std::exchange(pendingGauges, {});
    const auto refreshes = std::exchange(pendingRefreshes, {});
    const bool isRebuilt = std::exchange(hasNewStructure, false);
    const quor::Guard self(this);
    if (isRebuilt) endRebuild();

    // Marks all outdated properties first: a group's properties are made from those of its members.
    for (const auto& gauge : gauges)
        if (refreshes.at(gauge.get()) & RefreshProperties) gauge->outdateProperties();
    GaugeList redrawn;
    for (const auto& gauge : gauges) {
        if (gauge->isValid()) gauge->refreshProperties();
        if (!gauge->isValid() || !(refreshes.at(gauge.get()) & RefreshRedraw)) continue;
        ownPage.onGaugeChanged(*gauge);
        redrawn.push_back(gauge);
    }
    // A listener may have deleted this model. After a rebuild, the rows need no notice of their
    // own.
    if (!self.isAlive() || isRebuilt) return;
    if (const ModelSelection rows = selectionOf(redrawn); !rows.isEmpty()) notifyChangedSelection(rows);
}

// ---- Finding gauges

GaugeList GaugeModel::allGauges() const {
    GaugeList all;
    collectGauges(*rootGroup, all);
    return all;
}

std::shared_ptr<Gauge> GaugeModel::findGaugeByItem(const SetupItem& item) const {
    const auto found = gaugesByItem.find(&item);
    return found == gaugesByItem.end() ? nullptr : found->second;
}

std::shared_ptr<Gauge> GaugeModel::gaugeAt(const ModelIndex& index) const {
    // The null index stands for the root, so rowCount() and index() reach the outermost gauges
    // without a special case.
    if (index.isNull()) return rootGroup;
    const GaugeGroup* const group = groupAbove(index);
    return group ? group->childAt(index.row()) : nullptr;
}

GaugeGroup* GaugeModel::groupAt(const ModelIndex& index) const {
    const std::shared_ptr<Gauge> gauge = gaugeAt(index);
    return gauge ? gauge->asGroup() : nullptr;
}

RCPtr<quor::ModelPrivate> GaugeModel::nodeOf(GaugeGroup& group) {
    // Made once and kept, so that all indexes of the group's members carry the same node.
    if (!group.node) group.node = new GaugeModelPrivate(group);
    return group.node;
}

ModelIndex GaugeModel::indexOf(const Gauge& gauge) const {
    return gauge.parent() ? ModelIndex(gauge.row(), 0, nodeOf(*gauge.parent())) : ModelIndex();
}

std::shared_ptr<Gauge> GaugeModel::gaugeAtPoint(wxPoint point, const ModelIndex& parent) const {
    if (const GaugeGroup* const group = groupAt(parent)) {
        // Goes backwards because later members are drawn on top. A hit inside a nested group
        // returns that group, not its member.
        for (int row = group->childCount(); row-- > 0;)
            if (group->children()[row]->isAt(point)) return group->children()[row];
    }
    return nullptr;
}

std::shared_ptr<Gauge> GaugeModel::previousSibling(const Gauge& gauge) const {
    return gauge.parent() ? gauge.parent()->childAt(gauge.row() - 1) : nullptr;
}

std::shared_ptr<Gauge> GaugeModel::nextSibling(const Gauge& gauge) const {
    return gauge.parent() ? gauge.parent()->childAt(gauge.row() + 1) : nullptr;
}

GaugeList GaugeModel::gaugesOfSelection(const ModelSelection& selection) const {
    GaugeList gauges;
    std::unordered_set<const Gauge*> seen;
    for (const ModelIndex& index : selection) {
        std::shared_ptr<Gauge> gauge = gaugeAt(index);
        // Several cells of one row lead to the same gauge, which is listed once, at its first
        // place in the selection.
        if (gauge && gauge != rootGroup && seen.insert(gauge.get()).second)
            gauges.push_back(std::move(gauge));
    }
    return gauges;
}

ModelSelection GaugeModel::selectionOf(const GaugeList& gauges) const {
    ModelSelection selection;
    for (const auto& gauge : gauges)
        if (gauge->parent()) selection.select(indexOf(*gauge));
    return selection;
}

// Looks for a gauge outside the list with the type, position and name of one inside. Two equal
// gauges that are both in the list don't count.
bool GaugeModel::hasDuplicateOf(const GaugeList& gauges) const {
    const auto lookOf = [](const Gauge& gauge) {
        return std::tuple(gauge.typeNumber(), gauge.position().x, gauge.position().y, gauge.name());
    };
    std::set<std::tuple<uint16_t, int, int, String>> looks;
    for (const auto& gauge : gauges) looks.insert(lookOf(*gauge));
    return std::ranges::any_of(gaugesByItem, [&](const auto& entry) {
        return std::ranges::find(gauges, entry.second) == gauges.end() &&
               looks.contains(lookOf(*entry.second));
    });
}

// ---- As a model

String GaugeModel::getText(const ModelIndex& index, quor::ValueRole role) const {
    const std::shared_ptr<Gauge> gauge = gaugeAt(index);
    if (!gauge) return {};
    if (role == quor::ValueRole::Text)
        return gauge->displayName().empty() ? gauge->name() : gauge->displayName();
    return role == quor::ValueRole::SecondText ? gauge->name() : String();
}

bool GaugeModel::setValue(const ModelIndex& index, quor::ValueRole role, const quor::Variant& value) {
    const std::shared_ptr<Gauge> gauge = gaugeAt(index);
    if (!gauge || !gauge->mayWrite() || role != quor::ValueRole::Text) return false;
    gauge->setDisplayName(value.toString());
    return true;
}

String GaugeModel::getHeaderText(int, const ModelIndex&) const {
    return translate("Gauge Structure");
}

int GaugeModel::rowCount(const ModelIndex& parent) const {
    const GaugeGroup* const group = groupAt(parent);
    return group ? group->childCount() : 0;
}

ModelIndex GaugeModel::index(int row, int column, const ModelIndex& parent) const {
    GaugeGroup* const group = groupAt(parent);
    return group ? ModelIndex(row, column, nodeOf(*group)) : ModelIndex();
}

ModelIndex GaugeModel::parent(const ModelIndex& index) const {
    const GaugeGroup* const group = groupAbove(index);
    ModelIndex above = group ? indexOf(*group) : ModelIndex();
    if (above.isValid()) above.setColumn(index.column());
    return above;
}

bool GaugeModel::isExpanded(const ModelIndex& index) const {
    const GaugeGroup* const group = groupAt(index);
    return group && group->isExpanded;
}

void GaugeModel::setExpanded(const ModelIndex& index, bool expanded) {
    // groupAt() returns the root for the null index, so the validity test keeps the root's flag as
    // it is.
    if (GaugeGroup* const group = groupAt(index); group && index.isValid()) group->isExpanded = expanded;
}
