/*
 * Keeps a channel object in step with the setup item that stores it. Events of the item, its
 * sensor and its input only mark the object stale and report it to the owner; reload() then reads
 * the properties again and notes whether channels that read this one are affected. Family lookups
 * use the UnifiedChannel that was set here or, for a stage, that of the channel it leads to. Edits
 * write to the items, and rename() and changeSensorType() also update the object at once.
 */
#include "setup/channels/setup_channel.h"

#include <unordered_set>
#include <utility>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_scaling.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/master_channel_model.h"
#include "setup/channels/unified_channel.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/setup_item_adaptor.h"

using quor::RCPtr;
using quor::String;
using quor::units::UnitID;

namespace {

/// True for references that only older setups have between a channel and its companions.
bool isOldFamilyReference(uint16_t number) {
    return number == RID_RAW_COMPANION || number == RID_UNITS_COMPANION || number == RID_SENSOR_OUTPUT;
}

void upgradeFamilyReferences(const RCPtr<SetupItem>& channel) {
    const RCPtr<SetupGroup> references = channel->findGroup(TID_REFERENCE);
    if (!references) return;
    SetupUndoScope scope(channel->getSetup(), SetupUndoScope::Mode::Dormant);
    // Read before the loop, which removes the very reference that this asks for.
    const bool isCompanion = channel->hasReference(RID_SENSOR_OUTPUT);
    for (const RCPtr<SetupItem>& reference : references->items()) {
        const auto number = reference->getValueOr<uint16_t>(VID_RID, 0);
        if (!isOldFamilyReference(number)) continue;
        scope.amend();
        const RCPtr<SetupItem> target = channel->getReference(number);
        if (target) setXref(*channel, number, VID_NAME, *target);
        // A raw companion without a way back to this channel, old or new, gets one, as
        // isCompanion() relies on it. If this channel is a companion itself, its target is left
        // alone.
        const bool isUnanswered = number == RID_RAW_COMPANION && !isCompanion && target &&
                                  !target->hasReference(RID_SENSOR_OUTPUT) &&
                                  !getXref(*target, RID_SENSOR_OUTPUT);
        if (isUnanswered) setXref(*target, RID_SENSOR_OUTPUT, VID_NAME, *channel);
        reference->remove();
    }
}

} // namespace

SetupChannel::SetupChannel(const RCPtr<SetupItem>& item, MasterChannelModel& owner)
    : Channel(item), owner(owner) {
    // Comes first because it throws if the item already has a channel object. No listener is
    // registered by then, which matters as the destructor won't run.
    item->linkChannel(this);
    // Done before addListener(), so that these changes don't mark the new channel stale.
    upgradeFamilyReferences(item);
    item->addListener(this);
    reload();
}

SetupChannel::~SetupChannel() {
    // Leaves the items held here, not those that the references lead to now, which may be others
    // or none.
    for (const RCPtr<SetupItem>& followed : {item(), sensor, input})
        if (followed) followed->removeListener(this);
}

// ---- Following the item

void SetupChannel::markStale() {
    // However many events arrive, the owner gets one report until reload() clears the flag.
    if (!std::exchange(isStale, true)) owner.reportStale(*this);
}

void SetupChannel::refresh() {
    if (isStale) owner.reloadStale();
}

void SetupChannel::reload() {
    // Cleared before reading, so that an event during the reload marks the channel stale again
    // instead of getting lost.
    isStale = false;
    // Has to precede readOutlook(), which takes name() for the comparison.
    changeName(item()->getString(VID_NAME));
    if (family) family->markDirty();
    const Outlook former = std::exchange(outlook, readOutlook());
    // Only set here and never cleared, so that a change survives further reloads until
    // takeOutlookChange() fetches it.
    if (!(outlook == former)) hasNewOutlook = true;
    channelFlags = outlook.flags;
    follow(sensor, sensorItem());
    follow(input, outlook.input);
}

SetupChannel::Outlook SetupChannel::readOutlook() const {
    // An item that is no longer valid gives the default outlook. Its input is null, so reload()
    // also stops listening to the former input.
    if (!item()->isValid()) return {};
    const bool isStage = InputModifierChain::kindOf(*item()) != InputModifierChain::Kind::None;
    return {name(),
            computeChannelFlags(*item()),
            isStage,
            isStage && isUnitsTransparent(*item()),
            getSensorUnits(*item()),
            item()->getReference(RID_INPUT)};
}

void SetupChannel::changeName(const String& newName) {
    const String oldName = std::exchange(channelName, newName);
    if (oldName != newName) owner.reportName(*this, oldName);
}

void SetupChannel::follow(RCPtr<SetupItem>& followed, RCPtr<SetupItem> current) {
    if (current == followed) return;
    // Replaced before the check below, which thus compares with the items still in use. If sensor
    // and input are both X and the sensor becomes Y, X is still the input and keeps its listener;
    // once the input changes too, X is left.
    const RCPtr<SetupItem> former = std::exchange(followed, std::move(current));
    // In a damaged file, the channel, its sensor and its input may be the same item.
    if (former && former != item() && former != sensor && former != input) former->removeListener(this);
    if (followed) followed->addListener(this);
}

// ---- Its family

UnifiedChannel* SetupChannel::unifiedChannel() {
    if (family) return family.get();
    SetupChannel* const base = baseChannel();
    // A channel that isn't a stage is its own base; without the second check, one without a family
    // would call itself forever.
    return base && base != this ? base->unifiedChannel() : nullptr;
}

SetupChannel* SetupChannel::setupChannel() {
    UnifiedChannel* const unified = unifiedChannel();
    return unified ? unified->setupChannel() : nullptr;
}

SetupChannel* SetupChannel::displayChannel() {
    UnifiedChannel* const unified = unifiedChannel();
    return unified ? unified->displayChannel() : nullptr;
}

SetupChannel* SetupChannel::firstMatching(ChannelFilterWord filter) {
    return passesFilter(filter, flags()) ? this : nullptr;
}

SetupChannel* SetupChannel::channelForItem(const SetupItem& memberItem) {
    return item() == &memberItem ? this : nullptr;
}

bool SetupChannel::isCompanion() const {
    return bool(getXref(*item(), RID_SENSOR_OUTPUT));
}

// Goes from each stage to its first consumer until it meets an item that isn't a stage. For S1
// read by S2 read by channel C, S1 gives C. A stage that nobody reads gives null, and so do stages
// that read each other in a circle, which `known` detects.
SetupChannel* SetupChannel::baseChannel() {
    std::unordered_set<RCPtr<SetupItem>> known;
    RCPtr<SetupItem> last = item();
    while (last && last->isValid() && InputModifierChain::kindOf(*last) != InputModifierChain::Kind::None) {
        if (!known.insert(last).second) return nullptr;
        const std::vector<RCPtr<SetupItem>> consumers = getConsumers(*last);
        last = consumers.empty() ? nullptr : consumers.front();
    }
    return last ? last->getChannel() : nullptr;
}

void SetupChannel::setUnifiedChannel(UnifiedChannel* newFamily) {
    // Null is accepted at any time, so a channel changes families by being set to null first.
    if (newFamily && family && !(family == newFamily))
        throw quor::InternalException(
            quor::translate("SetupChannel::setUnifiedChannel unexpected change of ownership"));
    family = newFamily;
}

// ---- Editing

void SetupChannel::rename(const String& newName) {
    const SetupUndoScope scope(getSetup(),
                               quor::translate("Rename channel '%0' to '%1'").arg(name()).arg(newName));
    renameChannelItem(*item(), newName);
    // Makes name() right without waiting for the next update. The outlook still has the old name,
    // so the next reload() notices the change for the channels that read this one.
    changeName(newName);
    if (family) family->markDirty();
}

void SetupChannel::setSource(uint16_t number, Channel* newSource) {
    const SetupUndoScope scope(getSetup(),
                               quor::translate("Set primary source on channel '%0'").arg(displayName()));
    SetupChannel* member = nullptr;
    // Prefers a numeric member of the source and falls back to one that passes the Inputs filter.
    // With neither, the item is null, just as for a null `newSource`.
    if (newSource) member = newSource->firstMatching(ChannelFlag::Numeric);
    if (newSource && !member) member = newSource->firstMatching(FilterWord::Inputs);
    chooseSourceItem(item(), number, member ? member->item() : RCPtr<SetupItem>());
}

RCPtr<SetupItem> SetupChannel::changeSensorType(uint16_t sensorTid) {
    RCPtr<SetupItem> changed = ::changeSensorType(*item(), sensorTid);
    // The sensor may be another item now, so the flags and the listener are updated before the
    // caller goes on.
    reload();
    return changed;
}

UnitID SetupChannel::displayUnits() const {
    return flags() & ChannelFlag::WithoutUnits ? UnitID() : sensorUnits();
}

void SetupChannel::overrideDisplayUnits(const UnitID& units) {
    // Ignored for a channel without units, for which displayUnits() is empty anyway.
    if (!(flags() & ChannelFlag::WithoutUnits)) setSensorUnits(units);
}

UnitID SetupChannel::sourceDisplayUnits() const {
    return sourceUnits({item(), RID_INPUT});
}

void SetupChannel::remove() {
    removeChannelItem(*item());
}

// ---- Values

const ChannelScaling& SetupChannel::scaling() const {
    // Any change of the setup makes the next call build a new object, so callers mustn't keep the
    // returned reference across changes.
    const uint64_t changeCount = getSetup().getChangeCount();
    if (!sensorScaling || scalingChangeCount != changeCount) {
        sensorScaling = std::make_unique<ChannelScaling>(sensorItem().get());
        scalingChangeCount = changeCount;
    }
    return *sensorScaling;
}
