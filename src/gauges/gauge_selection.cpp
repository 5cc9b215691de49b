/*
 * Keeps the list of selected gauges of one page, makes changes of it undoable and tells listeners.
 * A change runs within a GaugeSelectionUndo: assign() replaces the list, then the end of the scope
 * records a command and calls settle(), which emits `changed` if the state differs from the one
 * last told. Undo and redo only leave the wanted places in `pending`, and the next settle() turns
 * them into gauges. Until that is done, isBusy() makes selectOnly() and the methods built on it
 * refuse.
 */
#include "gauges/gauge_selection.h"

#include <algorithm>
#include <ranges>
#include <unordered_set>

#include "framework/base/log.h"
#include "framework/base/translate.h"
#include "framework/models/command.h"
#include "gauges/gauge_copy_data.h"
#include "gauges/gauge_group.h"
#include "gauges/gauge_model.h"
#include "gauges/gauge_page.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"

using quor::ModelSelection;
using quor::translate;

namespace {

// Compares the owners instead of the pointers, so gauges that no longer exist can still be told
// apart.
bool isSameGauge(const std::weak_ptr<Gauge>& left, const std::weak_ptr<Gauge>& right) {
    return !left.owner_before(right) && !right.owner_before(left);
}

} // namespace

// Holds the selection before and after a change. The gauges are held weakly, so a step doesn't
// keep deleted ones alive.
class GaugeSelection::UndoCommand final : public quor::Command {
  public:
    UndoCommand(GaugeSelection& selection, State before, State after)
        : selection(&selection), before(std::move(before)), after(std::move(after)) {}

    void redo() override { restore(after); }
    void undo() override { restore(before); }
    // This command is the later one, so it keeps its `after` and takes over the earlier `before`:
    // A to B and B to C become A to C.
    bool mergeWith(Command& earlier) override {
        auto* const other = dynamic_cast<UndoCommand*>(&earlier);
        if (!other || other->selection.get() != selection.get()) return false;
        before = std::move(other->before);
        return true;
    }
    quor::String getName() const override { return translate("Selection change"); }

  private:
    // The page may have been deleted since the step was made.
    void restore(const State& places) const {
        // Only notes the places. settle() looks up the gauges and tells the listeners.
        if (selection) selection->pending = places;
    }

    const quor::GuardedPtr<GaugeSelection> selection;
    State before;
    const State after;
};

// Only the outermost scope notes the state before, so nested changes make one step. While the
// selection is busy, nothing is noted and therefore nothing recorded.
GaugeSelectionUndo::GaugeSelectionUndo(GaugeSelection& selection, Notify notify)
    : selection(&selection), holdsSignal(notify == Notify::AtEnd) {
    if (!selection.isRecording && !selection.isBusy()) {
        before = selection.state();
        selection.isRecording = true;
    }
    if (holdsSignal) ++selection.notifyDepth;
}

GaugeSelectionUndo::~GaugeSelectionUndo() {
    if (!selection) return;
    // Must come before settle(), which returns at once while the depth is above zero.
    if (holdsSignal) --selection->notifyDepth;
    // An exception that left the destructor would end the program, so failures are only logged.
    try {
        if (before) {
            selection->isRecording = false;
            selection->record(*before);
        }
        if (selection) selection->settle();
    } catch (const std::exception& failure) {
        quor::logging::Log::writeError("GaugeSelectionUndo: ", failure.what());
    }
}

GaugeSelection::GaugeSelection(GaugeModel& model) : model(&model) {
    model.gaugeRemoved.connect(this, &GaugeSelection::onGaugeRemoved);
    model.getSetup().addUpdateListener(this);
}

GaugeSelection::~GaugeSelection() {
    if (model) model->getSetup().removeUpdateListener(this);
}

// ---- What is selected

ModelSelection GaugeSelection::modelSelection() const {
    return model ? model->selectionOf(selected) : ModelSelection();
}

bool GaugeSelection::isSelected(const Gauge& gauge) const {
    return std::ranges::any_of(selected, [&](const auto& each) { return each.get() == &gauge; });
}

bool GaugeSelection::hasGroup() const {
    return std::ranges::any_of(selected, &Gauge::asGroup);
}

bool GaugeSelection::isResizable() const {
    return std::ranges::any_of(selected, &Gauge::isResizable);
}

std::shared_ptr<Gauge> GaugeSelection::hitTest(wxPoint point) const {
    const auto hit = std::ranges::find_if(selected, [&](const auto& gauge) { return gauge->isAt(point); });
    return hit == selected.end() ? nullptr : *hit;
}

void GaugeSelection::redrawSelected() const {
    // Loops over a copy, so that a change of the selection meanwhile doesn't disturb the loop.
    for (const auto& gauge : GaugeList(selected)) gauge->invalidate();
}

// True while an undo, redo or replay runs, while its places wait in `pending`, and while listeners
// are told of the restored selection.
bool GaugeSelection::isBusy() const {
    if (!model) return false;
    const Setup& setup = model->getSetup();
    const quor::UndoHandler* const history = setup.getUndoHistory();
    return pending || isRestoring || setup.isReplaying() || (history && history->isExecuting());
}

// ---- Undo and the signal

GaugeSelection::State GaugeSelection::state() const {
    State places;
    for (const auto& gauge : selected) {
        Place& place = places.emplace_back();
        place.gauge = gauge;
        // The rows lead from the gauge up to the page: row 2 of a group in row 0 gives {2, 0}. The
        // root has no parent and adds no row.
        for (const Gauge* each = gauge.get(); each->parent(); each = each->parent())
            place.rows.push_back(each->row());
    }
    return places;
}

// Prefers the gauge itself. If it is gone or invalid, the rows are followed down from the root:
// {2, 0} is read backwards as child 0, then its child 2. A place that leads through something
// other than a group yields null, which assign() drops.
GaugeList GaugeSelection::gaugesOf(const State& places) const {
    GaugeList gauges;
    for (const Place& place : places) {
        std::shared_ptr<Gauge> gauge = place.gauge.lock();
        if (!gauge || !gauge->isValid()) {
            gauge = model->root().shared_from_this();
            for (const int row : place.rows | std::views::reverse)
                gauge = gauge && gauge->asGroup() ? gauge->asGroup()->childAt(row) : nullptr;
        }
        gauges.push_back(std::move(gauge));
    }
    return gauges;
}

void GaugeSelection::record(const State& before) {
    hasLostGauges = false;
    if (!model || isBusy()) return;
    Setup& setup = model->getSetup();
    quor::CommandHistory* const history = setup.getUndoHistory();
    // A step is made only where the setup allows steps or an open macro can take it.
    if (!history || (!setup.allowsSteps() && !history->isMacroOpen())) return;
    // A mere selection must not discard the steps to redo.
    if (history->canRedo() && !history->isMacroOpen()) return;
    State after = state();
    // Only the gauges and their order count here. Gauges that merely moved to other rows are still
    // the same selection.
    if (std::ranges::equal(before, after, isSameGauge, &Place::gauge, &Place::gauge)) return;

    // A macro, so that automatic corrections can join the step.
    auto command = std::make_unique<UndoCommand>(*this, before, std::move(after));
    history->beginMacro(command->getName());
    history->addCommand(std::move(command));
    history->endMacro();
}

// Takes the wanted gauges that are valid, on this page and not its root, each once at its first
// position. It neither records nor tells, so it needs a GaugeSelectionUndo around it or settle()
// after it.
bool GaugeSelection::assign(const GaugeList& wanted) {
    GaugeList gauges;
    std::unordered_set<const Gauge*> seen;
    for (const auto& gauge : wanted) {
        const bool isOnPage = gauge && gauge->isValid() && gauge->parent() && &gauge->model() == model;
        if (isOnPage && seen.insert(gauge.get()).second) gauges.push_back(gauge);
    }
    if (gauges == selected) return false;
    selected = std::move(gauges);
    if (isEmpty()) geometry.begin({});
    return true;
}

// Takes the gauge out at once, but leaves recording and telling to settle().
void GaugeSelection::onGaugeRemoved(Gauge* gauge) {
    if (std::erase_if(selected, [gauge](const auto& each) { return each.get() == gauge; }))
        hasLostGauges = true;
}

void GaugeSelection::settle() {
    // Nothing is lost by returning here, since `pending` and `hasLostGauges` stay set for the next
    // call.
    if (!model || notifyDepth > 0 || model->getSetup().isInserting()) return;
    // If selected gauges were deleted, the new selection joins the deletion's undo step.
    const quor::UndoHandler* const history = model->getSetup().getUndoHistory();
    // The exchange comes first, so the flag is cleared whatever the other conditions say. An open
    // GaugeSelectionUndo records the loss itself. `told` serves as the state before, since the
    // lost gauges are no longer in the list.
    if (std::exchange(hasLostGauges, false) && !isRecording && history && history->isMacroOpen())
        record(told);

    const std::optional<State> restored = std::exchange(pending, {});
    if (restored) assign(gaugesOf(*restored));
    State now = state();
    // Unlike in record(), the rows count, too, so listeners also hear of selected gauges that
    // moved.
    const auto isSamePlace = [](const Place& left, const Place& right) {
        return isSameGauge(left.gauge, right.gauge) && left.rows == right.rows;
    };
    if (std::ranges::equal(now, told, isSamePlace)) return;
    // Set before the signal, so that a settle() during it doesn't tell the same state again.
    told = std::move(now);

    // During an undo, listeners must not change anything: a change would discard the steps to redo.
    const bool wasRestoring = std::exchange(isRestoring, isRestoring || restored);
    // A listener may delete this selection, and its members must not be touched after that.
    const quor::Guard self(this);
    try {
        changed.emit(modelSelection());
    } catch (...) {
        if (self.isAlive()) isRestoring = wasRestoring;
        throw;
    }
    if (self.isAlive()) isRestoring = wasRestoring;
}

// ---- Changes

bool GaugeSelection::selectOnly(const GaugeList& wanted) {
    if (isBusy()) return false;
    const GaugeSelectionUndo undo(*this);
    return assign(wanted);
}

bool GaugeSelection::remove(const Gauge& gauge) {
    GaugeList rest = selected;
    std::erase_if(rest, [&](const auto& each) { return each.get() == &gauge; });
    return selectOnly(rest);
}

// Gauges that are selected already keep their position, as assign() skips the repeats.
bool GaugeSelection::selectList(const GaugeList& more) {
    GaugeList all = selected;
    all.insert(all.end(), more.begin(), more.end());
    return selectOnly(all);
}

bool GaugeSelection::selectChildren(const GaugeGroup& parent) {
    return selectList(parent.children());
}

bool GaugeSelection::setModelSelection(const ModelSelection& selection) {
    return model && selectOnly(model->gaugesOfSelection(selection));
}

bool GaugeSelection::selectAll() {
    return model && selectOnly(model->root().children());
}

// Goes on from the first selected gauge. Without a selection or a previous sibling, it takes the
// last gauge at the top level of the page.
bool GaugeSelection::selectPrevious() {
    if (!model || model->root().childCount() == 0) return false;
    const auto sibling = isEmpty() ? nullptr : model->previousSibling(*selected.front());
    return selectOnly({sibling ? sibling : model->root().children().back()});
}

bool GaugeSelection::selectNext() {
    if (!model || model->root().childCount() == 0) return false;
    const auto sibling = isEmpty() ? nullptr : model->nextSibling(*selected.front());
    return selectOnly({sibling ? sibling : model->root().children().front()});
}

// Adds the children of one group that lie wholly inside the rectangle and drops its selected
// children that don't. Selected gauges with another parent stay.
bool GaugeSelection::selectInRect(const wxRect& rect, const quor::ModelIndex& parent) {
    const std::shared_ptr<Gauge> above = model ? model->gaugeAt(parent) : nullptr;
    const GaugeGroup* const group = above ? above->asGroup() : nullptr;
    if (!group) return false;
    GaugeList wanted = selected;
    wanted.insert(wanted.end(), group->children().begin(), group->children().end());
    std::erase_if(wanted, [&](const auto& gauge) {
        return gauge->parent() == group && !rect.Contains(gauge->boundingRect());
    });
    return selectOnly(wanted);
}

// ---- Commands

quor::String GaugeSelection::deletionName() const {
    return isMultiple() ? translate("Delete Gauges") : translate("Delete Gauge");
}

bool GaugeSelection::deleteSelected() {
    if (!canEdit()) return false;
    const SetupUndoScope step(model->getSetup(), deletionName());
    // The list is saved and the gauges are redrawn first, since both need the selection that is
    // about to be emptied.
    const GaugeList gauges = selected;
    redrawSelected();
    selectNone();
    model->deleteGauges(gauges);
    return true;
}

bool GaugeSelection::copySelected() const {
    if (isEmpty()) return false;
    if (!GaugeCopyData(selected).copyToClipboard())
        throw quor::Exception(translate("The gauges could not be put on the clipboard."));
    return true;
}

// Copies first, so nothing is deleted if the clipboard fails. Where editing isn't possible, the
// gauges are still copied, but the result is false.
bool GaugeSelection::cutSelected() {
    if (!copySelected() || !canEdit()) return false;
    return deleteSelected();
}

bool GaugeSelection::canPaste() {
    return GaugeCopyData::canPaste();
}

bool GaugeSelection::paste() {
    if (!model || isBusy()) return false;
    GaugeCopyData data;
    const quor::Guard self(this);
    if (!data.pasteFromClipboard() || !self.isAlive()) return false;
    const GaugeList pasted = runAsStep(model->getSetup(), translate("Paste Gauge(s)"), [&] {
        const GaugeSelectionUndo undo(*this);
        // The target is the selected gauge with the greatest depthOrder(), or the page if nothing
        // is selected.
        GaugeList gauges = data.paste(
            isEmpty() ? model->root() : **std::ranges::max_element(selected, {}, &Gauge::depthOrder));
        if (gauges.empty()) return gauges;
        // Must come before offsetPasted(), which moves whatever is selected.
        assign(gauges);
        if (model->hasDuplicateOf(gauges)) offsetPasted();
        return gauges;
    });
    return !pasted.empty();
}

// Moves pasted gauges down and right by the grid size, but at least by 10. If that would pass the
// display's right or bottom edge, they move up and left instead: with a width of 800 and a right
// edge at 795, 795 + 10 is 805, so both directions get -10.
void GaugeSelection::offsetPasted() {
    constexpr uint32_t leastMargin = 10;
    const DisplayTypeInfo& display = model->getSetup().getDisplayType();
    const int margin = int(std::max(geometry.gridSize, leastMargin));
    const wxPoint reach = beginDrag().bounds().GetBottomRight() + wxPoint(margin, margin);
    const bool isOutside = reach.x > int(display.width) || reach.y > int(display.height);
    geometry.moveBy(isOutside ? wxPoint(-margin, -margin) : wxPoint(margin, margin));
    geometry.refresh();
}

GaugeDrag& GaugeSelection::beginDrag() {
    geometry.begin(selected);
    return geometry;
}

bool GaugeSelection::groupSelected() {
    if (!canEdit()) return false;
    const SetupUndoScope step(model->getSetup(), translate("Group Gauges"));
    // Created after the step and so destroyed before it: the selection change is recorded while
    // the step is still in scope.
    const GaugeSelectionUndo undo(*this);
    assign({model->group(selected)});
    return true;
}

bool GaugeSelection::ungroupSelected() {
    if (!canEdit() || !hasGroup()) return false;
    const SetupUndoScope step(model->getSetup(), translate("Ungroup Gauges"));
    const GaugeSelectionUndo undo(*this);
    GaugeList freed;
    // A copy, because ungrouping can take gauges out of `selected` through onGaugeRemoved().
    for (const auto& gauge : GaugeList(selected)) {
        if (GaugeGroup* const group = gauge->asGroup()) {
            // The children are noted before the group is dissolved, and they take its position in
            // the new selection.
            freed.insert(freed.end(), group->children().begin(), group->children().end());
            model->ungroup(*group);
        } else {
            freed.push_back(gauge);
        }
    }
    assign(freed);
    return true;
}

// Runs one of the model's moves as a step and selects what the move returns.
void GaugeSelection::reorder(const quor::String& stepName, Reorder move) {
    if (!canEdit()) return;
    const SetupUndoScope step(model->getSetup(), stepName);
    const GaugeSelectionUndo undo(*this);
    setModelSelection((model->*move)(modelSelection()));
}

void GaugeSelection::raiseSelection() {
    reorder(translate("Raise Selection"), &GaugeModel::raise);
}

void GaugeSelection::lowerSelection() {
    reorder(translate("Lower Selection"), &GaugeModel::lower);
}

void GaugeSelection::raiseSelectionToTop() {
    reorder(translate("Raise Selection to Top"), &GaugeModel::raiseToTop);
}

void GaugeSelection::lowerSelectionToBottom() {
    reorder(translate("Lower Selection to Bottom"), &GaugeModel::lowerToBottom);
}

// The model decides this for the selection as a whole; without a model the answer is false.
bool GaugeSelection::canRaise() const {
    return model && model->canRaise(modelSelection());
}

bool GaugeSelection::canLower() const {
    return model && model->canLower(modelSelection());
}
