/*
 * Adds, pastes, deletes, moves, groups and reorders the gauges of a page. The work has two sides
 * that must agree: the child lists of the groups, and the setup's flat list of items with their
 * parent references. An `Edit` is open while either is changed. Moves change the child lists first
 * and the references next, and then `finishEdit` derives the order of the items from the tree. The
 * helpers that attach or move gauges open no `Edit`, so that callers can combine several of them
 * in one step.
 */
#include <algorithm>
#include <unordered_set>

#include "framework/base/translate.h"
#include "gauges/gauge_group.h"
#include "gauges/gauge_model.h"
#include "gauges/gauge_page.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/store/item_uuid.h"

using quor::ModelDrop;
using quor::ModelSelection;
using quor::RCPtr;
using quor::translate;

namespace {

/// A set of gauges with quick look-ups.
class GaugeSet {
  public:
    explicit GaugeSet(const GaugeList& gauges) {
        for (const auto& gauge : gauges) listed.insert(gauge.get());
    }

    bool operator()(const std::shared_ptr<Gauge>& gauge) const { return listed.contains(gauge.get()); }
    bool hasAncestorOf(const Gauge& gauge) const {
        for (const Gauge* above = gauge.parent(); above; above = above->parent())
            if (listed.contains(above)) return true;
        return false;
    }

  private:
    std::unordered_set<const Gauge*> listed;
};

GaugeList sortedByDepth(GaugeList gauges) {
    std::ranges::sort(gauges, {}, &Gauge::depthOrder);
    return gauges;
}

/// Swaps each of the moved gauges with its predecessor. Moved gauges at the start of the list stay there.
template <class Iterator>
void stepTowardsFirst(Iterator first, Iterator last, const GaugeSet& isMoved) {
    // A block of moved gauges advances as a whole, since after a swap its next gauge meets the
    // same unmoved predecessor. With b and c moved, A b c becomes b A c and then b c A. After that
    // nothing changes, as the predecessor of c is moved too.
    for (Iterator place = first; place != last; ++place)
        if (place != first && isMoved(*place) && !isMoved(place[-1])) std::iter_swap(place, place - 1);
}

} // namespace

GaugeList outermostGauges(const GaugeList& gauges) {
    const GaugeSet listed(gauges);
    std::unordered_set<const Gauge*> seen;
    GaugeList outermost;
    for (const auto& gauge : gauges) {
        if (gauge->isValid() && gauge->parent() && !listed.hasAncestorOf(*gauge) &&
            seen.insert(gauge.get()).second)
            outermost.push_back(gauge);
    }
    return outermost;
}

/// One undo step, during which the setup's events are held back.
class GaugeModel::Edit {
  public:
    // `step` is declared before `update`, so it is opened first and closed last. The events held
    // back are thus released while the undo step is still open.
    Edit(GaugeModel& model, const quor::String& name) : step(model.setup, name), update(model.setup) {}

    SetupUndoScope step;

  private:
    const GaugeUpdateScope update;
};

// ---- Adding and deleting

GaugeType::Maker GaugeModel::makerOf(uint16_t code) const {
    return ownPage.gaugeType(code).make;
}

std::shared_ptr<Gauge> GaugeModel::createGauge(uint16_t code, const wxRect& rect, GaugeGroup* parent) {
    if (!makerOf(code)) return nullptr;
    Edit edit(*this, translate("Add Gauge"));
    const std::shared_ptr<Gauge> gauge = addGauge(code, rect, parent ? *parent : *rootGroup);
    edit.step.setName(translate("Add %0 Gauge").arg(gauge->type().title()));
    // At the root, the appended item is already the last in the order of drawing. Inside a group
    // it may have to move behind gauges that follow the group, and the group has to be fitted
    // around it.
    if (gauge->parent() != rootGroup.get()) finishEdit();
    return gauge;
}

// Must run inside an `Edit` of the caller. The gauge is registered and attached only after it was
// built and written, so a failure up to then leaves just the item to remove.
std::shared_ptr<Gauge> GaugeModel::addGauge(uint16_t code, const wxRect& rect, GaugeGroup& parent) {
    const RCPtr<SetupItem> item = items->append();
    std::shared_ptr<Gauge> gauge;
    try {
        item->insertValueT<uint16_t>(VID_GAUGE, code);
        if (code == GAUGE_GROUP) item->setUtf8(VID_UUID_STR, newUuidText());
        gauge = makerOf(code)(*this, item, code);
        gauge->addToSetup(rect);
    } catch (...) {
        if (gauge) gauge->retire();
        item->remove();
        throw;
    }
    usedNames.insert(gauge->name());
    gaugesByItem.emplace(item.get(), gauge);
    appendGauge(gauge, parent);
    writeParentReference(*gauge);
    return gauge;
}

std::shared_ptr<Gauge> GaugeModel::pasteItem(const ValueInterface& source) {
    if (VM5_getTid(source.storeItem(), nullptr) != TID_GAUGE)
        throw quor::Exception(translate("Pasted item is not a Gauge."));
    const Edit edit(*this, translate("Paste Gauge(s)"));
    RCPtr<SetupItem> item = setup.getItemOfHandle(source.storeItem());
    // An item from another page or setup is copied into this page's list. An item that is already
    // here is used as it is.
    if (!item || item->getGroup() != items) item = items->appendCopyOf(source);
    if (std::shared_ptr<Gauge> known = findGaugeByItem(*item)) return known;

    const std::shared_ptr<Gauge> gauge = loadGaugeItem(item);
    if (!gauge) return nullptr;
    appendGauge(gauge, findParentGroup(*gauge));
    InputModifierChain::unshareAll(item);
    gauge->updateDisplayName();
    return gauge;
}

void GaugeModel::deleteGauges(const GaugeList& gauges) {
    const GaugeList outermost = outermostGauges(gauges);
    if (outermost.empty()) return;
    const Edit edit(*this, translate("Delete %0").arg(outermost.front()->name()));
    const GaugeSet isListed(outermost);
    // Collected while the tree is intact, since the look-up of ancestors walks up the parents. If
    // G holds a and b, and G and a are listed, `outermost` is just G, but `deleted` is G, a and b.
    // They are retired last, when the tree no longer contains them.
    GaugeList deleted = allGauges();
    std::erase_if(deleted,
                  [&](const auto& gauge) { return !isListed(gauge) && !isListed.hasAncestorOf(*gauge); });
    takeFromParents(outermost);
    for (const auto& gauge : deleted) gauge->item()->remove();
    finishEdit();
    retire(deleted);
}

void GaugeModel::clear() {
    const Edit edit(*this, translate("Delete Gauges"));
    // Passes a copy because deleting changes the root's child list. Items without a gauge in the
    // tree are left to the loop below.
    deleteGauges(GaugeList(rootGroup->children()));
    for (const RCPtr<SetupItem>& item : items->items())
        if (isGaugeCode(item->getValueOr<uint16_t>(VID_GAUGE, 0))) item->remove();
}

// ---- Moving in the tree

void GaugeModel::takeFromParents(const GaugeList& gauges) {
    const GaugeSet isTaken(gauges);
    std::unordered_set<const GaugeGroup*> done;
    for (const auto& gauge : gauges) {
        GaugeGroup& parent = *gauge->parent();
        if (!done.insert(&parent).second) continue;
        GaugeList staying = parent.children();
        std::erase_if(staying, std::cref(isTaken));
        setChildren(parent, std::move(staying));
    }
}

void GaugeModel::moveGauges(const GaugeList& gauges, GaugeGroup& group, int row) {
    // The given row still counts the gauges that are about to leave, so it is lowered by those
    // that stand before it. Moving A and B to row 3 of A B C D gives 3 - 2 = 1: C D remain, and
    // inserting at 1 yields C A B D.
    row -= std::ranges::count_if(
        gauges, [&](const auto& gauge) { return gauge->parent() == &group && gauge->row() < row; });
    takeFromParents(gauges);
    GaugeList children = group.children();
    children.insert(children.begin() + row, gauges.begin(), gauges.end());
    setChildren(group, std::move(children));
    for (const auto& gauge : gauges) writeParentReference(*gauge);
}

void GaugeModel::writeParentReference(Gauge& gauge) {
    const RCPtr<SetupItem>& group = gauge.parent()->item();
    // A parent without an item can't be referred to, so belonging to it is stored as having no
    // reference.
    if (!group) return removeXref(*gauge.item(), RID_PARENT_GROUP);
    if (group->getUuid().isNil()) group->setUtf8(VID_UUID_STR, newUuidText());
    if (referencedUuid(*gauge.item()) != group->getUuid())
        setXref(*gauge.item(), RID_PARENT_GROUP, VID_UUID_STR, *group);
}

void GaugeModel::finishEdit() {
    // The position in the walk becomes the position in the setup's list. For A, a group G with m
    // and n, and B, the items go to A 0, G 1, m 2, n 3 and B 4. Invalid gauges are skipped and use
    // up no number.
    int depth = 0;
    for (const auto& gauge : allGauges()) {
        if (!gauge->isValid()) continue;
        gauge->depth = depth++;
        if (!gauge->item()->moveTo(gauge->depth)) {
            throw quor::Exception(
                translate("Failed to set depth order on \"%0\" to %1").arg(gauge->name()).arg(gauge->depth));
        }
    }
    hasStaleBounds = false;
    rootGroup->recalculateAll();
}

bool GaugeModel::insertGauges(ModelDrop where, Gauge& target, const GaugeList& gauges) {
    const GaugeList moved = outermostGauges(gauges);
    const GaugeSet isMoved(moved);
    GaugeGroup* const group = where == ModelDrop::Into ? target.asGroup() : target.parent();
    // There is no group to take the gauges beside the root, or inside a gauge that is no group. A
    // target that is moved itself, or lies in a moved group, would put a group into itself.
    if (!group || !target.isValid() || isMoved(target.shared_from_this()) || isMoved.hasAncestorOf(target))
        return false;
    const Edit edit(*this, translate("Insert Gauge Selection"));
    const int besideTarget = where == ModelDrop::After ? target.row() + 1 : target.row();
    moveGauges(moved, *group, where == ModelDrop::Into ? group->childCount() : besideTarget);
    finishEdit();
    return true;
}

std::optional<ModelSelection> GaugeModel::dropSelection(ModelDrop where, const quor::ModelIndex& target,
                                                        const ModelSelection& selection) {
    const std::shared_ptr<Gauge> gauge = gaugeAt(target);
    const GaugeList moved = outermostGauges(gaugesOfSelection(selection));
    if (!gauge || !insertGauges(where, *gauge, moved)) return std::nullopt;
    return selectionOf(moved);
}

std::shared_ptr<GaugeGroup> GaugeModel::group(const GaugeList& gauges) {
    const GaugeList members = sortedByDepth(outermostGauges(gauges));
    if (members.empty()) return nullptr;
    const Edit edit(*this, translate("Group Gauges"));
    GaugeGroup& parent = *members.front()->parent();
    const auto group = std::static_pointer_cast<GaugeGroup>(addGauge(GAUGE_GROUP, {}, parent));
    // The row is read while the backmost member is still in the parent. Grouping B and D of A B C
    // D appends G, moves it to row 1 as A G B C D, and then takes B and D into G, which leaves A G
    // C.
    moveGauges({group}, parent, members.front()->row());
    moveGauges(members, *group, 0);
    finishEdit();
    return group;
}

void GaugeModel::ungroup(GaugeGroup& group) {
    if (!group.parent()) throw quor::Exception(translate("GaugeModel::ungroup() invalid parent"));
    const Edit edit(*this, translate("Ungroup Gauges"));
    // Passes a copy, since the move empties the group's own child list. The members take the
    // group's row: A G B, with m and n in G, becomes A m n G B. Deleting the empty G then also
    // calls `finishEdit`.
    moveGauges(GaugeList(group.children()), *group.parent(), group.row());
    deleteGauges({group.shared_from_this()});
}

// ---- Raising and lowering

GaugeList GaugeModel::selectedSiblings(const ModelSelection& selection) const {
    GaugeList gauges = sortedByDepth(gaugesOfSelection(selection));
    if (gauges.empty()) return gauges;
    std::erase_if(gauges,
                  [first = gauges.front()](const auto& gauge) { return gauge->parent() != first->parent(); });
    return gauges;
}

ModelSelection GaugeModel::reorder(const ModelSelection& selection, const quor::String& stepName,
                                   void (*arrange)(GaugeList& siblings, const GaugeList& moved)) {
    const GaugeList moved = selectedSiblings(selection);
    if (moved.empty()) return {};
    GaugeGroup& parent = *moved.front()->parent();
    GaugeList siblings = parent.children();
    arrange(siblings, moved);
    // An arrangement that changes nothing, such as raising what is already in front, leaves no
    // undo step.
    if (siblings != parent.children()) {
        const Edit edit(*this, stepName);
        setChildren(parent, std::move(siblings));
        finishEdit();
    }
    return selectionOf(moved);
}

ModelSelection GaugeModel::raise(const ModelSelection& selection) {
    return reorder(selection, translate("Raise Selected Gauges"), [](GaugeList& all, const GaugeList& moved) {
        stepTowardsFirst(all.rbegin(), all.rend(), GaugeSet(moved));
    });
}

ModelSelection GaugeModel::lower(const ModelSelection& selection) {
    return reorder(selection, translate("Lower Selected Gauges"), [](GaugeList& all, const GaugeList& moved) {
        stepTowardsFirst(all.begin(), all.end(), GaugeSet(moved));
    });
}

ModelSelection GaugeModel::raiseToTop(const ModelSelection& selection) {
    return reorder(selection, translate("Raise Selected Gauges to Top"),
                   [](GaugeList& all, const GaugeList& moved) {
                       const GaugeSet isMoved(moved);
                       // Runs in reverse because the front is the end of the list. Both parts keep
                       // their order: with a and c moved, a B c D becomes B D a c.
                       std::stable_partition(all.rbegin(), all.rend(), std::cref(isMoved));
                   });
}

ModelSelection GaugeModel::lowerToBottom(const ModelSelection& selection) {
    return reorder(selection, translate("Lower Selected Gauges to Bottom"),
                   [](GaugeList& all, const GaugeList& moved) {
                       const GaugeSet isMoved(moved);
                       std::stable_partition(all.begin(), all.end(), std::cref(isMoved));
                   });
}

bool GaugeModel::canRaise(const ModelSelection& selection) const {
    const GaugeList gauges = selectedSiblings(selection);
    // The siblings are sorted by depth, so the last one is the frontmost, and its place alone
    // decides.
    return !gauges.empty() && nextSibling(*gauges.back());
}

bool GaugeModel::canLower(const ModelSelection& selection) const {
    const GaugeList gauges = selectedSiblings(selection);
    return !gauges.empty() && previousSibling(*gauges.front());
}
