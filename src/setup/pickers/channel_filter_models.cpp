/*
 * Provides the models for choosing a kind of filter and for listing and editing the filters of a
 * chain. The rows of ListModel are a snapshot of the chain, which refresh() takes again after
 * setup updates, telling the view where each old row went. Edits change the chain inside an undo
 * scope and emit a signal once the scope has ended. Moving and removing first unshare the filters,
 * so that other chains using them keep theirs.
 */
#include "setup/pickers/channel_filter_models.h"

#include <algorithm>
#include <utility>

#include "framework/base/translate.h"
#include "framework/models/row_places.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/pickers/channel_filter_picker.h"

using quor::ModelIndex;
using quor::ModelSelection;
using quor::RCPtr;
using quor::translate;

namespace ChannelFilter {

TypeModelTraits::TypeModelTraits() {
    Column& column = columns.emplace_back();
    column.text = translate("Type");
    column.textGetter = [](const Type* type) { return type->name(); };
    column.secondTextGetter = [](const Type* type) { return type->description(); };
}

void TypeModel::update(const Setup& setup) {
    const std::vector<const Type*> types = typesOf(setup.getDisplayType());
    if (types != rows()) assign(types);
}

ModelIndex TypeModel::indexOf(const Type* type) const {
    const auto found = std::ranges::find(rows(), type);
    return found == rows().end() ? ModelIndex() : ModelIndex(static_cast<int>(found - rows().begin()), 0);
}

ListModelTraits::ListModelTraits() {
    Column& column = columns.emplace_back();
    column.text = translate("Filter / Modifier");
    column.textGetter = describe;
    column.secondTextGetter = descriptionOf;
}

ListModel::ListModel(const InputModifierChain& shownChain)
    : chain(shownChain), setup(chain.getSetup().weak_from_this()) {
    traits().columns.front().editorFactory = [this](const RCPtr<SetupItem>& item,
                                                    const quor::FieldTraitsEditorParams& cell) -> wxWindow* {
        // Items without a filter type get no editor.
        if (!typeOf(item)) return nullptr;
        auto* const picker = new ChannelFilterPicker(cell.parent, chain, item);
        picker->edited.connect(this, [this] { edited.emit(); });
        // Keeps the text of an open editor current when the filter changes by other means than
        // this editor.
        changed.connect(picker, [picker] { picker->refresh(); });
        return picker;
    };
    chain.getSetup().addUpdateListener(this);
    refresh();
}

ListModel::~ListModel() {
    // The setup may be gone before the model, so it is held weakly and asked for here.
    if (const std::shared_ptr<Setup> open = setup.lock()) open->removeUpdateListener(this);
}

std::vector<RCPtr<SetupItem>> ListModel::listed() const {
    const RCPtr<SetupItem>& owner = chain.getOwner();
    // The chain isn't asked for its filters once its owner is no longer valid.
    if (!owner->isValid()) return {};
    std::vector<RCPtr<SetupItem>> items = chain.filters();
    if (owner->getTid() == TID_OUTPUT) items.push_back(owner);
    return items;
}

/// Updates the rows, and keeps the selection even if filters were replaced by copies.
void ListModel::refresh() {
    const std::vector<RCPtr<SetupItem>> before = std::exchange(rows(), listed());
    const auto newRow = quor::placesOfRows(before, rows(), [](const auto& filter) { return filter.get(); });
    const bool areCopied = before.size() == rows().size();
    // Copies aren't found by address, so their old row number is kept if the number of rows is the
    // same. If filters A and B are both replaced by copies, row 1 stays row 1. If B is removed,
    // two rows become one and B's row maps to -1. The validity check covers an update that removes
    // one filter and adds another: the count matches, but the removed item must not pass its
    // selection on.
    tellMovedRows({}, [&](int row) {
        const int place = newRow(row);
        return place < 0 && areCopied && before[row]->isValid() ? row : place;
    });
    notifyChanged();
}

/// Copies the filters that other chains use too. Must be called before filters are moved or removed.
void ListModel::unshare() {
    // Replaces the rows without telling the view. Row numbers taken before the call are used
    // afterwards by the callers, so the copies must stand in the same order as the originals.
    if (chain.unshare()) rows() = listed();
}

int ListModel::filterCount() const {
    // An output with two filters has three rows, for which this gives 2.
    const bool hasOwnerRow = !rows().empty() && rows().back() == chain.getOwner();
    return rowCount() - (hasOwnerRow ? 1 : 0);
}

ModelIndex ListModel::addFilter(uint16_t sensorTid) {
    const auto type = std::ranges::find(types(), sensorTid, &Type::tid);
    if (type == types().end()) throw quor::InternalException("No filter has this sensor");
    SetupUndoScope scope(*chain.getOwner(), translate("Add Filter"));
    const RCPtr<SetupItem> filter = chain.addFilter();
    apply(*type, Params(filter));
    // Ends the undo step before the signal, as listeners may open an undo scope of their own.
    scope.end();
    edited.emit();
    // The rows change only when refresh() runs. If that hasn't happened yet, the search ends at
    // rows().end(), so with three rows the result is 3, which is no valid row.
    const auto row = std::ranges::find(rows(), filter) - rows().begin();
    return row < rowCount() ? ModelIndex(static_cast<int>(row), 0) : ModelIndex();
}

void ListModel::removeFilters(const ModelSelection& selection) {
    std::vector<int> removed;
    bool isRefused = false;
    for (const ModelIndex& index : selection) {
        if (!isValid(index)) continue;
        if (index.row() < filterCount()) {
            removed.push_back(index.row());
        } else {
            isRefused = true;
        }
    }
    if (!removed.empty()) {
        SetupUndoScope scope(*chain.getOwner(), translate("Remove Filter"));
        unshare();
        // A copy of the list, so that removals don't shift the places: with rows 0 and 1 selected,
        // at(1) is still the second filter after the first has been removed.
        const std::vector<RCPtr<SetupItem>> filters = chain.filters();
        for (const int row : removed) chain.remove(filters.at(row));
        scope.end();
        edited.emit();
    }
    // Thrown last, so that filters selected together with the channel are still removed.
    if (isRefused) throw quor::Exception(translate("Can't remove the last item in a channel filter chain"));
}

bool ListModel::eraseSelection(const ModelSelection& selection) {
    removeFilters(selection);
    return true;
}

bool ListModel::moveSelection(const ModelSelection& selection, int direction) {
    if (selection.count() > 1) throw quor::InternalException(translate("Multiple selection not supported"));
    if (selection.isEmpty()) return false;
    const int row = selection.first().row();
    const int target = row + direction;
    // With two filters and the channel in row 2, moving row 1 down has target 2 and is refused.
    // Moving row 0 up has target -1, which isn't an error but does nothing, like moving the last
    // filter down in a chain without a channel row.
    const bool reachesOwner = row >= filterCount() || (target >= filterCount() && target < rowCount());
    if (reachesOwner) throw quor::Exception(translate("Can't move the last item in a channel filter chain"));
    if (target < 0 || target >= rowCount()) return false;

    SetupUndoScope scope(*chain.getOwner(), translate("Change Filter Order"));
    unshare();
    // swapStages() takes places among the stages, so both rows are translated by looking up their
    // items there. This must follow unshare(), after which rows() holds the copies that are now in
    // the chain.
    const auto stages = chain.stages();
    const auto place = [&](int filter) {
        return static_cast<size_t>(std::ranges::find(stages, rows()[filter]) - stages.begin());
    };
    chain.swapStages(place(row), place(target));
    scope.end();
    edited.emit();
    return false;
}

} // namespace ChannelFilter
