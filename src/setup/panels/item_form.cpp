/*
 * Builds one property set for each shown item and merges the sets into the single object that the
 * form displays. `setItems` and `redefine` lead to `defineAll`, which discards the old sets and
 * builds new ones from `wanted`. A change in the setup marks the form as stale, and
 * `refreshIfStale` then drops removed items and reads the values again, for a hidden form at a
 * later update event.
 */
#include "setup/panels/item_form.h"

#include <utility>

#include "framework/base/value_scope.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "widgets/inputs/cancel_press.h"
#include "widgets/properties/multi_properties.h"

ItemForm::ItemForm(wxWindow* parent, Definition define)
    : PropertyForm(parent), define(std::move(define)), shown(std::make_unique<MultiProperties>()) {
    watcher.changed.connect(this, [this] {
        isStale = true;
        refreshIfStale();
    });
    Bind(wxEVT_UPDATE_UI, [this](wxUpdateUIEvent& event) {
        event.Skip();
        refreshIfStale();
    });
}

ItemForm::~ItemForm() {
    sets.clear(); // editors must not write while their window is destroyed
    setObject(nullptr);
}

Properties& ItemForm::properties() const {
    return *shown;
}

void ItemForm::setItem(const Item& item) {
    setItems({item});
}

void ItemForm::setItems(const std::vector<Item>& newItems) {
    // This must be a copy, as `refreshIfStale` passes `wanted` itself. The properties are then
    // rebuilt only if one of its items was removed.
    std::vector<Item> present = newItems;
    std::erase_if(present, [](const Item& item) { return !item || !item->isValid(); });
    if (present == wanted) return;
    wanted = std::move(present);
    qwx::cancelPress(*this);
    redefine();
}

/// Creates the properties again. Old editors may then write their text and call this function again.
void ItemForm::redefine() {
    // A nested call only sets this flag and returns. The loop below then runs `defineAll` once
    // more, so sets aren't cleared while they are being built.
    isDefinitionWanted = true;
    if (isDefining) return;
    const quor::ValueScope defining(isDefining, true);
    while (std::exchange(isDefinitionWanted, false)) defineAll();
}

void ItemForm::defineAll() {
    // Sets of removed items go first, because closing the old editors below may still write text
    // into the remaining ones.
    std::erase_if(sets, [](const ItemProperties& each) { return !each.item->isValid(); });
    setObject(nullptr);
    shown->clear();
    sets.clear();

    std::erase_if(wanted, [](const Item& item) { return !item->isValid(); });
    watcher.watch(wanted.empty() ? nullptr : &wanted.front()->getSetup());
    setup = wanted.empty() ? nullptr : wanted.front()->getSetup().shared_from_this();
    undoTarget = setup ? std::make_unique<SetupUndoTarget>(*setup) : nullptr;
    std::vector<Properties*> objects;
    for (const Item& item : wanted) {
        sets.push_back({item, std::make_unique<Properties>(undoTarget.get())});
        objects.push_back(sets.back().set.get());
        define(*objects.back(), item);
    }
    Properties nothing;
    shown->showSelection(nothing, objects);
    setObject(&shown->tree());
    Enable(!setup || setup->getSetupKind() != Setup::Kind::Locked);
    isStale = false;
}

/// Updates the form if it is visible. Hidden forms wait, to save time.
void ItemForm::refreshIfStale() {
    if (!isStale) return;
    setItems(wanted);
    // A hidden form keeps `isStale` set, as the exchange isn't reached. After a rebuild in
    // `setItems` the flag is already false, and the new properties need no refresh.
    if (!IsShownOnScreen() || !std::exchange(isStale, false)) return;
    // While a property is refreshed, a listener may call `setItems`, which destroys all properties.
    std::vector<quor::GuardedPtr<Properties>> refreshed;
    for (const ItemProperties& each : sets) refreshed.emplace_back(each.set.get());
    for (const auto& set : refreshed)
        if (set) set->refresh();
}
