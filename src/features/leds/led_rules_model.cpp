/*
 * Presents the setup's LED groups and their rules as a two-level tree, and carries out drops,
 * removals and sorting on it. Selections are turned into items first, since edits change row
 * numbers while an item stays the same. Drops and removals run as one undo step each. The model
 * also acts as the sort policy of a proxy, which asks it to order rows without changing the order
 * in the setup. The first group has a special place: it is not moved, and it stays on top unless
 * the rows are sorted by name.
 */
#include "features/leds/led_rules_model.h"

#include <algorithm>
#include <unordered_set>

#include "features/leds/led_rule_items.h"
#include "framework/base/name_order.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_node_event.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/variant_graphics.h"

using quor::ModelDrop;
using quor::ModelIndex;
using quor::ModelSelection;
using quor::String;
using quor::translate;
using quor::ValueRole;

namespace {

bool isLedGroup(const LEDRulesModel::Item& item) {
    return item && item->getTid() == TID_LED_GROUP;
}

bool isFirstLedGroup(const LEDRulesModel::Item& item) {
    return isLedGroup(item) && item->indexInGroup() == 0;
}

// A rule without a stored priority counts as 0. The values have 16 bits, so the difference taken
// in comesBefore can't overflow an int.
int priorityOfRule(const SetupItem& rule) {
    return rule.getValueOr<uint16_t>(VID_PRIORITY, 0);
}

// For the screens 1 and 3 the untranslated result is "Screens: 1, 3".
String screensToolTip(const SetupItem& group) {
    String list;
    for (const uint16_t screen : screensOfGroup(group)) {
        if (!list.empty()) list += ", ";
        list += screen == PAGE_ALL_SCREENS ? translate("All Screens") : quor::toString(screen);
    }
    return translate("Screens: ") + list;
}

/// Compares two groups, or two rules of the same group.
bool comesBefore(const LEDRulesModel::Item& left, const LEDRulesModel::Item& right, int column,
                 bool isAscending) {
    const int places = left->indexInGroup() - right->indexInGroup();
    int order = places;
    if (column == LEDRulesModel::NameColumn) {
        order = quor::compareNames(left->getString(VID_NAME), right->getString(VID_NAME));
    } else if (isFirstLedGroup(left) || isFirstLedGroup(right)) {
        // The first group stays in front in both sort directions. Sorting by name is handled above
        // and treats it like the others.
        return places < 0;
    } else if (column == LEDRulesModel::PriorityColumn && !isLedGroup(left)) {
        order = priorityOfRule(*left) - priorityOfRule(*right);
    }
    // Equal items keep their order in the setup, even when descending, and an item never comes
    // before itself, which std::ranges::sort requires. With priorities 2 and 5, order is -3, so
    // the left rule comes first when ascending and second when descending.
    return order == 0 ? places < 0 : (order < 0) == isAscending;
}

/// Moves an item in front of its successor, or to the end. Returns the moved item, which is a copy if it
/// comes from another group.
LEDRulesModel::Item moveInFrontOf(LEDRulesModel::Item item, SetupGroup& siblings,
                                  const LEDRulesModel::Item& successor) {
    // The copy is made while the original still exists. The exchange puts the copy into item and
    // hands back the original, which is then removed.
    if (item->getGroup().get() != &siblings) std::exchange(item, siblings.appendCopyOf(*item))->remove();
    // Read after the copy was appended, so that the count includes it.
    const int place = successor ? successor->indexInGroup() : int(siblings.count());
    // Taking out an item that stands further in front shifts its successor down by one. In A B C
    // D, moving A in front of D gives place 3 and index 0, so A goes to 2: B C A D.
    item->moveTo(uint32_t(item->indexInGroup() < place ? place - 1 : place));
    return item;
}

} // namespace

LEDRulesModel::LEDRulesModel(Setup& setup)
    : groupIcon(FindThemedPng("led-group")), ruleIcon(FindThemedPng("led-rule")) {
    setRoot(requireLedGroups(setup), {TID_LED_RULE});
}

// Several cells of one row lead to the same item, which is listed once, at its first occurrence.
// Indexes without an item are skipped.
LEDRulesModel::Items LEDRulesModel::itemsOf(const ModelSelection& selection) const {
    Items items;
    std::unordered_set<const SetupItem*> seen;
    for (const ModelIndex& index : selection)
        if (const Item item = itemAt(index); item && seen.insert(item.get()).second) items.push_back(item);
    return items;
}

// Items that have been removed from the setup meanwhile are left out.
ModelSelection LEDRulesModel::selectionOf(const Items& items) const {
    ModelSelection selection;
    for (const Item& item : items)
        if (item->isValid()) selection.select(indexOfItem(item));
    return selection;
}

/// Ignores changes of a rule's conditions, as they don't change any row.
void LEDRulesModel::onNodeEvent(const SetupNodeEvent& event) {
    if (event.getTid() == TID_LED_GROUP || event.getTid() == TID_LED_RULE) TidTreeModel::onNodeEvent(event);
}

// ---- Edits

bool LEDRulesModel::canDrop(ModelDrop where, const ModelIndex& target, const Items& items) const {
    // Rules can be dropped into a group. Beside a target, only items of the target's own kind are
    // accepted. Both sides of the first group are refused; the place behind it is reached by
    // dropping in front of the second group.
    const Item place = itemAt(target);
    if (!place || items.empty()) return false;
    if (where == ModelDrop::Into ? !isLedGroup(place) : isFirstLedGroup(place)) return false;
    const uint16_t tid = where == ModelDrop::Into ? uint16_t(TID_LED_RULE) : place->getTid();
    return std::ranges::all_of(
        items, [&](const Item& item) { return item->getTid() == tid && !isFirstLedGroup(item); });
}

std::optional<ModelSelection> LEDRulesModel::dropSelection(ModelDrop where, const ModelIndex& target,
                                                           const ModelSelection& selection) {
    // Rules whose group is moved too go along with it. Without them the list can consist of groups
    // alone, as canDrop demands beside a group.
    Items moved = withoutRulesOfListedGroups(itemsOf(selection));
    const Item place = itemAt(target);
    const auto isMoved = [&](const Item& item) { return std::ranges::find(moved, item) != moved.end(); };
    if (!canDrop(where, target, moved) || isMoved(place)) return std::nullopt;

    const auto siblings = where == ModelDrop::Into ? place->getGroup(TID_LED_RULE) : place->getGroup();
    // Finds the first item from the drop place on that stays where it is; null means the end. In A
    // B C D, dropping A and C after B skips B and C and finds D.
    Item successor = where == ModelDrop::Into ? nullptr : place;
    while (successor && (isMoved(successor) || (successor == place && where == ModelDrop::After)))
        successor = siblings->itemAt(uint32_t(successor->indexInGroup() + 1));
    runAsStep(place->getSetup(), translate("Insert LED Rules"), [&] {
        // Each item goes directly in front of the same successor, so the moved items keep their
        // order. The reference matters: an item from another group is replaced by its copy, which
        // the returned selection needs.
        for (Item& item : moved) item = moveInFrontOf(item, *siblings, successor);
    });
    return selectionOf(moved);
}

bool LEDRulesModel::eraseSelection(const ModelSelection& selection) {
    Items removed = itemsOf(selection);
    std::erase_if(removed, [](const Item& item) { return item->isPredefined(); });
    // Returns before runAsStep, so that no empty undo step is made.
    if (removed.empty()) return false;
    runAsStep(removed.front()->getSetup(), translate("Remove LED Rules/Groups"), [&] {
        // Removing a group takes its rules with it. If they were selected too, they are no longer
        // valid when their turn comes.
        for (const Item& item : removed)
            if (item->isValid()) item->remove();
    });
    return true;
}

// ---- What is shown

void LEDRulesModel::sort(const Model& source, std::vector<int>& rows, int column,
                         quor::ModelSortMode mode) const {
    // The items are stored by source row number and later looked up with the values in rows, so
    // rows must hold each number from 0 to its size minus one.
    Items items;
    for (int row = 0; row < int(rows.size()); ++row)
        items.push_back(itemAt(source.mapToModel({row, 0}, this)));
    if (std::ranges::find(items, Item()) != items.end()) return; // the rows are outdated

    const bool isAscending = mode == quor::ModelSortMode::Ascending;
    // Rows of different groups are compared by their groups, which keeps the rules together below
    // their own group. Within a group, its own row comes first in both directions.
    const auto groupOf = [](const Item& item) { return isLedGroup(item) ? item : item->getParent(); };
    std::ranges::sort(rows, [&](int leftRow, int rightRow) {
        const Item &left = items[leftRow], &right = items[rightRow];
        if (groupOf(left) != groupOf(right))
            return comesBefore(groupOf(left), groupOf(right), column, isAscending);
        if (isLedGroup(left) || isLedGroup(right)) return !isLedGroup(right);
        return comesBefore(left, right, column, isAscending);
    });
}

String LEDRulesModel::getText(const ModelIndex& index, ValueRole role) const {
    const Item item = itemAt(index);
    if (role == ValueRole::SecondText && isLedGroup(item)) return screensToolTip(*item);
    // Past this point the role is Text and the item isn't null.
    if (role != ValueRole::Text || !item) return {};
    if (index.column() != PriorityColumn) return item->getString(VID_NAME);
    return isLedGroup(item) ? String() : quor::toString(priorityOfRule(*item));
}

quor::Variant LEDRulesModel::getValue(const ModelIndex& index, ValueRole role) const {
    // The column id doesn't depend on an item, so it is answered before any lookup.
    if (role == ValueRole::ColumnId && index.column() >= 0 && index.column() < columnCount())
        return index.column();
    const Item item = role == ValueRole::Icon && index.column() == NameColumn ? itemAt(index) : nullptr;
    return item ? qwx::toVariant(isLedGroup(item) ? groupIcon : ruleIcon) : Model::getValue(index, role);
}

String LEDRulesModel::getHeaderText(int column, const ModelIndex&) const {
    return column == NameColumn       ? translate("Name")
           : column == PriorityColumn ? translate("Priority")
                                      : String();
}

// A group has no priority, so its name takes up both columns and its second cell gets a span of 0.
int LEDRulesModel::columnSpan(const ModelIndex& index) const {
    if (!isLedGroup(itemAt(index))) return 1;
    return index.column() == NameColumn ? columnCount() : 0;
}
