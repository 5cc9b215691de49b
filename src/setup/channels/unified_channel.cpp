/*
 * Presents a primary channel and its companions as one channel. Name, flags and units are derived
 * from the members and noted here. A change calls `markDirty`, which reports the channel to the
 * owning model, and the model's update then calls `settle` to derive everything again. Between
 * these two calls, unit queries ignore the noted units and work them out from the members or by
 * walking up the sources. Edits run in an undo scope and are passed on to the members or written
 * to the primary item.
 */
#include "setup/channels/unified_channel.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_order.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/sensors/maths_sensor.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"

using quor::RCPtr;
using quor::String;
using quor::units::UnitID;

namespace {

/// The cross reference of the primary channel for a kind of companion.
struct CompanionReference {
    UnifiedChannel::Member member;
    // This reference leads from the primary item to the companion. The way back is
    // `RID_SENSOR_OUTPUT` for each kind.
    uint16_t number;
};
constexpr CompanionReference companionReferences[] = {
    {UnifiedChannel::Member::Raw, RID_RAW_COMPANION},
    {UnifiedChannel::Member::Units, RID_UNITS_COMPANION},
    {UnifiedChannel::Member::Revert, RID_REVERT_COMPANION},
};

/// Uses the output units as input units if the sensor doesn't convert the value.
void takeOutputUnits(UnifiedChannel& channel) {
    SetupItem& item = *channel.item();
    const RCPtr<SetupItem> sensor = item.getReference(RID_SENSOR);
    const UnitID output = getNamedUnits(item);
    if (output.isEmpty() || getInputUnits(item) == output || item.isPredefined() || isSensorFromLibrary(item))
        return;
    // An identity scalar passes the number on unchanged, so the input can take the output units if
    // the source shows the same quantity. Sensor types with `keepsUnits` don't need that test.
    const bool isLinear = isIdentityScalar(sensor.get()) &&
                          channel.setupChannel()->sourceDisplayUnits().quantity == output.quantity;
    if (isLinear || sensorTypeInfoOf(sensor.get()).keepsUnits) ::setInputUnits(item, output);
}

} // namespace

UnifiedChannel::UnifiedChannel(UnifiedChannelModel& owner, SetupChannel& primary)
    : Channel(primary.item()), owner(owner) {
    members[static_cast<size_t>(Member::Primary)] = &primary;
    primary.setUnifiedChannel(this);
    // `settled` starts as true, so this first call reports the new channel to the model.
    markDirty();
}

// ---- Members

SetupChannel* UnifiedChannel::member(Member which) const {
    // A member whose item has become invalid counts as missing, even while its channel object
    // still exists.
    SetupChannel* const channel = members[static_cast<size_t>(which)].get();
    return channel && channel->item()->isValid() ? channel : nullptr;
}

std::optional<UnifiedChannel::Member> UnifiedChannel::companionKind(const SetupItem& primary,
                                                                    const SetupItem& companion) {
    for (const CompanionReference& reference : companionReferences)
        if (getXref(primary, reference.number) == &companion) return reference.member;
    return std::nullopt;
}

void UnifiedChannel::insert(SetupChannel& companion) {
    if (contains(companion)) return;
    const std::optional<Member> kind = companionKind(*item(), *companion.item());
    // Checked before anything is changed, so a refused companion leaves the members as they were.
    if (!kind)
        throw quor::InternalException(
            quor::translate("UnifiedChannel::insert: The setup is corrupted - a channel exists '%0' that is "
                            "not correctly associated with channel '%1'")
                .arg(companion.name())
                .arg(setupChannel() ? setupChannel()->name() : String()));
    companion.setUnifiedChannel(this);
    quor::GuardedPtr<SetupChannel>& place = members[static_cast<size_t>(*kind)];
    // A former companion of the same kind loses its link to this channel, as each kind has one
    // place.
    if (place) place->setUnifiedChannel(nullptr);
    place = &companion;
    markDirty();
}

// `kind` must be one of the kinds in `companionReferences`; the primary channel has no entry
// there. References are written only if they differ, so linking a sound companion again writes
// none. The primary's reference must be set before `insert`, which looks the kind up by it.
void UnifiedChannel::link(Member kind, SetupChannel& companion) {
    const auto reference = std::ranges::find(companionReferences, kind, &CompanionReference::member);
    if (getXref(*item(), reference->number) != companion.item())
        setXref(*item(), reference->number, VID_NAME, *companion.item());
    if (getXref(*companion.item(), RID_SENSOR_OUTPUT) != item())
        setXref(*companion.item(), RID_SENSOR_OUTPUT, VID_NAME, *item());
    companion.reload();
    insert(companion);
}

void UnifiedChannel::relink() {
    for (const CompanionReference& reference : companionReferences)
        if (SetupChannel* const companion = member(reference.member)) link(reference.member, *companion);
}

void UnifiedChannel::release(SetupChannel& companion) {
    // Clears the place and the companion's link back, but leaves the cross references of the items
    // alone.
    std::ranges::replace_if(members, [&](const auto& each) { return each == &companion; }, nullptr);
    companion.setUnifiedChannel(nullptr);
    markDirty();
}

bool UnifiedChannel::contains(const SetupChannel& channel) const {
    // Looks at the places themselves rather than through `member`, so it also finds a channel
    // whose item is no longer valid.
    return std::ranges::any_of(members, [&](const auto& each) { return each == &channel; });
}

std::vector<SetupChannel*> UnifiedChannel::liveMembers() const {
    std::vector<SetupChannel*> live;
    for (const Member which : {Member::Units, Member::Primary, Member::Raw, Member::Revert})
        if (SetupChannel* const each = member(which)) live.push_back(each);
    return live;
}

SetupChannel* UnifiedChannel::displayChannel() {
    SetupChannel* const converted = member(Member::Units);
    return converted ? converted : setupChannel();
}

SetupChannel* UnifiedChannel::firstMatching(ChannelFilterWord filter) {
    for (SetupChannel* each : liveMembers())
        if (passesFilter(filter, each->flags())) return each;
    return nullptr;
}

SetupChannel* UnifiedChannel::channelForItem(const SetupItem& memberItem) {
    for (SetupChannel* each : liveMembers())
        if (each->item() == &memberItem) return each;
    return nullptr;
}

void UnifiedChannel::refresh() {
    // Clears only `isDirty`. `settled` stays false until `settle`, so the channel is still due for
    // the model's check.
    if (!std::exchange(isDirty, false)) return;
    SetupChannel* const shown = displayChannel();
    changeName(shown ? shown->displayName() : String("INVALID"));

    const SetupChannel* const primary = setupChannel();
    const SetupChannel* const raw = member(Member::Raw);
    channelFlags = (primary ? primary->flags() : 0) | (raw ? raw->flags() : 0);
    // The raw companion may add other flags, but only the primary channel decides whether this is
    // a value channel. A text made from a number doesn't become one through that number.
    if (primary && !(primary->flags() & ChannelFlag::ValueChannel))
        channelFlags &= ~ChannelFlag::ValueChannel;
}

void UnifiedChannel::rename(const String& newName) {
    const SetupUndoScope scope(getSetup(),
                               quor::translate("Rename channel '%0' to '%1'").arg(name()).arg(newName));
    // `name()` has to return the old name here and in the loop below, so `changeName` comes last.
    renameChannelInScripts(getSetup().getInfoItem().get(), name(), newName);
    for (SetupChannel* each : liveMembers()) {
        String suffix;
        // Keeps what a member's name has beyond the channel's name. Renaming "Oil" to "Fuel" turns
        // a member "Oil_x" into "Fuel_x".
        each->name().StartsWith(name(), &suffix);
        const String wanted = newName + suffix;
        if (wanted != each->name()) each->rename(freeChannelName(getSetup(), wanted));
    }
    leaveNumberToUsers(*item()); // to those who have waited for the new name
    changeName(newName);
}

void UnifiedChannel::markDirty() {
    isDirty = true;
    // Only the first call after a `settle` reports, so further changes don't add the channel to
    // the model's list again.
    if (std::exchange(settled, false)) owner.reportDirty(*this);
}

bool UnifiedChannel::settle() {
    refresh();
    // Must come before `settled` is set. After that, `displayUnits` could return the noted units,
    // and no change would ever be found.
    const UnitID units = displayUnits();
    quantity = sensorUnits().quantity;
    settled = true;
    return std::exchange(notedDisplayUnits, units) != units;
}

int UnifiedChannel::row() const {
    return ChannelOrder::rowOf(owner.rows(), *this);
}

uint64_t UnifiedChannel::rank() const {
    // Reads the place directly, as the channel has to keep its rank in the sorted rows while its
    // item is already invalid.
    const quor::GuardedPtr<SetupChannel>& primary = members[static_cast<size_t>(Member::Primary)];
    return primary ? primary->rank() : 0;
}

void UnifiedChannel::changeName(const String& newName) {
    // The new name is in place before the report, because the model reads it through `name()`.
    const String oldName = std::exchange(channelName, newName);
    if (oldName != newName) owner.reportName(*this, oldName);
}

void UnifiedChannel::remove() {
    if (!item()->isValid()) return;
    // The scope delays events, so that all members exist until the end.
    const SetupUndoScope scope(getSetup(), quor::translate("Remove channel %0").arg(name()));
    // Everything that used the channel waits for one with the name that the user has given.
    if (const SetupChannel* const shown = member(Member::Units)) redirectEvents(*item(), *shown->item());
    const std::vector<SetupChannel*> all = liveMembers();
    // Backwards, the Revert and Raw companions go first, then the primary channel, and last the
    // Units companion, which reads it.
    for (auto each = all.rbegin(); each != all.rend(); ++each) (*each)->remove();
}

// ---- What it reads, and computes

void UnifiedChannel::setSource(uint16_t number, Channel* newSource) {
    const SetupUndoScope scope(getSetup(), quor::translate("Set primary source on channel '%0'").arg(name()));
    // The primary channel comes first, as it throws if the source isn't possible. The units companion always
    // reads the primary channel.
    for (const Member which : {Member::Primary, Member::Raw, Member::Revert})
        if (SetupChannel* const each = member(which)) each->setSource(number, newSource);
    // The new source may show another quantity, which decides whether the output units can serve
    // as input units.
    if (number == RID_INPUT) takeOutputUnits(*this);
}

RCPtr<SetupItem> UnifiedChannel::changeSensorType(uint16_t sensorTid) {
    SetupChannel* const primary = setupChannel();
    if (!primary) return nullptr;
    const SetupUndoScope scope(getSetup(), quor::translate("Change sensor type"));
    primary->changeSensorType(sensorTid);
    takeOutputUnits(*this);
    // Brings name and flags up to date before the companions are fitted to the new sensor. The
    // companions are updated here at once instead of at the model's next update.
    refresh();
    updateCompanions(*this);
    return sensorItem();
}

// ---- Units

bool UnifiedChannel::inheritsUnits() const {
    // The channel and each stage before its source must pass units on; a single one that doesn't
    // ends the inheritance.
    if (!isUnitsTransparent(*item())) return false;
    return std::ranges::all_of(InputModifierChain(item(), RID_INPUT).stages(),
                               [](const RCPtr<SetupItem>& stage) { return isUnitsTransparent(*stage); });
}

bool UnifiedChannel::inheritsFromItself() const {
    std::unordered_set<const UnifiedChannel*> known;
    const UnifiedChannel* channel = this;
    // `known` ends the walk in a loop that this channel only leads into. If A reads B while B and
    // C read each other, the walk from A stops at the second visit to B and returns false.
    while (channel && channel->inheritsUnits() && known.insert(channel).second) {
        SetupChannel* const source = channel->source();
        channel = source ? source->unifiedChannel() : nullptr;
        if (channel == this) return true;
    }
    return false;
}

UnitID UnifiedChannel::inheritedUnits() const {
    // In a loop, the channel would inherit its own units.
    if (unitsMode() == ChannelUnitsMode::Override && inheritsFromItself()) return {};
    std::unordered_set<const UnifiedChannel*> known; // channels in a damaged file may form a loop
    const UnifiedChannel* channel = this;
    while (channel->inheritsUnits()) {
        if (!known.insert(channel).second) return {};
        SetupChannel* const source = channel->source();
        if (!source) return {};
        channel = source->unifiedChannel();
        if (!channel) return source->displayUnits();
        // The number behind a text passes on only the units that a CAN database gave it.
        if (channel->member(Member::Raw) == source) return getNamedUnits(*source->item());
        // Such a channel can answer `displayUnits` from its companion or its note, so the walk
        // needn't go further up.
        if (channel->member(Member::Units) || channel->areNotedUnitsValid()) break;
    }
    return channel->displayUnits();
}

UnitID UnifiedChannel::inputUnits() const {
    return inheritsUnits() ? inheritedUnits() : getInputUnits(*item());
}

UnitID UnifiedChannel::sensorUnits() const {
    return inheritsUnits() ? inheritedUnits() : getSensorUnits(*item());
}

bool UnifiedChannel::areNotedUnitsValid() const {
    // Noted units count only if neither this channel nor the setup has changed since they were
    // stored.
    return settled && owner.isUpToDate();
}

UnitID UnifiedChannel::displayUnits() const {
    if (areNotedUnitsValid()) return notedDisplayUnits;
    // The units companion takes precedence, as it holds the value that is shown. Without it, the
    // sensor's units are shown, unless the flags say that the channel has none.
    if (const SetupChannel* const converted = member(Member::Units)) return converted->displayUnits();
    return flags() & ChannelFlag::WithoutUnits ? UnitID() : sensorUnits();
}

void UnifiedChannel::setInputUnits(const UnitID& units) {
    // The `::` below is needed because this method's own name hides the free function.
    const SetupUndoScope scope(getSetup(), quor::translate("Change channel input units"));
    ::setInputUnits(*item(), units);
}

void UnifiedChannel::setSensorUnits(const UnitID& units) {
    const SetupUndoScope scope(getSetup(), quor::translate("Change channel sensor units"));
    // Must be read before the sensor units change.
    const bool wereSame =
        !getInputUnits(*item()).isEmpty() && getInputUnits(*item()) == getNamedUnits(*item());
    ::setSensorUnits(*item(), units);
    // With an identity scalar, equal input units are cleared along with the sensor units. If both
    // were km/h, both become empty; input units that differed stay.
    if (units.isEmpty() && wereSame && isIdentityScalar(sensorItem().get())) ::setInputUnits(*item(), {});
    if (setupChannel()) takeOutputUnits(*this);
}

void UnifiedChannel::overrideDisplayUnits(const UnitID& units) {
    const SetupUndoScope scope(getSetup(), quor::translate("Override display units"));
    ::setUnitsMode(*item(), ChannelUnitsMode::Override);
    setUnitsOverride(*item(), units);
}

void UnifiedChannel::setUnitsMode(ChannelUnitsMode mode) {
    const SetupUndoScope scope(getSetup(), quor::translate("Change units mode"));
    // Stores the units shown now before the mode changes, so that the switch alone doesn't alter
    // them. In override mode, a channel in a loop would inherit no units.
    if (mode == ChannelUnitsMode::Override && getUnitsOverride(*item()).isEmpty())
        setUnitsOverride(*item(), displayUnits());
    ::setUnitsMode(*item(), mode);
}
