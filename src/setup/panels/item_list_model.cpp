/*
 * Turns the items of a group into table rows and keeps them current. `refresh` is where `rows`
 * changes: it reads the group, applies `filter` and `arrange`, tells views the difference through
 * `announce` and finally emits `rowsRead`. Events of the setup and of channels set `isStale` and
 * get there through `refreshIfStale`. Edits change the setup within one undo step, and normally
 * leave the rows to the events that follow. ItemListModel adds the columns and keeps an open
 * editor in step with its cell.
 */
#include "setup/panels/item_list_model.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "framework/base/message_delegate_server.h"
#include "framework/base/translate.h"
#include "framework/models/row_places.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "widgets/properties/cell_editors.h"

using quor::ModelIndex;
using quor::ModelSelection;
using quor::RCPtr;

namespace {

// Both places are read before the first move, since that move can shift the other item. With
// places 2 and 5, the first item goes to 5 and the second to 2. The items between them shift by
// one and back again, and so keep their positions.
void swapPlaces(SetupItem& first, SetupItem& second) {
    const auto firstPlace = static_cast<uint32_t>(first.indexInGroup());
    const auto secondPlace = static_cast<uint32_t>(second.indexInGroup());
    if (!first.moveTo(secondPlace) || !second.moveTo(firstPlace))
        throw quor::InternalException("ItemListModel: the item can't be moved");
}

} // namespace

ItemRows::ItemRows()
    : eraseOneName(quor::translate("Remove")),
      eraseSeveralName(eraseOneName),
      moveName(quor::translate("Move")) {}

ItemRows::~ItemRows() {
    leaveGroup();
}

// ---- Following the setup

void ItemRows::leaveGroup() {
    if (group) group->removeListener(this);
    // The list is emptied before the connections are cut, so a later call finds none of them
    // again.
    for (const auto& connection : std::exchange(connections, {})) connection.disconnect();
}

void ItemRows::setGroup(const RCPtr<SetupGroup>& newGroup) {
    if (newGroup == group) return;
    leaveGroup();
    group = newGroup;
    if (group && group->isValid()) {
        Setup& setup = group->getSetup();
        group->addListener(this);
        connections.push_back(setup.eventsTold.connect(this, &ItemRows::refreshIfStale));
        if (const auto channels = setup.findPart<UnifiedChannelModel>())
            connections.push_back(channels->changed.connect(this, &ItemRows::onChannelsChanged));
    }
    refresh();
}

bool ItemRows::isEditable() const {
    return group && group->isValid() && group->getSetup().getSetupKind() != Setup::Kind::Locked;
}

// While the setup is inserting, an event only marks the rows as stale, and `eventsTold` brings a
// single refresh for all of them.
void ItemRows::onNodeEvent(const SetupNodeEvent&) {
    isStale = true;
    if (!group->isValid() || !group->getSetup().isInserting())
        refreshIfStale(); // no `eventsTold` follows this event
}

// Several changes in a row post one message, because later calls find `isStale` set and return.
// The guard is needed as the model may be gone when the message is handled.
void ItemRows::onChannelsChanged() {
    if (std::exchange(isStale, true)) return;
    quor::MessageDelegateServer::instance().post([this, guard = quor::Guard(this)] {
        if (guard.isAlive()) refreshIfStale();
    });
}

/// Updates the rows after a change. The removal of the group itself causes no event.
void ItemRows::refreshIfStale() {
    // Rows exist only if `refresh` found a group, so `group` isn't null where its validity is read
    // here.
    if (!waitsForRefresh && (isStale || (!rows.empty() && !group->isValid()))) refresh();
}

void ItemRows::refresh() {
    isStale = false;
    SetupItems listed = group && group->isValid() ? group->items() : SetupItems();
    if (filter) std::erase_if(listed, [this](const Row& item) { return !filter(*item); });
    if (arrange) arrange(listed);
    const quor::Guard guard(this);
    // This is a counter and not a flag, because a listener may call `refresh` again while views
    // are being notified. It is lowered on an exception too, or `isReading` would stay true.
    ++reading;
    try {
        // The new rows are in place before views are notified, so a view that reads the model in
        // its handler gets rows that match the signal.
        const SetupItems before = std::exchange(rows, std::move(listed));
        announce(before);
    } catch (...) {
        if (guard.isAlive()) --reading;
        throw;
    }
    if (!guard.isAlive()) return;
    --reading;
    rowsRead.emit();
}

/// Notifies views, so that selections and editors stay with their items.
void ItemRows::announce(const SetupItems& before) {
    const auto newRow = quor::placesOfRows(before, rows, [](const Row& item) { return item.get(); });
    tellMovedRows({}, newRow);
    const int fewer = int(std::min(before.size(), rows.size()));
    const int more = int(std::max(before.size(), rows.size()));
    // Views are told one contiguous range, which starts at the first row that lost its place. From
    // A, B, C to A, C, `first` stops at 1 because B isn't in row 1 any more, and `last` is 1 + 3 -
    // 2 - 1 = 1, so row 1 is reported as removed. With equal counts, neither signal is emitted.
    int first = 0;
    while (more > fewer && first < fewer && newRow(first) == first) ++first;
    const int last = first + more - fewer - 1;
    const quor::Guard guard(this);
    if (rows.size() > before.size()) {
        rowsInserted.emit(ModelIndex(), first, last);
    } else if (rows.size() < before.size()) {
        rowsRemoved.emit(ModelIndex(), first, last);
    }
    if (guard.isAlive()) notifyChanged();
}

// ---- Rows and items

int ItemRows::rowCount(const ModelIndex& parent) const {
    return parent.isNull() ? int(rows.size()) : 0;
}

bool ItemRows::isValid(const ModelIndex& index) const {
    return index.row() >= 0 && index.row() < int(rows.size()) && rows[index.row()]->isValid();
}

ItemRows::Row ItemRows::rowAt(const ModelIndex& index) const {
    return isValid(index) ? rows[index.row()] : nullptr;
}

SetupItems ItemRows::itemsOf(const ModelSelection& selection) const {
    SetupItems selected;
    for (const int row : selection.rows())
        if (isValid({row, 0})) selected.push_back(rows[row]);
    return selected;
}

ModelSelection ItemRows::selectionOf(const SetupItems& wanted) const {
    std::unordered_set<const SetupItem*> known;
    for (const Row& item : wanted) known.insert(item.get());
    ModelSelection selection;
    for (int row = 0; row < int(rows.size()); ++row)
        if (known.contains(rows[row].get())) selection.select({row, -1});
    return selection;
}

// ---- Edits

bool ItemRows::eraseRow(int row) {
    return eraseSelection(ModelSelection(ModelIndex(row, 0)));
}

bool ItemRows::eraseSelection(const ModelSelection& selection) {
    // The items are collected before the first removal and kept alive by their pointers, since row
    // numbers may change during the step.
    const SetupItems erased = itemsOf(selection);
    if (erased.empty() || !isEditable()) return false;
    runAsStep(group->getSetup(), erased.size() == 1 ? eraseOneName : eraseSeveralName, [&] {
        for (auto item = erased.rbegin(); item != erased.rend(); ++item)
            if ((*item)->isValid()) eraseItem(**item); // `eraseItem` may have removed several items
    });
    // The next key may be handled before the owner calls `refresh`.
    if (waitsForRefresh && !group->getSetup().isInserting()) refresh();
    return true;
}

bool ItemRows::moveSelection(const ModelSelection& selection, int direction) {
    std::vector<int> moved = selection.rows();
    const int step = direction < 0 ? -1 : 1;
    const auto canMove = [&](int row) { return isValid({row, 0}) && isValid({row + step, 0}); };
    // If one selected row has no neighbour in this direction, nothing moves, so a selected block
    // keeps its shape.
    if (moved.empty() || !isEditable() || !std::ranges::all_of(moved, canMove)) return false;
    // Moving down starts with the lowest row. For B and C in A, B, C, D, first C and D are
    // swapped, then B and D, which gives A, D, B, C. In the other order B would move twice and C
    // would move up.
    if (step > 0) std::ranges::reverse(moved);
    // The swaps are repeated in this copy, so that each step finds the item that stands in a row
    // by then, whether or not `rows` has been updated.
    SetupItems order = rows;
    runAsStep(group->getSetup(), moveName, [&] {
        for (const int row : moved) {
            swapPlaces(*order[row], *order[row + step]);
            std::swap(order[row], order[row + step]);
        }
    });
    return true;
}

// ---- Columns

ItemListModel::ItemListModel() {
    traits().closeAfterEdit = true;
    rowsRead.connect(this, &ItemListModel::followEdited);
}

ItemListModel::Column& ItemListModel::addColumn(const quor::String& title, Column::TextFunction text) {
    Column& column = traits().columns.emplace_back();
    column.text = title;
    column.textGetter = std::move(text);
    return column;
}

void ItemListModel::editProperty(Column& column, PropertyOf propertyOf) {
    column.editorFactory = [this, propertyOf = std::move(propertyOf)](const Row& item, const auto& cell) {
        const quor::RCPtr<quor::Property> property = propertyOf(item);
        // Only the property of the latest editor is followed. The guarded pointer becomes null
        // when that property is destroyed, which `followEdited` checks.
        edited = property.get();
        return quor::createCellEditor(property, this, cell.parent);
    };
}

void ItemListModel::followEdited() {
    if (edited) edited->notifyValueChanged();
}

bool ItemListModel::setValue(const ModelIndex& index, quor::ValueRole role, const quor::Variant& value) {
    return isEditable() && ModelAddTraits::setValue(index, role, value);
}

int ItemListModel::getFlags(const ModelIndex& index) const {
    const int flags = ModelAddTraits::getFlags(index);
    return isEditable() ? flags : (flags & ~quor::ModelFlag::Editable) | quor::ModelFlag::FixedCheck;
}
