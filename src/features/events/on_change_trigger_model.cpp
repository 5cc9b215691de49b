/*
 * Keeps the chosen and the available channels in two lists and translates between them and the
 * setup. Moves change only the lists; `apply` then stores the choice as two output channels, each
 * with a timer as its sensor and an event that opens or leaves the screen. When the setup is
 * updated, the lists are rebuilt, from the stored triggers or, while moves are pending, from the
 * current selection. Times skip the lists and are written directly to both timers. The setup is
 * held weakly, so methods lock it before they use it.
 */
#include "features/events/on_change_trigger_model.h"

#include <algorithm>

#include "features/events/keypad_events.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/sensors/sensor_types.h"

using quor::RCPtr;
using quor::translate;

namespace {

/// A channel that opens or closes the screen. Its sensor has the same name.
struct OnChangeOutput {
    // Also the key by which channel and timer are found again, so it is stored untranslated.
    const char* name;
    uint8_t direction;
    const char* creation;
};

constexpr OnChangeOutput openingOutput{"On Change Trigger", 0, "Create On Change Trigger Output"};
constexpr OnChangeOutput revertingOutput{"On Change Revert Trigger", 1,
                                         "Create On Change Revert Trigger Output"};
// In milliseconds. A new timer starts with the shortest timeout.
constexpr uint16_t shortestRevertTimeout = 1000;
constexpr uint16_t longestRevertTimeout = 30000;

// `apply` uses the numeric item without checking for it, so a channel without one must not get
// into the lists. The two outputs are excluded because they would otherwise trigger themselves.
bool canBeOnChangeTrigger(UnifiedChannel& channel) {
    const char* const reserved[] = {"EVENT MGR", openingOutput.name, revertingOutput.name,
                                    "_LTM_DATA_COLLATOR_"};
    return channel.firstMatching(ChannelFlag::Numeric) &&
           std::ranges::none_of(reserved, [&](const char* name) { return channel.name() == name; });
}

RCPtr<SetupItem> findOnChangeItem(const Setup& setup, uint16_t tid, const OnChangeOutput& output) {
    return setup.getInfoItem()->findLocalUtf8(tid, VID_NAME, output.name);
}

RCPtr<SetupItem> findOrCreateOnChangeTimer(Setup& setup, const OnChangeOutput& output) {
    if (RCPtr<SetupItem> timer = findOnChangeItem(setup, TID_ON_CHANGE, output)) return timer;
    return runAsStep(setup, translate("Create %0").arg(output.name), [&] {
        RCPtr<SetupItem> timer = setup.getInfoItem()->appendItem(TID_ON_CHANGE);
        timer->setUtf8(VID_NAME, output.name);
        timer->insertValueT<uint8_t>(VID_DIRECTION, output.direction);
        timer->insertValueT<uint16_t>(VID_TIME_DELAY_MS, 0);
        timer->insertValueT<uint16_t>(VID_MILLISECS, shortestRevertTimeout);
        return timer;
    });
}

// The timer is looked up first, so one that is left from removed triggers is used again with its
// times.
RCPtr<SetupItem> findOrCreateOnChangeOutput(Setup& setup, const OnChangeOutput& output) {
    if (RCPtr<SetupItem> channel = findOnChangeItem(setup, TID_OUTPUT, output)) return channel;
    return runAsStep(setup, translate(output.creation), [&] {
        RCPtr<SetupItem> channel = setup.getInfoItem()->appendItem(TID_OUTPUT);
        channel->setUtf8(VID_NAME, output.name);
        channel->insertValueT<SensorOutputType>(VID_OUTPUT_TYPE, SensorOutputType::Numeric);
        channel->insertValueT<uint8_t>(VID_PREDEFINED, 1);
        channel->setReference(RID_SENSOR, findOrCreateOnChangeTimer(setup, output));
        return channel;
    });
}

/// Returns the number of the "On Change Screen"; UINT16_MAX if the display has none.
uint16_t onChangePageOf(const Setup& setup) {
    return setup.getDisplayType().id == DISPLAY_KLX_JW7 ? PAGE_ON_CHANGE_SCREEN : UINT16_MAX;
}

} // namespace

OnChangeTriggerModel::OnChangeTriggerModel(Setup& open) : setup(open.weak_from_this()) {
    for (List* const list : {&available, &selected}) {
        auto& column = list->traits().columns.emplace_back();
        column.text = translate("Channel");
        column.textGetter = [](const Row& channel) { return channel ? channel->name() : quor::String(); };
    }
    // Has to be set before listening starts, so that the first update emits `changed` only if a
    // time really differs.
    toldTimes = {initialDelay(), revertTimeout()};
    revert();
    open.addUpdateListener(this);
}

OnChangeTriggerModel::~OnChangeTriggerModel() {
    if (const auto open = setup.lock()) open->removeUpdateListener(this);
}

// ---- The lists

void OnChangeTriggerModel::onEndUpdate(bool hadEvents) {
    if (!hadEvents) return;
    // Channels may have been added or deleted, so both lists are rebuilt even if moves are
    // pending. Passing the selection through `select` keeps those moves and drops channels that no
    // longer exist.
    select(hasMoves ? selected.rows() : storedTriggers());
    const std::pair times(initialDelay(), revertTimeout());
    if (std::exchange(toldTimes, times) != times) changed.emit();
}

// Reads only the opening output, as `apply` gives both outputs the same inputs. A reference that
// leads to no channel becomes an empty row, which `select` drops.
OnChangeTriggerModel::Rows OnChangeTriggerModel::storedTriggers() const {
    Rows triggers;
    const auto open = setup.lock();
    if (const auto output = open ? findOnChangeItem(*open, TID_OUTPUT, openingOutput) : nullptr)
        for (const uint16_t number : getReferenceNumbers(*output))
            triggers.emplace_back(unifiedChannelOfItem(output->getReference(number)));
    return triggers;
}

// Fills both lists together, so that a usable channel is in exactly one of them. With the channels
// A, B and C, choosing {empty, B} gives B as selected, and A and C as available.
void OnChangeTriggerModel::select(Rows chosen) {
    std::erase_if(chosen, [](const Row& channel) { return !channel || !canBeOnChangeTrigger(*channel); });
    Rows others;
    if (const auto open = setup.lock())
        for (const auto& channel : open->part<UnifiedChannelModel>().rows())
            if (canBeOnChangeTrigger(*channel) &&
                std::ranges::find(chosen, Row(channel.get())) == chosen.end())
                others.emplace_back(channel.get());
    available.assign(std::move(others));
    selected.assign(std::move(chosen));
}

void OnChangeTriggerModel::moveToSelected(const quor::ModelSelection& selection) {
    std::vector<int> rows = selection.rowsInOrder();
    std::erase_if(rows, [this](int row) { return row < 0 || row >= available.rowCount(); });
    Rows chosen = selected.rows();
    // Cuts the moved rows to the space that is left: with 62 channels chosen and 5 rows to move,
    // 64 - 62 = 2 rows remain. The inner minimum keeps the unsigned difference from wrapping if
    // the setup already holds more than 64.
    rows.resize(std::min(rows.size(), mostTriggers - std::min(mostTriggers, chosen.size())));
    // Sorted only after the cut: the order of the selection decides which rows fit, the order of
    // the list decides how they are appended.
    std::ranges::sort(rows);
    for (const int row : rows) chosen.push_back(available.rows()[size_t(row)]);
    hasMoves |= !rows.empty();
    select(std::move(chosen));
}

void OnChangeTriggerModel::moveToAvailable(const quor::ModelSelection& selection) {
    Rows chosen = selected.rows();
    for (const int row : selection.rows()) {
        if (row < 0 || row >= std::ssize(chosen)) continue;
        // Emptied rather than erased, so that the remaining row numbers stay valid. Moving rows 0
        // and 2 of {A, B, C} leaves {empty, B, empty}, from which `select` makes {B}.
        chosen[size_t(row)].reset();
        hasMoves = true;
    }
    select(std::move(chosen));
}

void OnChangeTriggerModel::revert() {
    // From here on, updates follow the stored triggers again.
    hasMoves = false;
    select(storedTriggers());
}

// ---- The setup

void OnChangeTriggerModel::apply() {
    const auto open = setup.lock();
    if (!open) return;
    // A copy, because the list itself is replaced when an update of the setup ends.
    const Rows chosen = selected.rows();
    if (chosen.empty()) return removeTriggers();
    runAsStep(*open, translate("Set On Change Triggers"), [&] {
        const RCPtr<SetupItem> opening = findOrCreateOnChangeOutput(*open, openingOutput);
        const RCPtr<SetupItem> reverting = findOrCreateOnChangeOutput(*open, revertingOutput);
        for (const RCPtr<SetupItem>& output : {opening, reverting}) {
            output->removeReference(0);
            // Inputs are numbered consecutively from here, and the loop after them removes what a
            // longer list left behind. If 5 were stored and 3 are chosen, offsets 0 to 2 are
            // overwritten and removal starts at offset 3.
            uint16_t number = RID_INPUT;
            for (const Row& channel : chosen)
                setSourceItem(output, number++, channel->firstMatching(ChannelFlag::Numeric)->item());
            while (isInputNumber(number)) output->removeReference(number++);
        }
        constexpr uint16_t priority = 1;
        const uint16_t page = onChangePageOf(*open);
        KeypadEvents events(*open);
        // The screen can be opened from any screen but left only from itself, so the two events
        // differ in their page and can share a key.
        events.createOutputEvent(opening, PAGE_ALL_SCREENS, EventEffectCode::OpenScreen,
                                 EventKey::OnChangePage, priority, page);
        events.createOutputEvent(reverting, page, EventEffectCode::RevertToPreviousScreen,
                                 EventKey::OnChangePage, priority, page);
    });
    // Reached only if the step succeeded; after an exception the moves stay pending.
    revert();
}

void OnChangeTriggerModel::removeTriggers() {
    const auto open = setup.lock();
    if (!open) return;
    runAsStep(*open, translate("Remove On Change Triggers"), [&] {
        for (const OnChangeOutput& output : {openingOutput, revertingOutput})
            if (const RCPtr<SetupItem> channel = findOnChangeItem(*open, TID_OUTPUT, output))
                channel->remove();
        for (const uint16_t page : {PAGE_ALL_SCREENS, onChangePageOf(*open)})
            KeypadEvents(*open).removeUserEvent(page, EventKey::OnChangePage);
    });
    revert();
}

// ---- The times

uint16_t OnChangeTriggerModel::time(uint16_t vid) const {
    // The opening timer speaks for both, since `setTime` gives them the same value.
    const auto open = setup.lock();
    const auto timer = open ? findOnChangeItem(*open, TID_ON_CHANGE, openingOutput) : nullptr;
    return timer ? timer->getValueOr<uint16_t>(vid, 0) : 0;
}

void OnChangeTriggerModel::setTime(uint16_t vid, uint16_t milliseconds, const quor::String& stepName) {
    const auto open = setup.lock();
    if (!open) return;
    // Creates missing timers, so the times can be set before there are any triggers. Both timers
    // change in one step.
    runAsStep(*open, stepName, [&] {
        for (const OnChangeOutput& output : {openingOutput, revertingOutput})
            findOrCreateOnChangeTimer(*open, output)->changeValueT<uint16_t>(vid, milliseconds);
    });
}

uint16_t OnChangeTriggerModel::initialDelay() const {
    return time(VID_TIME_DELAY_MS);
}

uint16_t OnChangeTriggerModel::revertTimeout() const {
    return time(VID_MILLISECS);
}

void OnChangeTriggerModel::setInitialDelay(uint16_t milliseconds) {
    // Without a timer the delay reads as 0, so setting 0 creates nothing.
    if (milliseconds != initialDelay())
        setTime(VID_TIME_DELAY_MS, milliseconds, translate("Set On Change Trigger Initial Delay"));
}

void OnChangeTriggerModel::setRevertTimeout(uint16_t milliseconds) {
    if (milliseconds == revertTimeout()) return;
    // In range after this: 500 becomes 1000, and 40000 becomes 30000.
    setTime(VID_MILLISECS, std::clamp(milliseconds, shortestRevertTimeout, longestRevertTimeout),
            translate("Set On Change Trigger Revert Timeout"));
}
