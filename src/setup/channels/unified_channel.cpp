#include "setup/channels/unified_channel.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"

using quor::RCPtr;
using quor::String;
using quor::units::UnitID;

namespace {

/// By which cross reference the primary channel knows a companion.
struct CompanionReference {
    UnifiedChannel::Member member;
    uint16_t number;
};
constexpr CompanionReference companionReferences[] = {
    {UnifiedChannel::Member::Raw, RID_RAW_COMPANION},
    {UnifiedChannel::Member::Units, RID_UNITS_COMPANION},
    {UnifiedChannel::Member::Revert, RID_REVERT_COMPANION},
};

} // namespace

UnifiedChannel::UnifiedChannel(UnifiedChannelModel& owner, SetupChannel& primary)
    : Channel(primary.item()), owner(owner) {
    members[static_cast<size_t>(Member::Primary)] = &primary;
    primary.setUnifiedChannel(this);
    markDirty();
}

// ---- Members

SetupChannel* UnifiedChannel::member(Member which) const {
    SetupChannel* const channel = members[static_cast<size_t>(which)].get();
    return channel && channel->item()->isValid() ? channel : nullptr;
}

void UnifiedChannel::insert(SetupChannel& companion) {
    if (contains(companion)) return;
    const auto reference = std::ranges::find_if(companionReferences, [&](const auto& each) {
        return getXref(*item(), each.number) == companion.item();
    });
    if (reference == std::end(companionReferences))
        throw quor::InternalException(
            quor::translate("UnifiedChannel::insert: The setup is corrupted - a channel exists '%0' that is "
                            "not correctly associated with channel '%1'")
                .arg(companion.name())
                .arg(setupChannel() ? setupChannel()->name() : String()));
    members[static_cast<size_t>(reference->member)] = &companion;
    companion.setUnifiedChannel(this);
    markDirty();
}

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
    std::ranges::replace_if(
        members, [&](const auto& each) { return each == &companion; }, nullptr);
    companion.setUnifiedChannel(nullptr);
    markDirty();
}

bool UnifiedChannel::contains(const SetupChannel& channel) const {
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
    if (!std::exchange(isDirty, false)) return;
    SetupChannel* const shown = displayChannel();
    changeName(shown ? shown->displayName() : String("INVALID"));

    const SetupChannel* const primary = setupChannel();
    const SetupChannel* const raw = member(Member::Raw);
    channelFlags = (primary ? primary->flags() : 0) | (raw ? raw->flags() : 0);
    if (primary && !(primary->flags() & ChannelFlag::ValueChannel))
        channelFlags &= ~ChannelFlag::ValueChannel;
}

void UnifiedChannel::rename(const String& newName) {
    for (SetupChannel* each : liveMembers()) {
        String suffix;
        each->name().StartsWith(name(), &suffix);
        const String wanted = newName + suffix;
        if (wanted != each->name()) each->rename(freeChannelName(getSetup(), wanted));
    }
    changeName(newName);
}

void UnifiedChannel::markDirty() {
    if (!std::exchange(isDirty, true)) owner.reportDirty(*this);
}

void UnifiedChannel::changeName(const String& newName) {
    const String oldName = std::exchange(channelName, newName);
    if (oldName != newName) owner.reportName(*this, oldName);
}

void UnifiedChannel::remove() {
    const std::vector<SetupChannel*> all = liveMembers();
    for (auto each = all.rbegin(); each != all.rend(); ++each) (*each)->remove();
}

// ---- What it reads, and computes

void UnifiedChannel::setSource(uint16_t number, Channel* newSource) {
    for (SetupChannel* each : liveMembers())
        if (each != member(Member::Units)) each->setSource(number, newSource); // it reads the primary channel
}

RCPtr<SetupItem> UnifiedChannel::changeSensorType(uint16_t sensorTid) {
    SetupChannel* const primary = setupChannel();
    if (!primary) return nullptr;
    const SetupUndoScope scope(getSetup(), quor::translate("Change sensor type"));
    const bool wasNumber = primary->flags() & ChannelFlag::Numeric;
    RCPtr<SetupItem> sensor = primary->changeSensorType(sensorTid);
    refresh();
    updateCompanions(*this);
    const SetupChannel* const raw = member(Member::Raw);
    // Who showed or read the number still does.
    if (wasNumber && raw && primary->flags() & ChannelFlag::Text) redirectUsers(*item(), *raw->item());
    return sensor;
}

// ---- Units

bool UnifiedChannel::inheritsUnits() const {
    if (!isUnitsTransparent(*item())) return false;
    return std::ranges::all_of(InputModifierChain(item(), RID_INPUT).stages(),
                               [](const RCPtr<SetupItem>& stage) { return isUnitsTransparent(*stage); });
}

UnitID UnifiedChannel::inheritedUnits() const {
    std::unordered_set<const UnifiedChannel*> known; // channels of a damaged file may read one another
    const UnifiedChannel* channel = this;
    while (channel->inheritsUnits()) {
        if (!known.insert(channel).second) return {};
        SetupChannel* const source = channel->source();
        if (!source) return {};
        channel = source->unifiedChannel();
        if (!channel) return source->displayUnits();
        if (channel->member(Member::Units)) break;
    }
    return channel->displayUnits();
}

UnitID UnifiedChannel::inputUnits() const {
    return inheritsUnits() ? inheritedUnits() : getInputUnits(*item());
}

UnitID UnifiedChannel::sensorUnits() const {
    return inheritsUnits() ? inheritedUnits() : getSensorUnits(*item());
}

UnitID UnifiedChannel::displayUnits() const {
    if (const SetupChannel* const converted = member(Member::Units)) return converted->displayUnits();
    return flags() & ChannelFlag::WithoutUnits ? UnitID() : sensorUnits();
}

void UnifiedChannel::setInputUnits(const UnitID& units) {
    const SetupUndoScope scope(getSetup(), quor::translate("Change channel input units"));
    ::setInputUnits(*item(), units);
}

void UnifiedChannel::setSensorUnits(const UnitID& units) {
    const SetupUndoScope scope(getSetup(), quor::translate("Change channel sensor units"));
    ::setSensorUnits(*item(), units);
}

void UnifiedChannel::overrideDisplayUnits(const UnitID& units) {
    const SetupUndoScope scope(getSetup(), quor::translate("Override display units"));
    ::setUnitsMode(*item(), ChannelUnitsMode::Override);
    setUnitsOverride(*item(), units);
}

void UnifiedChannel::setUnitsMode(ChannelUnitsMode mode) {
    const SetupUndoScope scope(getSetup(), quor::translate("Change units mode"));
    ::setUnitsMode(*item(), mode);
}
