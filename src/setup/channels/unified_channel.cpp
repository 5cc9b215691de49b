#include "setup/channels/unified_channel.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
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
constexpr struct {
    UnifiedChannel::Member member;
    uint16_t number;
} companionReferences[] = {
    {UnifiedChannel::Member::Raw, RID_RAW_COMPANION},
    {UnifiedChannel::Member::Units, RID_UNITS_COMPANION},
    {UnifiedChannel::Member::Revert, RID_REVERT_COMPANION},
};

} // namespace

UnifiedChannel::UnifiedChannel(UnifiedChannelModel& owner, SetupChannel& primary)
    : Channel(primary.item()), owner(owner) {
    members[static_cast<size_t>(Member::Primary)] = &primary;
    primary.setUnifiedChannel(this);
    refresh();
}

// ---- Members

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
    for (const quor::GuardedPtr<SetupChannel>& each : members)
        if (each) live.push_back(each.get());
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
        each->rename(newName + suffix);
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
    return primary ? primary->changeSensorType(sensorTid) : nullptr;
}

// ---- Units

bool UnifiedChannel::inheritsUnits() const {
    if (!isUnitsTransparent(*item())) return false;
    return std::ranges::all_of(InputModifierChain(item(), RID_INPUT).stages(),
                               [](const RCPtr<SetupItem>& stage) { return isUnitsTransparent(*stage); });
}

UnitID UnifiedChannel::sourceDisplayUnits() const {
    if (isAskingSource) return {}; // the channels read one another
    isAskingSource = true;
    const UnitID units = member(Member::Primary) ? member(Member::Primary)->sourceDisplayUnits() : UnitID();
    isAskingSource = false;
    return units;
}

UnitID UnifiedChannel::inputUnits() const {
    return inheritsUnits() ? sourceDisplayUnits() : getInputUnits(*item());
}

UnitID UnifiedChannel::sensorUnits() const {
    return inheritsUnits() ? sourceDisplayUnits() : getSensorUnits(*item());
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
