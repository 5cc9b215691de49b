#include "setup/channels/master_channel_model.h"

#include <algorithm>

#include "setup/channels/channel_links.h"
#include "setup/model/setup.h"

using quor::RCPtr;
using quor::String;

namespace {

bool isChannelItem(const SetupItem& item, const SetupItem& root) {
    const RCPtr<SetupItem> holder = item.getParent();
    return holder && holder->getParent() == &root &&
           std::ranges::find(channelTids, item.getTid()) != std::end(channelTids);
}

} // namespace

MasterChannelModel::MasterChannelModel(Setup& setup) : setup(setup), root(setup.getRoot()) {
    root->addListener(this);
}

MasterChannelModel::~MasterChannelModel() {
    root->removeListener(this);
    for (const std::unique_ptr<SetupChannel>& channel : owned) channel->removed.emit(*channel);
}

SetupChannel& MasterChannelModel::findOrCreate(const RCPtr<SetupItem>& item) {
    if (SetupChannel* const known = item->getChannel()) return *known;
    SetupChannel& channel = *owned.emplace_back(std::make_unique<SetupChannel>(item, *this));
    // Others may have waited for a channel of its name.
    if (setup.isInitialized()) stale.add(channel);
    return channel;
}

SetupChannel* MasterChannelModel::channelOfItem(const RCPtr<SetupItem>& item) {
    // The event of a new item may still wait.
    return isChannelItem(*item, *root) ? &findOrCreate(item) : nullptr;
}

SetupChannel& MasterChannelModel::createChannel(ChannelKind kind, const String& name) {
    return findOrCreate(addChannel(setup, kind, name));
}

// ---- Following the setup

void MasterChannelModel::onNodeEvent(const SetupNodeEvent& event) {
    constexpr uint32_t orderFlags =
        SetupNodeEvent::Inserted | SetupNodeEvent::Removed | SetupNodeEvent::Moved;
    if (!event.has(SetupNodeEvent::Group) || !(event.getFlags() & orderFlags)) return;
    const RCPtr<SetupItem> parent = event.getNode().getParent();
    if (!parent || parent == root || parent->getParent() == root) orderIsStale = true;
}

void MasterChannelModel::updateOrder() {
    orderIsStale = false;
    dropRemoved();
    order.clear();
    for (const RCPtr<SetupItem>& item : getChannelItems(setup)) order.push_back(&findOrCreate(item));
}

void MasterChannelModel::dropRemoved() {
    std::erase_if(owned, [this](const std::unique_ptr<SetupChannel>& channel) {
        if (channel->item()->isValid()) return false;
        channel->removed.emit(*channel);
        names.remove(channel->name(), *channel);
        return true;
    });
}

void MasterChannelModel::reportName(SetupChannel& channel, const String& oldName) {
    names.remove(oldName, channel);
    names.add(channel.name(), channel);
}

// ---- As a list

String MasterChannelModel::getText(const quor::ModelIndex& index, quor::ValueRole role) const {
    const bool exists = index.row() >= 0 && index.row() < rowCount();
    return exists && role == quor::ValueRole::Text ? order[index.row()]->name() : String();
}

int MasterChannelModel::rowCount(const quor::ModelIndex& parent) const {
    return parent.isNull() ? static_cast<int>(order.size()) : 0;
}
