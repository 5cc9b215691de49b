/*
 * Finds out in which units an item sees a channel, and how its limits must be converted when these
 * units change. `readChannel` resolves the reference, lets `makerOfNumber` find the channel that
 * computes the number, and asks `ChangedNumbers` for its former units. `followUnits` compares the
 * result with the units of a limit. In each run, `follow` has to come before `readChannel`, as it
 * is what finds the changes since the last run.
 */
#include "checks/channel_as_read.h"

#include <algorithm>
#include <utility>

#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/foreign_units.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/lap_speeds.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"

using quor::RCPtr;
using quor::units::UnitID;
using quor::units::UnitScaling;

namespace {

/// Returns the channel that computes this channel's number.
RCPtr<SetupItem> makerOfNumber(RCPtr<SetupItem> channel) {
    constexpr int mostChannels = 64; // channels may form a loop
    for (int count = 0; channel && count < mostChannels; ++count) {
        const RCPtr<SetupItem> primary = primaryChannelItem(channel);
        const bool isConverted = InputModifierChain::kindOf(*channel) == ModifierKind::Conversion;
        const RCPtr<SetupItem> speed = findAveragedSpeed(*channel);
        // The search ends at a channel that is its own primary and neither averages a speed,
        // converts, nor takes over the units of its input.
        if (primary == channel && !speed && !isConverted && !isUnitsTransparent(*channel)) return channel;
        const RCPtr<SetupItem> next = speed                ? speed
                                      : primary == channel ? channel->getReference(RID_INPUT)
                                                           : primary;
        // A number in a CAN frame has the units of its channel.
        if (!next || (isInputSourceTid(next->getTid()) && getSensorUnits(*next).isEmpty())) return channel;
        channel = next;
    }
    // Reached for a null channel, or if 64 steps lead to no maker. `readChannel` then leaves
    // `made` empty.
    return {};
}

} // namespace

void ChangedNumbers::follow(const std::vector<RCPtr<SetupItem>>& channels) {
    // Changes count for one run only.
    former.clear();
    for (const RCPtr<SetupItem>& channel : channels) {
        const ChannelNumber now{getSensorUnits(*channel), signalScaling(*channel)};
        const auto [place, isNew] = known.try_emplace(channel, now);
        // A channel seen for the first time has no former number, so it isn't a change. For a
        // known one, the old number moves to `former` and the new one takes its place.
        if (!isNew && place->second != now) former.emplace(channel, std::exchange(place->second, now));
    }
    constexpr size_t fewChannels = 500;
    // Purges only when the map has doubled, so that not every run pays for it: first at 1000
    // entries, and if 800 of them remain, next at 1600.
    if (known.size() < 2 * std::max(countAfterPurge, fewChannels)) return;
    std::erase_if(known, [](const auto& entry) { return !entry.first->isValid(); });
    countAfterPurge = known.size();
}

void ChangedNumbers::noteUnits(const RCPtr<SetupItem>& channel) {
    const auto found = known.find(channel);
    // `known` keeps the old units on purpose, so the next `follow` finds the difference again. If
    // `follow` has already noted a change in this run, `emplace` leaves that older number in
    // place.
    if (found != known.end() && found->second.units != getSensorUnits(*channel))
        former.emplace(channel, found->second);
}

std::optional<ChannelNumber> ChangedNumbers::before(const RCPtr<SetupItem>& channel) const {
    const auto found = former.find(channel);
    return found == former.end() ? std::nullopt : std::optional(found->second);
}

std::optional<ChannelAsRead> readChannel(const RCPtr<SetupItem>& reader, uint16_t number,
                                         const ChangedNumbers& changes) {
    const InputModifierChain chain(reader, number);
    const RCPtr<SetupItem> channel = chain.source();
    if (!channel) return std::nullopt;
    const RCPtr<SetupItem> maker = makerOfNumber(channel);
    // A channel that passes on a missing one counts as missing, too.
    if (maker && isUnitsTransparent(*maker) && findLostChannel(*maker, RID_INPUT)) return std::nullopt;
    ChannelAsRead now{.shown = sourceUnits(chain),
                      .made = maker ? getSensorUnits(*maker) : UnitID(),
                      .madeBefore = {},
                      .isPassedOn = maker != primaryChannelItem(channel)};
    now.madeBefore = now.made;
    if (const std::optional<ChannelNumber> before = changes.before(maker)) {
        now.madeBefore = before->units;
        const std::optional<SignalScaling> scaling = signalScaling(*maker);
        // If either scaling is missing, there is nothing to compare, and the number counts as the
        // same.
        now.isSameNumber = !before->scaling || !scaling ||
                           (before->scaling->scaling == scaling->scaling &&
                            before->scaling->isReciprocal == scaling->isReciprocal);
    }
    return now;
}

UnitID ChannelAsRead::meaningOf(const UnitID& label) const {
    const UnitID meant = unitsOfDatabase(label);
    return meant.quantity == shown.quantity ? meant : label;
}

LimitUnits followUnits(SetupItem& reference, const std::optional<ChannelAsRead>& now, const UnitID& label) {
    // Has three states: empty if the reference was never compared, true while the limit waits for
    // units, and false once it is settled.
    const std::optional<bool> wasWaiting = reference.getValueTP<bool>(VID_LIMITS_WAIT);
    const auto wait = [&](bool waits) { reference.changeValueT<bool>(VID_LIMITS_WAIT, waits); };
    // Without a channel, the limit keeps its units and waits, so that it can be converted when the
    // channel is back.
    if (!now) {
        wait(true);
        return {label, label};
    }
    const UnitID own = now->meaningOf(label);
    const Setup& setup = reference.getSetup();
    const auto convert = [&](const UnitID& from, const UnitID& to) {
        return findUnitsConversion(setup, from, to);
    };
    if (now->shown.isEmpty()) {
        if (!wasWaiting) {
            wait(false);
            return {own, {}}; // a newly chosen channel without units
        }
        // A limit without units has nothing to be converted later, so it doesn't wait.
        wait(!own.isEmpty());
        // A channel that loses its units shows the number as it was computed.
        const bool isLost = now->made.isEmpty() && !now->madeBefore.isEmpty();
        const auto scaling = isLost && !own.isEmpty() ? convert(own, now->madeBefore) : std::nullopt;
        return scaling ? LimitUnits{own, now->madeBefore, *scaling} : LimitUnits{own, own};
    }
    const auto direct = own.isEmpty() ? std::nullopt : convert(own, now->shown);
    // Limits aren't converted to the volts that a new channel passes on until it has units of its own.
    if (wasWaiting.value_or(false) && !direct && !own.isEmpty() && now->isPassedOn) return {own, own};
    wait(false);
    if (direct) return {own, now->shown, *direct};
    // Only the name of the channel's number has changed: 2 V are 2 bar now.
    const bool isRenamed = wasWaiting && now->madeBefore != now->made;
    // Takes the limit to the former units of the number, reads it in the new ones, and converts
    // that to the shown units. If V became bar and kPa are shown, a limit of 2000 mV is 2 V, then
    // 2 bar, then 200 kPa. If either step is impossible, only the units change.
    const auto toNumber = isRenamed ? convert(own, now->madeBefore) : std::nullopt,
               toShown = isRenamed ? convert(now->made, now->shown) : std::nullopt;
    return {own, now->shown, toNumber && toShown ? toNumber->then(*toShown) : UnitScaling()};
}
