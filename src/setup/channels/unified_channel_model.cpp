#include "setup/channels/unified_channel_model.h"

#include <algorithm>
#include <iterator>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/companion_upgrade.h"
#include "setup/checks/setup_check_model.h"
#include "setup/model/can_port_items.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/properties/cell_editors.h"

using quor::ModelIndex;
using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

/// The channel that the user made, for which the program keeps a companion.
SetupChannel& primaryOf(const SetupChannel& companion) {
    SetupChannel* const primary = getXref(*companion.item(), RID_SENSOR_OUTPUT)->getChannel();
    if (!primary) throw quor::InternalException("Invalid reference in file (RID_SENSOR_OUTPUT)");
    return *primary;
}

void leaveFormerFamily(SetupChannel& channel, const SetupChannel& primary) {
    UnifiedChannel* const family = channel.unifiedChannel();
    if (family && family->setupChannel() != &primary) family->release(channel);
}

const char* nameFormat(ChannelKind kind) {
    switch (kind) {
        case ChannelKind::Text:
            return "Text %1";
        case ChannelKind::Logic:
            return "Logic %1";
        case ChannelKind::Notification:
            return "Notification %1";
        case ChannelKind::BitmapSelector:
            return "Selector %1";
        case ChannelKind::ColourGradient:
            return "Gradient %1";
        case ChannelKind::Filter:
            return "Filter %1";
        case ChannelKind::Stopwatch:
        case ChannelKind::PerformanceTimer:
            return "Timer %1";
        default:
            return "Channel %1";
    }
}

String nameFormatOf(ChannelKind kind) {
    if (kind < ChannelKind::CanSource1 || kind > ChannelKind::CanSource8) return translate(nameFormat(kind));
    const auto port = static_cast<uint32_t>(kind) - static_cast<uint32_t>(ChannelKind::CanSource1) + 1;
    return translate("CAN" + quor::toString(port) + " %1");
}

/// Undo and redo bring companions back by themselves, and what is only looked at isn't mended.
bool keepsCompanions(const Setup& setup) {
    const quor::UndoHandler* const history = setup.getUndoHistory();
    return setup.getSetupKind() == Setup::Kind::Display && setup.getOpenMode() != Setup::OpenMode::Preview &&
           !(history && history->isExecuting());
}

/// Their items, each behind those that it reads and whose units it may have.
std::vector<RCPtr<SetupItem>> inReadingOrder(const std::vector<quor::GuardedPtr<UnifiedChannel>>& channels) {
    std::vector<RCPtr<SetupItem>> items;
    for (const quor::GuardedPtr<UnifiedChannel>& channel : channels)
        if (channel) items.push_back(channel->item());
    return items.size() > 1 ? withDependants(items) : items;
}

void markReadersDirty(UnifiedChannel& channel) {
    for (const RCPtr<SetupItem>& item : withDependants(std::vector{channel.displayChannel()->item()})) {
        SetupChannel* const reader = item->getChannel();
        if (UnifiedChannel* const family = reader ? reader->unifiedChannel() : nullptr) family->markDirty();
    }
}

/// Other channels may have their units from this one.
void updateCompanionsOf(UnifiedChannel& channel) {
    const uint64_t before = channel.getSetup().getChangeCount();
    try {
        updateCompanions(channel);
    } catch (const quor::Exception& failure) {
        // A full setup has no room for companions. All its channels work without.
        channel.getSetup().getSetupCheck().addAdhocError(failure.message(), channel.item());
    }
    if (channel.getSetup().getChangeCount() != before) markReadersDirty(channel);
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
    const uint64_t before = setup.getChangeCount();
    if (keepsCompanions(setup)) upgradeCompanions(setup);
    setup.part<UnifiedChannelModel>().update();
    if (setup.getChangeCount() != before) setup.reportAutomaticFix();
}

} // namespace

UnifiedChannelModelTraits::UnifiedChannelModelTraits() {
    const auto rename = [](UnifiedChannel& channel, const String& newName) {
        channel.getSetup().part<UnifiedChannelModel>().renameChannel(channel, newName);
    };
    Column& name = columns.emplace_back();
    name.text = translate("Channel");
    name.textGetter = [](const auto& channel) { return channel->name(); };
    name.roleSetters[quor::ValueRole::Value] = [rename](auto& channel, const quor::Variant& value) {
        rename(*channel, value.toString());
        return true;
    };
    name.editorFactory = [rename](auto& channel, const quor::FieldTraitsEditorParams& cell) {
        const quor::GuardedPtr<UnifiedChannel> edited(channel.get());
        return quor::createTextEdit(cell, channel->name(), [rename, edited](const String& newName) {
            if (edited) rename(*edited, newName);
        });
    };
}

UnifiedChannelModel::UnifiedChannelModel(Setup& setup) : setup(setup), allChannels(setup) {
    setup.eventsTold.connect(this, &UnifiedChannelModel::update);
}

// ---- Following the setup

void UnifiedChannelModel::update() {
    const bool isRegrouped = allChannels.isOrderStale();
    if (!isRegrouped && allChannels.staleChannels().isEmpty() && dirtyChannels.empty()) return;
    const SetupUndoScope scope(setup, SetupUndoScope::Mode::Amend);
    if (isRegrouped) {
        allChannels.updateOrder();
        regroup();
    }
    allChannels.staleChannels().refreshAll();
    refreshDirtyChannels();
    allChannels.notifyChanged();
    notifyChanged();
}

void UnifiedChannelModel::appendRow(std::unique_ptr<UnifiedChannel> channel) {
    channel->setRow(rowCount());
    rows().push_back(std::move(channel));
}

void UnifiedChannelModel::regroup() {
    Container former = std::exchange(rows(), {});
    std::vector<SetupChannel*> companions;
    for (SetupChannel* channel : allChannels.channels()) {
        if (channel->isStage()) continue;
        if (channel->isCompanion()) {
            companions.push_back(channel);
            continue;
        }
        leaveFormerFamily(*channel, *channel);
        UnifiedChannel* const known = channel->unifiedChannel();
        appendRow(known ? std::move(former[known->row()])
                        : std::make_unique<UnifiedChannel>(*this, *channel));
    }
    for (SetupChannel* companion : companions) {
        SetupChannel& primary = primaryOf(*companion);
        leaveFormerFamily(*companion, primary);
        if (UnifiedChannel* const family = primary.unifiedChannel()) family->insert(*companion);
    }
    for (const std::unique_ptr<UnifiedChannel>& gone : former) {
        if (!gone) continue;
        gone->removed.emit(*gone);
        names.remove(gone->name(), *gone);
    }
}

void UnifiedChannelModel::refreshDirtyChannels() {
    const bool isUpkeepDue = keepsCompanions(setup);
    while (!dirtyChannels.empty()) {
        for (const RCPtr<SetupItem>& item : inReadingOrder(std::exchange(dirtyChannels, {}))) {
            SetupChannel* const channel = item->getChannel();
            UnifiedChannel* const family = channel ? channel->unifiedChannel() : nullptr;
            if (!family || !family->needsRefresh()) continue;
            family->refresh();
            if (isUpkeepDue) updateCompanionsOf(*family);
        }
    }
}

void UnifiedChannelModel::applyUnitPreferences() {
    for (const std::unique_ptr<UnifiedChannel>& channel : rows()) channel->markDirty();
    update();
}

void UnifiedChannelModel::reportName(UnifiedChannel& channel, const String& oldName) {
    names.remove(oldName, channel);
    names.add(channel.name(), channel);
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
    if (!channel->unifiedChannel() && allChannels.isOrderStale()) update();
    return channel->unifiedChannel();
}

ModelIndex UnifiedChannelModel::indexOf(Channel* channel) const {
    const UnifiedChannel* const family = channel ? channel->unifiedChannel() : nullptr;
    return family ? ModelIndex(family->row(), 0) : ModelIndex();
}

String UnifiedChannelModel::channelDisplayName(const String& name) const {
    if (findByName(name)) return name;
    SetupChannel* const channel = allChannels.findByName(name);
    if (!channel) return {};
    const UnifiedChannel* const family = channel->unifiedChannel();
    return family ? family->name() : channel->displayName();
}

quor::RefCountedGuardedPtr<ChannelFilterModel> UnifiedChannelModel::getChannelFilterModel(
    ChannelFilterWord filter) {
    quor::GuardedPtr<ChannelFilterModel>& known = filterModels[filter];
    if (known) return known.get();
    const quor::RefCountedGuardedPtr<ChannelFilterModel> made = new ChannelFilterModel(*this, filter);
    known = made;
    return made;
}

// ---- Editing

String UnifiedChannelModel::defaultChannelName(ChannelKind kind) const {
    const String format = nameFormatOf(kind);
    int number = 1;
    String name = format.arg(number);
    while (findByName(name)) name = format.arg(++number);
    return name;
}

UnifiedChannel* UnifiedChannelModel::createChannel(ChannelKind kind, const String& name) {
    return unifiedChannelOfItem(addChannel(setup, kind, name));
}

String UnifiedChannelModel::refusalOfName(const String& name) const {
    if (setup.getDisplayType().isPredefinedName(name.toUtf8()))
        return translate("Can't set channel to reserved name \"%0\"").arg(name);
    if (name.empty()) return translate("Can't set a blank channel name");
    if (findByName(name) || allChannels.findByName(name))
        return translate("A channel already exists called \"%0\"").arg(name);
    return {};
}

void UnifiedChannelModel::renameChannel(UnifiedChannel& channel, const String& newName) {
    const String name = withoutSuffix(newName, ChannelSuffix::text);
    if (name == channel.name()) return;
    const String refusal = refusalOfName(name);
    if (!refusal.empty()) return showErrorMessageBox(refusal);
    const SetupUndoScope scope(setup, translate("Rename channel '%0' to '%1'").arg(channel.name()).arg(name));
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
        requireRemovable(channel);
        chosen.emplace_back(&channel);
    }
    const String name = chosen.size() == 1 ? String(translate("Remove Channel: %0").arg(chosen[0]->name()))
                                           : translate("Remove Channels");
    const SetupUndoScope scope(setup, name);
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
    addSetupStep(SetupStage::Channels, loadChannels);
    addSetupStep(SetupStage::PreferredUnits, [](Setup& setup) {
        // When a setup is loaded, its channels have the preferred units from the start.
        if (setup.isInitialized()) setup.part<UnifiedChannelModel>().applyUnitPreferences();
    });
}
