/*
 * Lists the events on one screen's page that belong to the chosen action, sorted by priority, and
 * edits them. `setScreen` and `setAction` choose what `readEffects` picks from the setup. Edits
 * change the setup's items inside `runAsStep`, not the rows, and number the priorities from 0
 * again. The rows follow when the setup tells its change and the base class rebuilds.
 */
#include "features/events/event_effect_selected_model.h"

#include <algorithm>

#include "features/events/keypad_events.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"

using quor::RCPtr;
using quor::translate;

namespace {

std::set<uint8_t> keysOfAction(const KeypadEvents& events, const EventActionEntry& action) {
    // A button or a removed channel has one key. A channel can have several event gauges, and the
    // effects under each of their keys belong to it.
    if (!action.channel) return {action.key};
    std::set<uint8_t> keys;
    // The action can outlive its channel's item. No keys then match, so the list is empty.
    if (!action.channel->isValid()) return keys;
    for (const RCPtr<SetupItem>& gauge : events.eventGaugesForChannel(*action.channel))
        keys.insert(keyOf(*gauge));
    return keys;
}

void renumberEffects(const std::vector<EventEffectEntry>& effects) {
    // The place becomes the priority, so the order C, A, B gives C 0, A 1 and B 2. Each entry must
    // have an event.
    for (size_t place = 0; place < effects.size(); ++place)
        effects[place].event->changeValueT<uint16_t>(VID_PRIORITY, quor::narrow_cast<uint16_t>(place));
}

} // namespace

void EventEffectSelectedModel::setScreen(std::optional<uint16_t> newScreen) {
    if (std::exchange(screen, newScreen) != screen) rebuild();
}

void EventEffectSelectedModel::setAction(std::optional<EventActionEntry> newAction) {
    // Compares with the member, because `newAction` has already been moved from.
    if (std::exchange(shownAction, std::move(newAction)) != shownAction) rebuild();
}

RCPtr<SetupItem> EventEffectSelectedModel::screenItem() const {
    return getSetup() && screen ? getPageItem(*getSetup(), *screen) : nullptr;
}

EventEffectSelectedModel::Container EventEffectSelectedModel::readEffects() const {
    Container effects;
    if (!screen || !shownAction) return effects;
    const KeypadEvents events(*getSetup());
    const std::set<uint8_t> keys = keysOfAction(events, *shownAction);
    for (const RCPtr<SetupItem>& event : events.keypadEvents(*screen)) {
        if (!keys.contains(keyOf(*event)) || kindOf(*event) != shownAction->kind) continue;
        // Incomplete events aren't listed, so renumbering leaves their priority as it is.
        if (const auto effect = EventEffectEntry::ofEvent(event)) effects.push_back(*effect);
    }
    // A missing priority counts as 0, and equal ones keep their order on the page: events with 2,
    // none and 0 are listed as second, third, first.
    std::ranges::stable_sort(effects, {}, [](const EventEffectEntry& effect) {
        return effect.event->getValueOr<uint16_t>(VID_PRIORITY, 0);
    });
    return effects;
}

int EventEffectSelectedModel::rowOfEvent(const SetupItem& event) const {
    const auto found = std::ranges::find(rows(), &event, [](const auto& each) { return each.event.get(); });
    return found == rows().end() ? -1 : int(found - rows().begin());
}

uint8_t EventEffectSelectedModel::keyForNewEffect() const {
    // Needs an action, which `canAdd` has checked before `addEffects` gets here.
    if (!shownAction->channel) return shownAction->key;
    if (!shownAction->channel->isValid())
        throw quor::Exception(translate("Could not find action output channel node"));
    return KeypadEvents(*getSetup()).userEventForChannel(shownAction->channel);
}

void EventEffectSelectedModel::addEffects(std::span<const EventEffectEntry> added) {
    if (!canAdd()) return;
    runAsStep(*getSetup(), translate("Add event effect"), [&] {
        Container effects = readEffects();
        const size_t before = effects.size();
        for (EventEffectEntry effect : added) {
            const auto isSame = [&](const EventEffectEntry& other) { return other.isSameEffect(effect); };
            // `effects` grows in this loop, so an effect that occurs twice in `added` is added
            // once. Effects on a channel that has since been removed are skipped.
            if (std::ranges::any_of(effects, isSame) || (effect.target && !effect.target->isValid()))
                continue;
            effect.event = KeypadEvents::appendKeypadEvent(*screenItem(), effect.code, keyForNewEffect(),
                                                           shownAction->kind, effect.target);
            if (effect.code == EventEffectCode::OpenScreen)
                effect.event->insertValueT<uint16_t>(VID_COUNT, effect.screen);
            effects.push_back(std::move(effect));
        }
        if (effects.size() == before) return;
        // New effects come after the present ones: with 3 present and 2 added, the new ones get 3
        // and 4.
        renumberEffects(effects);
        KeypadEvents(*getSetup()).purgeEventGauges();
    });
}

std::vector<int> EventEffectSelectedModel::rowsOf(const quor::ModelSelection& selection) const {
    std::vector<int> selected = selection.rows();
    std::erase_if(selected, [this](int row) { return row < 0 || row >= rowCount(); });
    return selected;
}

bool EventEffectSelectedModel::eraseSelection(const quor::ModelSelection& selection) {
    const std::vector<int> selected = rowsOf(selection);
    if (selected.empty()) return false;
    runAsStep(*getSetup(), translate("Remove event effect"), [&] {
        for (const int row : selected)
            if (rows()[row].event->isValid()) rows()[row].event->remove();
        // Reads the setup again, since the removed events must not take part. If the middle one of
        // 0, 1, 2 is removed, the others become 0 and 1.
        renumberEffects(readEffects());
        KeypadEvents(*getSetup()).purgeEventGauges();
    });
    return true;
}

bool EventEffectSelectedModel::moveSelection(const quor::ModelSelection& selection, int direction) {
    const int step = direction < 0 ? -1 : 1;
    std::vector<int> selected = rowsOf(selection);
    // Moving down has to start with the lowest row. For rows 1 and 2 of A, B, C, D this gives A,
    // B, D, C and then A, D, B, C; in ascending order, B would be carried along twice.
    if (step > 0) std::ranges::reverse(selected);
    // After the reversal, the first row is the outermost in either direction. If it can't move,
    // none of them does, so the selected rows keep their distances.
    if (selected.empty() || selected.front() + step < 0 || selected.front() + step >= rowCount())
        return false;
    Container effects = rows();
    // Swaps in a copy, whose order is then written to the setup as priorities.
    for (const int row : selected) std::swap(effects[row], effects[row + step]);
    runAsStep(*getSetup(), translate("Re-order event effect"), [&] { renumberEffects(effects); });
    return true;
}
