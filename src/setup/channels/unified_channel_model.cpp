/*
 * Keeps one row for each primary channel in step with the items of the setup. `update` runs when
 * the setup has told its events: it notes changed preferences, sorts changed setup channels into
 * their `UnifiedChannel`, then settles the dirty ones, sources first, in several passes, as new
 * units in one channel affect its readers. `isUpdating` keeps these steps from starting again
 * inside themselves. Looking up the channel of a new item can do part of this work early. Names,
 * default names and the sets by quantity must follow each change to the rows.
 */
#include "setup/channels/unified_channel_model.h"

#include <algorithm>
#include <iterator>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "framework/services/work_pauses.h"
#include "setup/channels/awaited_channels.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_order.h"
#include "setup/channels/companion_upgrade.h"
#include "setup/model/can_port_items.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/model/unique_name.h"
#include "setup/model/unit_preferences.h"
#include "widgets/properties/cell_editors.h"

using quor::ModelIndex;
using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

/// Limits the updates of companions, as they may never end in a damaged setup.
constexpr int mostUpkeepRounds = 8;

/// True for CAN messages that the display sends. They are stored like channels, but not shown as such.
bool isSentMessage(const SetupItem& channel) {
    return channel.hasValue(VID_CAN_PORT);
}

/// Returns the primary channel of a companion. Null if the two don't refer to each other.
SetupChannel* primaryOf(const SetupChannel& channel) {
    const RCPtr<SetupItem> item = getXref(*channel.item(), RID_SENSOR_OUTPUT);
    SetupChannel* const primary = item ? item->getChannel() : nullptr;
    // The primary must refer back to the channel and must be neither a stage nor a companion
    // itself, so companions can't form chains.
    const bool isSound = primary && primary->rank() != 0 && !primary->isStage() && !primary->isCompanion() &&
                         UnifiedChannel::companionKind(*item, *channel.item());
    return isSound && !channel.isStage() ? primary : nullptr;
}

/// Returns the primary channel of a companion, or else the channel itself. Null for stages.
SetupChannel* headOf(SetupChannel& channel) {
    if (SetupChannel* const primary = primaryOf(channel)) return primary;
    // A companion without a sound primary gets here too and heads a channel of its own.
    return channel.isStage() || channel.rank() == 0 ? nullptr : &channel;
}

/// Adds the channels that may belong to the same UnifiedChannel as one of these.
std::vector<SetupChannel*> withRelatives(std::vector<SetupChannel*> channels) {
    std::unordered_set<const SetupChannel*> known;
    // Removes duplicates and fills `known` in the same pass.
    std::erase_if(channels, [&](const SetupChannel* channel) { return !known.insert(channel).second; });
    const auto add = [&](SetupChannel* channel) {
        if (channel && known.insert(channel).second) channels.push_back(channel);
    };
    // The list grows during the loop, hence the index: an iterator could become invalid when `add`
    // appends. Relatives of relatives are found in this way too.
    for (size_t next = 0; next < channels.size(); ++next) {
        const SetupChannel& channel = *channels[next];
        if (const UnifiedChannel* const family = channel.ownFamily())
            std::ranges::for_each(family->liveMembers(), add);
        for (const uint16_t number :
             {RID_RAW_COMPANION, RID_UNITS_COMPANION, RID_REVERT_COMPANION, RID_SENSOR_OUTPUT})
            if (const RCPtr<SetupItem> item = getXref(*channel.item(), number)) add(item->getChannel());
    }
    return channels;
}

/// Throws if a companion refers to a channel that doesn't refer to it.
void requireKnownCompanions(const MasterChannelModel& all) {
    for (SetupChannel* channel : all.channels()) {
        if (!channel->isCompanion() || channel->isStage() || primaryOf(*channel)) continue;
        const SetupChannel* const primary = getXref(*channel->item(), RID_SENSOR_OUTPUT)->getChannel();
        if (!primary) throw quor::InternalException("Invalid reference in file (RID_SENSOR_OUTPUT)");
        // `insert` does the check, as it throws if the primary has no reference to the companion.
        if (primary->ownFamily() && !primary->isCompanion()) primary->ownFamily()->insert(*channel);
    }
}

/// True if companions may be updated. Undo and redo restore them on their own.
bool keepsCompanions(const Setup& setup) {
    const quor::UndoHandler* const history = setup.getUndoHistory();
    return setup.getSetupKind() == Setup::Kind::Display && setup.getOpenMode() != Setup::OpenMode::Preview &&
           !setup.isReplaying() && !(history && history->isExecuting());
}

/// Returns the items of these channels and of all channels computed from them. Sources come first.
std::vector<RCPtr<SetupItem>> inReadingOrder(const std::vector<quor::GuardedPtr<UnifiedChannel>>& channels) {
    // Collects items rather than channels, since a channel may disappear while the list is worked
    // through. Channels that are gone or already settled are dropped, but the dependants added at
    // the end may include settled ones.
    std::vector<RCPtr<SetupItem>> items;
    for (const quor::GuardedPtr<UnifiedChannel>& channel : channels)
        if (channel && !channel->isSettled() && channel->item()->isValid()) items.push_back(channel->item());
    return withDependants(items);
}

/// Marks the channels that read a member, directly or through stages.
void markReadersDirty(const UnifiedChannel& channel) {
    std::vector<SetupChannel*> waiting = channel.liveMembers();
    // The channel's own members count as known, so that a companion reading the primary channel
    // doesn't mark the channel itself.
    std::unordered_set<const SetupChannel*> known(waiting.begin(), waiting.end());
    for (size_t next = 0; next < waiting.size(); ++next) {
        for (const RCPtr<SetupItem>& item : getConsumers(*waiting[next]->item())) {
            SetupChannel* const reader = item->getChannel();
            if (!reader || !known.insert(reader).second) continue;
            // The walk stops at a reader that belongs to a `UnifiedChannel`. Its own readers are
            // marked later if its units turn out to have changed. Stages have no such channel, so
            // the walk goes on through them.
            if (reader->ownFamily())
                reader->ownFamily()->markDirty();
            else
                waiting.push_back(reader);
        }
    }
}

void updateCompanionsOf(UnifiedChannel& channel) {
    try {
        updateCompanions(channel);
    } catch (const quor::Exception& failure) {
        // The channel also works without companions.
        channel.getSetup().getSetupCheck().addAdhocError(failure.message(), channel.item());
    }
}

/// Returns the preferred units by quantity. Empty while channels don't follow the preferences.
std::map<String, String> readPreferredUnits(const Setup& setup) {
    std::map<String, String> units;
    const std::shared_ptr<UnitPreferences> preferences = setup.findPart<UnitPreferences>();
    for (int row = 0; preferences && preferences->isAutoApplied() && row < preferences->rowCount(); ++row) {
        const String text = preferences->itemAt(row)->getString(VID_UNITS);
        // `emplace` keeps the first entry, so if two rows have units of the same quantity, the
        // upper row counts.
        units.emplace(quor::units::UnitID::fromText(text).quantity, text);
    }
    return units;
}

void requireRemovable(UnifiedChannel& channel) {
    const SetupChannel* const root = channel.rootSource();
    if ((root && isProtectedModelSource(*root->item())) || isProtectedModelTransmit(*channel.item()))
        throw quor::Exception(
            translate("Can't delete protected model IPC channel \"%0\"").arg(channel.name()));
    if (channel.flags() & ChannelFlag::Predefined)
        throw quor::Exception(translate("Can't delete predefined channel \"%0\"").arg(channel.name()));
}

void loadChannels(Setup& setup) {
    // Taken before the upgrade, so that changes by the upgrade and by the first update are both
    // reported as an automatic fix.
    const uint64_t before = setup.getChangeCount();
    // The upgrade comes before `update`, which then groups the channels by the upgraded items.
    if (keepsCompanions(setup)) upgradeCompanions(setup);
    auto& channels = setup.part<UnifiedChannelModel>();
    channels.update();
    requireKnownCompanions(channels.master());
    if (setup.getChangeCount() != before) setup.reportAutomaticFix();
}

} // namespace

UnifiedChannelModelTraits::UnifiedChannelModelTraits() {
    // Predefined channels can't be renamed: opening the setup would add the channel again under its old name.
    const auto rename = [](UnifiedChannel& channel, const String& newName) {
        if (channel.flags() & ChannelFlag::Predefined) return false;
        channel.getSetup().part<UnifiedChannelModel>().renameChannel(channel, newName);
        return true;
    };
    closeAfterEdit = true;
    Column& name = columns.emplace_back();
    name.text = translate("Channel");
    name.textGetter = [](const auto& channel) { return channel->name(); };
    name.roleSetters[quor::ValueRole::Value] = [rename](auto& channel, const quor::Variant& value) {
        return rename(*channel, value.toString());
    };
    name.editorFactory = [rename](auto& channel, const quor::FieldTraitsEditorParams& cell) -> wxWindow* {
        if (channel->flags() & ChannelFlag::Predefined) return nullptr;
        // The channel may be deleted while the editor is open. The guarded pointer is then null
        // and the edit is dropped.
        const quor::GuardedPtr<UnifiedChannel> edited(channel.get());
        return quor::createTextEdit(cell, channel->name(), [rename, edited](const String& newName) {
            if (edited) rename(*edited, newName);
        });
    };
}

UnifiedChannelModel::UnifiedChannelModel(Setup& setup) : setup(setup), allChannels(setup) {
    setup.eventsTold.connect(this, &UnifiedChannelModel::update);
    // A change of the preferences only sets a flag here. The next `update` finds the channels
    // concerned.
    if (const std::shared_ptr<UnitPreferences> preferences = setup.findPart<UnitPreferences>())
        preferences->changed.connect(this, [this] { arePreferencesStale = true; });
}

UnifiedChannelModel::~UnifiedChannelModel() {
    // Empties the rows before the signal, so that listeners find no channels, while the channel
    // objects live until the end of the destructor.
    const Container former = std::exchange(rows(), {});
    reordered.emit();
}

// ---- Following the setup

void UnifiedChannelModel::update() {
    if (isUpdating) return;
    // While an undo step is open in a setup that is already initialized, `knownChangeCount` stays
    // behind. `isUpToDate` then returns false after a change, and units are worked out afresh
    // instead of taken from the notes.
    const bool areEventsTold = !setup.isInserting() || !setup.isInitialized();
    if (areEventsTold) knownChangeCount = setup.getChangeCount();
    followPreferences();
    followProtection();
    // `hasNews` covers the case that the channels were already followed by a lookup, or that only
    // the protection has changed, and listeners haven't been told.
    if (!allChannels.hasChanges() && dirtyChannels.empty() && !hasNews) return;

    // Counts updates that are set off within one another, for example when the changes of this one
    // are told. Once `round` exceeds `mostUpkeepRounds`, companions are left alone, so that their
    // changes can't set off updates forever. Declared before `scope`, so that the raised count
    // still holds while the scope closes.
    const quor::ValueScope nested(round, round + 1);
    const bool isUpkeepDue = keepsCompanions(setup) && round <= mostUpkeepRounds;
    const SetupUndoScope scope(setup,
                               isUpkeepDue ? SetupUndoScope::Mode::Amend : SetupUndoScope::Mode::Dormant);
    {
        // Ends before the notifications below, so that listeners can look up channels or start
        // another update.
        const quor::ValueScope updating(isUpdating, true);
        followChannels();
        settleDirtyChannels(isUpkeepDue);
    }
    hasNews = false;
    allChannels.notifyChanged();
    notifyChanged();
}

bool UnifiedChannelModel::isUpToDate() const {
    // During an update, the notes of settled channels may be used, because sources are settled
    // before their readers. Otherwise, a change that hasn't been followed or a waiting channel
    // makes all notes doubtful.
    return isUpdating || (knownChangeCount == setup.getChangeCount() && dirtyChannels.empty());
}

void UnifiedChannelModel::followChannels() {
    // This may run from a lookup without the rest of `update`, which then still has to notify.
    hasNews = true;
    // Owns the removed channels until the end of the method, so that they still exist while their
    // families are taken apart.
    const std::vector<std::unique_ptr<SetupChannel>> removed = allChannels.takeRemoved();
    std::vector<UnifiedChannel*> headless;
    for (const std::unique_ptr<SetupChannel>& channel : removed) {
        UnifiedChannel* const family = channel->ownFamily();
        if (!family) continue;
        // Without its primary channel, a family has to go. If just a companion was removed, the
        // family only releases it.
        if (family->item() == channel->item())
            headless.push_back(family);
        else
            family->release(*channel);
    }
    // The remaining members are marked for reloading before their family is dissolved, so that
    // they can be grouped anew.
    for (const UnifiedChannel* family : headless)
        std::ranges::for_each(family->liveMembers(), &SetupChannel::markStale);
    dissolve(headless);

    // Dissolved families must be out of the rows by now, as the rest is sorted by rank again.
    if (allChannels.updateOrder()) {
        std::ranges::sort(rows(), {}, ChannelOrder::rankOf);
        reordered.emit();
    }
    // The channels are reloaded before the changed ones are taken, since `regroup` relies on their
    // present references.
    allChannels.reloadStale();
    regroup(withRelatives(allChannels.takeChanged()));
}

void UnifiedChannelModel::regroup(std::vector<SetupChannel*> channels) {
    std::vector<UnifiedChannel*> headless;
    for (SetupChannel* channel : channels) {
        UnifiedChannel* const family = channel->ownFamily();
        // Still in the right family, or in none yet. The others are taken out first, so that the
        // steps below find no outdated membership.
        if (!family || headOf(*channel) == family->setupChannel()) continue;
        // The channel led the family but is no longer a head, for example because it has become a
        // companion. The families are collected and dissolved after the loop, as other channels in
        // the list may still refer to them.
        if (family->setupChannel() == channel)
            headless.push_back(family);
        else
            family->release(*channel);
    }
    dissolve(headless);

    Container added;
    std::vector<UnifiedChannel*> families;
    for (SetupChannel* channel : channels)
        if (!channel->ownFamily() && headOf(*channel) == channel)
            families.push_back(added.emplace_back(std::make_unique<UnifiedChannel>(*this, *channel)).get());
    ChannelOrder::insert(rows(), std::move(added));
    // Needs the families created above. `withRelatives` has put the primary of each companion in
    // the list, so `ownFamily` isn't null here. Companions that are already members are skipped by
    // `insert`.
    for (SetupChannel* channel : channels)
        if (const SetupChannel* const primary = primaryOf(*channel)) primary->ownFamily()->insert(*channel);
    for (UnifiedChannel* family : families) {
        // Gives the new channels their names, which also enters them in `names` before `refreshed`
        // is sent.
        family->refresh();
        quor::WorkPauses::pause();
    }
    refreshed.emit(families);
}

void UnifiedChannelModel::dissolve(const std::vector<UnifiedChannel*>& families) {
    if (families.empty()) return;
    // Sent while the channels are still in their rows, so listeners can still ask for their
    // positions.
    leaving.emit(families);
    // The taken channels stay alive during the loop, so the lists can be cleared by their names
    // and quantities, and `removed` still gets a whole object.
    for (const std::unique_ptr<UnifiedChannel>& gone : ChannelOrder::take(rows(), families)) {
        names.remove(gone->name(), *gone);
        defaultNames.release(gone->name());
        // `settledQuantity` is the key under which `settle` has entered the channel.
        channelsByQuantity[gone->settledQuantity()].erase(gone.get());
        gone->removed.emit(*gone);
    }
}

void UnifiedChannelModel::settleDirtyChannels(bool isUpkeepDue) {
    std::vector<UnifiedChannel*> settled;
    for (int pass = 1; !dirtyChannels.empty(); ++pass) {
        // Pass 8 neither updates companions nor marks readers. This cuts off a chain of changes
        // that would keep going round in a damaged setup.
        const bool isLast = pass == mostUpkeepRounds;
        // The list is emptied before the pass, so channels that become dirty meanwhile wait for
        // the next one. Within a pass, sources come first, and their readers find units that are
        // already noted.
        for (const RCPtr<SetupItem>& item : inReadingOrder(std::exchange(dirtyChannels, {}))) {
            // Looked up again for each item, as updating the companions of an earlier channel may
            // have changed this one.
            UnifiedChannel* const family = item->getChannel() ? item->getChannel()->ownFamily() : nullptr;
            if (!family || family->isSettled() || family->item() != item || !item->isValid()) continue;
            quor::WorkPauses::pause();
            // `settle` has to run in the last pass too, so it stands before the test of `isLast`.
            if (settle(*family, isUpkeepDue && !isLast) && !isLast) markReadersDirty(*family);
            settled.push_back(family);
        }
    }
    refreshed.emit(settled);
}

bool UnifiedChannelModel::settle(UnifiedChannel& channel, bool isUpkeepDue) {
    channel.refresh();
    // Comes before `channel.settle`, so that the noted units already include a new units
    // companion. Members added here don't report the channel again, as it isn't settled yet.
    if (isUpkeepDue) updateCompanionsOf(channel);
    if (setup.isBatch()) hadBatch = true;
    // Must use the old quantity, which `channel.settle` replaces. Otherwise the channel would stay
    // in the set of its former quantity.
    channelsByQuantity[channel.settledQuantity()].erase(&channel);
    const bool hasOtherUnits = channel.settle();
    if (!channel.settledQuantity().empty()) channelsByQuantity[channel.settledQuantity()].insert(&channel);
    return hasOtherUnits;
}

void UnifiedChannelModel::followPreferences() {
    if (!std::exchange(arePreferencesStale, false)) return;
    std::map<String, String> former = std::exchange(preferredUnits, readPreferredUnits(setup));
    std::vector<UnifiedChannel*> concerned;
    for (const auto& [quantity, channels] : channelsByQuantity) {
        const auto preferred = preferredUnits.find(quantity);
        // A quantity without a preference counts as an empty text, so added, changed and removed
        // preferences are all noticed. If only the speed units change, channels of other
        // quantities are left alone.
        if (former[quantity] != (preferred == preferredUnits.end() ? String() : preferred->second))
            concerned.insert(concerned.end(), channels.begin(), channels.end());
    }
    // Sorts the channels, so that changes are written in the same order in each run.
    std::ranges::sort(concerned, {}, ChannelOrder::rankOf);
    std::ranges::for_each(concerned, &UnifiedChannel::markDirty);
}

/// Updates the lists, as they hide the channels of a protected model.
void UnifiedChannelModel::followProtection() {
    const bool isProtected = isCanPortProtected(setup, modelCanPort);
    if (std::exchange(isModelPortProtected, isProtected) == isProtected) return;
    // Makes `update` go on and notify, although no channel has changed.
    hasNews = true;
    reordered.emit();
}

void UnifiedChannelModel::applyUnitPreferences() {
    arePreferencesStale = true; // the event of the preferences may not have been delivered yet
    // After channels were settled during a batch, all of them are checked again, whether or not a
    // preference has changed.
    if (std::exchange(hadBatch, false))
        for (const std::unique_ptr<UnifiedChannel>& channel : rows()) channel->markDirty();
    update();
}

void UnifiedChannelModel::reportName(UnifiedChannel& channel, const String& oldName) {
    // The channel already has its new name here, so the entry must be removed by the old one.
    names.remove(oldName, channel);
    names.add(channel.name(), channel);
    defaultNames.release(oldName);
}

// ---- Finding

UnifiedChannel* UnifiedChannelModel::findChannel(const String& name, ChannelFilterWord filter) {
    return getChannelFilterModel(filter)->findByName(name);
}

SetupChannel* UnifiedChannelModel::channelOfItem(const RCPtr<SetupItem>& item) {
    if (!item) return nullptr;
    return item->getChannel() ? item->getChannel() : allChannels.channelOfItem(item);
}

UnifiedChannel* UnifiedChannelModel::unifiedChannelOfItem(const RCPtr<SetupItem>& item) {
    SetupChannel* const channel = channelOfItem(item);
    if (!channel) return nullptr;
    // Goes on only if the channel has no family yet and changes are pending outside an update. A
    // lookup thus normally costs no update.
    if (channel->unifiedChannel() || !allChannels.hasChanges() || isUpdating)
        return channel->unifiedChannel();
    if (setup.isInserting()) {
        // The rest of the update waits until the open undo step is complete.
        const quor::ValueScope updating(isUpdating, true);
        followChannels();
    } else {
        update();
    }
    // Asks the item again, since the update may have replaced or removed the channel found above.
    return item->getChannel() ? item->getChannel()->unifiedChannel() : nullptr;
}

ModelIndex UnifiedChannelModel::indexOf(Channel* channel) const {
    const UnifiedChannel* const family = channel ? channel->unifiedChannel() : nullptr;
    const int row = family ? ChannelOrder::rowOf(rows(), *family) : -1;
    return row >= 0 ? ModelIndex(row, 0) : ModelIndex();
}

quor::RefCountedGuardedPtr<ChannelFilterModel> UnifiedChannelModel::getChannelFilterModel(
    ChannelFilterWord filter) {
    // The map doesn't keep a model alive. Users of the same filter share one model as long as any
    // of them holds it; afterwards a new one is made.
    quor::GuardedPtr<ChannelFilterModel>& known = filterModels[filter];
    if (known) return known.get();
    const quor::RefCountedGuardedPtr<ChannelFilterModel> made = new ChannelFilterModel(*this, filter);
    known = made;
    return made;
}

// ---- Editing

String UnifiedChannelModel::defaultChannelName(ChannelKind kind) const {
    const auto isTaken = [this](const String& name) {
        // Looks in both lists, since companions and sent messages have names as well but no rows
        // of their own.
        return findByName(name) || allChannels.findByName(name);
    };
    const String name = defaultNames.firstFree(kind, isTaken);
    if (!isChannelAwaited(setup, name)) return name;
    // `defaultNames` must only remember names that are taken.
    return DefaultChannelNames().firstFree(
        kind, [&](const String& tried) { return isTaken(tried) || isChannelAwaited(setup, tried); });
}

UnifiedChannel* UnifiedChannelModel::createChannel(ChannelKind kind, const String& name) {
    // The lookup groups the new item at once, so the channel is available even while an undo step
    // is still open.
    return unifiedChannelOfItem(addChannel(setup, kind, name));
}

// Returns an empty text if the name can be used. The sent messages are tested before the general
// case, because their names are taken by something that the channel list doesn't show.
String UnifiedChannelModel::refusalOfName(const String& name) const {
    if (setup.getDisplayType().isPredefinedName(name.toUtf8()))
        return translate("Can't set channel to reserved name \"%0\"").arg(name);
    if (name.empty()) return translate("Can't set a blank channel name");
    const SetupChannel* const taken = allChannels.findByName(name);
    if (taken && isSentMessage(*taken->item()))
        return translate("A CAN message that the display sends is already called \"%0\"").arg(name);
    if (taken || findByName(name)) return translate("A channel already exists called \"%0\"").arg(name);
    return {};
}

void UnifiedChannelModel::renameChannel(UnifiedChannel& channel, const String& newName) {
    const String name = String::fromTrimmed(withoutProgramEndings(newName));
    // Must come before the refusal, which would find the channel's own name already taken. The
    // comparison uses the trimmed name, so added spaces alone change nothing.
    if (name == channel.name()) return;
    String refusal = refusalOfName(name);
    if (findByName(name) && isSentMessage(*channel.item()) && !isSentMessage(*findByName(name)->item()))
        refusal += translate(". Messages that the display sends need other names than channels.");
    if (!refusal.empty()) throw quor::Exception(refusal);
    channel.rename(name);
}

void UnifiedChannelModel::setPrimarySource(Channel& channel, Channel* source) {
    const SetupUndoScope scope(setup,
                               translate("Set primary source on channel '%0'").arg(channel.displayName()));
    channel.setSource(RID_INPUT, source);
}

bool UnifiedChannelModel::eraseSelection(const quor::ModelSelection& selection) {
    std::vector<quor::GuardedPtr<UnifiedChannel>> chosen;
    for (const int row : selection.rows()) {
        UnifiedChannel& channel = *rows().at(row);
        // All chosen channels are checked before the undo scope opens, so one that can't be
        // deleted stops the whole action with nothing removed.
        requireRemovable(channel);
        chosen.emplace_back(&channel);
    }
    const String name = chosen.size() == 1 ? String(translate("Remove Channel: %0").arg(chosen[0]->name()))
                                           : translate("Remove Channels");
    const SetupUndoScope scope(setup, name);
    // The guarded pointers are tested each time, as removing one channel may make another one
    // disappear.
    for (auto channel = chosen.rbegin(); channel != chosen.rend(); ++channel)
        if (*channel) (*channel)->remove();
    return true;
}

// ---- For other folders

SetupChannel* channelOfItem(const RCPtr<SetupItem>& item) {
    return item && item->isValid() ? item->getSetup().part<UnifiedChannelModel>().channelOfItem(item)
                                   : nullptr;
}

UnifiedChannel* unifiedChannelOfItem(const RCPtr<SetupItem>& item) {
    // Unlike `channelOfItem`, this may bring the model up to date first, so that a newly added
    // item already has its channel.
    return item && item->isValid() ? item->getSetup().part<UnifiedChannelModel>().unifiedChannelOfItem(item)
                                   : nullptr;
}

String channelLabelOfItem(const RCPtr<SetupItem>& item) {
    const UnifiedChannel* const channel = unifiedChannelOfItem(item);
    return channel ? channel->label() : String();
}

void plugInChannels() {
    addSetupStep(SetupStage::ChannelModel,
                 [](Setup& setup) { setup.attach(std::make_shared<UnifiedChannelModel>(setup)); });
    // `loadChannels` needs the model that the `ChannelModel` step attaches.
    addSetupStep(SetupStage::Channels, loadChannels);
    addSetupStep(SetupStage::PreferredUnits, [](Setup& setup) {
        // While a setup is loaded, its channels get the preferred units anyway.
        if (setup.isInitialized()) setup.part<UnifiedChannelModel>().applyUnitPreferences();
    });
}
