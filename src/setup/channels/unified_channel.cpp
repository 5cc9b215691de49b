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
#include "setup/channels/compared_numbers.h"
#include "setup/channels/conversion_numbers.h"
#include "setup/channels/display_names.h"
#include "setup/channels/foreign_units.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/channels/units_over_time.h"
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

bool keepsUnitsOfInput(const SetupItem& channel) {
    return sensorTypeInfoOf(channel.getReference(RID_SENSOR).get()).keepsUnits;
}

/// Whether the channel takes its input in the units that it gives, so that these are its user's only choice.
bool hasInputInOutputUnits(const SetupItem& channel) {
    const UnitID taken = getInputUnits(channel);
    return !taken.isEmpty() && taken == getNamedUnits(channel);
}

/// Texts and pictures belong to the numbers of another input by now.
void dropForeignInputUnits(UnifiedChannel& channel) {
    const UnitID read = channel.setupChannel()->sourceDisplayUnits(), taken = getInputUnits(*channel.item());
    if (taken.isEmpty() || !channel.source()) return;
    if (read.isEmpty() || !findUnitsConversion(channel.getSetup(), read, taken))
        ::setInputUnits(*channel.item(), {});
}

/// Has the input converted where the sensor itself wouldn't make the channel's units of it.
void fitInputUnits(UnifiedChannel& channel) {
    SetupItem& item = *channel.item();
    const RCPtr<SetupItem> sensor = item.getReference(RID_SENSOR);
    const UnitID read = channel.setupChannel()->sourceDisplayUnits();
    if (!sensor || item.isPredefined() || isSensorFromLibrary(item)) return;
    if (hasCodes(item)) return dropForeignInputUnits(channel);
    if (read.isEmpty()) return;
    const UnitID output = getNamedUnits(item);
    if (const auto overTime = inputUnitsOverTime(*sensor, read, output))
        return ::setInputUnits(item, *overTime);
    if (!passesInputOn(item)) return;
    const auto canBecome = [&](const UnitID& units) {
        return findUnitsConversion(channel.getSetup(), read, units).has_value();
    };
    // It may have read another input, of which the units stayed.
    if (!canBecome(getInputUnits(item))) {
        if (hasInputInOutputUnits(item)) ::setSensorUnits(item, {});
        ::setInputUnits(item, {});
    }
    if (getInputUnits(item).isEmpty() && output.quantity == read.quantity && canBecome(output))
        ::setInputUnits(item, output);
}

/// Of a conversion that has come back: those in which the input comes, and those to which nothing leads.
void dropNeedlessInputUnits(UnifiedChannel& channel) {
    SetupItem& item = *channel.item();
    const UnitID read = channel.setupChannel()->sourceDisplayUnits(), taken = getInputUnits(item);
    if (read.isEmpty() || taken.isEmpty() || !ownsSensor(item) || keepsUnitsOfInput(item) ||
        renamesInput(item))
        return;
    const auto conversion = findUnitsConversion(channel.getSetup(), read, taken);
    if (!conversion || conversion->isIdentity()) ::setInputUnits(item, {});
}

/// Whether the display names a value that comes without units, while its reader knows those that it had.
bool hasLostUnits(const UnifiedChannel& channel, const UnifiedChannel& reader) {
    if (channel.unitsMode() != ChannelUnitsMode::Override || !getSensorUnits(*channel.item()).isEmpty())
        return false;
    const RCPtr<SetupItem> reference = reader.item()->findReferenceItem(RID_INPUT);
    return reference && reference->hasValue(VID_UNITS_OVERRIDE);
}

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

std::optional<UnifiedChannel::Member> UnifiedChannel::companionKind(const SetupItem& primary,
                                                                    const SetupItem& companion) {
    for (const CompanionReference& reference : companionReferences)
        if (getXref(primary, reference.number) == &companion) return reference.member;
    return std::nullopt;
}

void UnifiedChannel::insert(SetupChannel& companion) {
    if (contains(companion)) return;
    const std::optional<Member> kind = companionKind(*item(), *companion.item());
    if (!kind)
        throw quor::InternalException(
            quor::translate("UnifiedChannel::insert: The setup is corrupted - a channel exists '%0' that is "
                            "not correctly associated with channel '%1'")
                .arg(companion.name())
                .arg(setupChannel() ? setupChannel()->name() : String()));
    companion.setUnifiedChannel(this);
    quor::GuardedPtr<SetupChannel>& place = members[static_cast<size_t>(*kind)];
    if (place) place->setUnifiedChannel(nullptr);
    place = &companion;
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
    std::ranges::replace_if(members, [&](const auto& each) { return each == &companion; }, nullptr);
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
    const SetupUndoScope scope(getSetup(),
                               quor::translate("Rename channel '%0' to '%1'").arg(name()).arg(newName));
    renameChannelInScripts(getSetup().getInfoItem().get(), name(), newName);
    for (SetupChannel* each : liveMembers()) {
        String suffix;
        each->name().StartsWith(name(), &suffix);
        const String wanted = newName + suffix;
        if (wanted != each->name()) each->rename(freeChannelName(getSetup(), wanted));
    }
    changeName(newName);
}

void UnifiedChannel::markDirty() {
    isDirty = true;
    if (std::exchange(settled, false)) owner.reportDirty(*this);
}

bool UnifiedChannel::settle() {
    refresh();
    const UnitID units = displayUnits();
    quantity = sensorUnits().quantity;
    settled = true;
    return std::exchange(notedDisplayUnits, units) != units;
}

int UnifiedChannel::row() const {
    return ChannelOrder::rowOf(owner.rows(), *this);
}

uint64_t UnifiedChannel::rank() const {
    const quor::GuardedPtr<SetupChannel>& primary = members[static_cast<size_t>(Member::Primary)];
    return primary ? primary->rank() : 0;
}

void UnifiedChannel::changeName(const String& newName) {
    const String oldName = std::exchange(channelName, newName);
    if (oldName != newName) owner.reportName(*this, oldName);
}

void UnifiedChannel::remove() {
    if (!item()->isValid()) return;
    // No member goes, and nothing is kept up, before the scope ends.
    const SetupUndoScope scope(getSetup(), quor::translate("Remove channel %0").arg(name()));
    const std::vector<SetupChannel*> all = liveMembers();
    for (auto each = all.rbegin(); each != all.rend(); ++each) (*each)->remove();
}

// ---- What it reads, and computes

void UnifiedChannel::setSource(uint16_t number, Channel* newSource) {
    const SetupUndoScope scope(getSetup(), quor::translate("Set primary source on channel '%0'").arg(name()));
    // The primary channel comes first, and refuses what any of them would. The units companion reads that
    // one.
    const String formerQuantity = sensorUnits().quantity;
    const ConversionNumbers numbers(*this);
    for (const Member which : {Member::Primary, Member::Raw, Member::Revert})
        if (SetupChannel* const each = member(which)) each->setSource(number, newSource);
    if (number == RID_INPUT) {
        fitInputUnits(*this);
        numbers.follow();
        fitInputUnits(*this); // it may only pass its input on by now
    }
    keepNewLengths(formerQuantity);
}

RCPtr<SetupItem> UnifiedChannel::changeSensorType(uint16_t sensorTid) {
    SetupChannel* const primary = setupChannel();
    if (!primary) return nullptr;
    const SetupUndoScope scope(getSetup(), quor::translate("Change sensor type"));
    const ComparedNumbers compared(*this);
    const bool wasNumber = primary->flags() & ChannelFlag::Numeric;
    const bool wasUnscaled = ConversionNumbers(*this).isUnscaled() || keepsUnitsOfInput(*item());
    const UnitID units = getSensorUnits(*item()), taken = getInputUnits(*item());
    const UnitID given = getNamedUnits(*item());
    // When it comes back, the channel may have other units.
    if (const RCPtr<SetupItem> former = item()->getReference(RID_SENSOR);
        former && ownsSensor(*item()) && !keepsUnitsOfInput(*item())) {
        const UnitID passedOn = units.isEmpty() ? primary->sourceDisplayUnits() : units;
        if (taken.isEmpty() && passesInputOn(*item()))
            former->changeString(VID_INPUT_UNITS, passedOn.toText());
        tellInputUnits(former.get(), *item());
        const UnitID input = UnitID::fromText(former->getString(VID_INPUT_UNITS));
        const bool isNamed = !given.isEmpty() || units != input;
        former->changeString(VID_UNITS, isNamed ? sensorUnitsText(units, input) : String());
    }
    RCPtr<SetupItem> sensor = primary->changeSensorType(sensorTid);
    dropNeedlessInputUnits(*this);
    returnScriptInput(*item());
    const ConversionNumbers numbers(*this);
    if (keepsUnitsOfInput(*item())) {
        // The units of what the former sensor made of it.
        const bool fits = findUnitsConversion(getSetup(), primary->sourceDisplayUnits(), units).has_value();
        if (!units.isEmpty()) ::setSensorUnits(*item(), fits ? units : UnitID());
    } else {
        // One that has come back may know others, which the user has changed since.
        if (wasUnscaled && numbers.isUnscaled()) {
            if (getInputUnits(*item()) != taken) ::setInputUnits(*item(), taken);
            if (getNamedUnits(*item()) != given) ::setSensorUnits(*item(), given);
        }
        fitInputUnits(*this);
    }
    numbers.follow();
    if (!keepsUnitsOfInput(*item())) fitInputUnits(*this);
    refresh();
    updateCompanions(*this);
    const SetupChannel* const raw = member(Member::Raw);
    // Who showed or read the number still does.
    if (wasNumber && raw && primary->flags() & ChannelFlag::Text) redirectUsers(*item(), *raw->item());
    compared.follow();
    return sensor;
}

// ---- Units

bool UnifiedChannel::inheritsUnits() const {
    if (!isUnitsTransparent(*item())) return false;
    return std::ranges::all_of(InputModifierChain(item(), RID_INPUT).stages(),
                               [](const RCPtr<SetupItem>& stage) { return isUnitsTransparent(*stage); });
}

bool UnifiedChannel::inheritsFromItself() const {
    std::unordered_set<const UnifiedChannel*> known;
    const UnifiedChannel* channel = this;
    while (channel && channel->inheritsUnits() && known.insert(channel).second) {
        SetupChannel* const source = channel->source();
        channel = source ? source->unifiedChannel() : nullptr;
        if (channel == this) return true;
    }
    return false;
}

UnitID UnifiedChannel::inheritedUnits() const {
    // Units that came back to it would end the companion that they come from.
    if (unitsMode() == ChannelUnitsMode::Override && inheritsFromItself()) return {};
    std::unordered_set<const UnifiedChannel*> known; // channels of a damaged file may read one another
    const UnifiedChannel *channel = this, *reader = this;
    while (channel->inheritsUnits()) {
        if (!known.insert(channel).second) return {};
        SetupChannel* const source = channel->source();
        if (!source) return {};
        reader = std::exchange(channel, source->unifiedChannel());
        if (!channel) return source->displayUnits();
        if (channel->member(Member::Units) || channel->areNotedUnitsValid()) break;
    }
    return reader != channel && hasLostUnits(*channel, *reader) ? UnitID() : channel->displayUnits();
}

UnitID UnifiedChannel::inputUnits() const {
    if (inheritsUnits()) return inheritedUnits();
    const UnitID units = getInputUnits(*item());
    return units.isEmpty() && isPlainInput(*item(), RID_INPUT) ? keptInputUnits(item(), RID_INPUT) : units;
}

UnitID UnifiedChannel::sensorUnits() const {
    return inheritsUnits() ? inheritedUnits() : getSensorUnits(*item());
}

bool UnifiedChannel::areNotedUnitsValid() const {
    return settled && owner.isUpToDate();
}

UnitID UnifiedChannel::displayUnits() const {
    if (areNotedUnitsValid()) return notedDisplayUnits;
    if (const SetupChannel* const converted = member(Member::Units)) return converted->displayUnits();
    return flags() & ChannelFlag::WithoutUnits ? UnitID() : sensorUnits();
}

void UnifiedChannel::setInputUnits(const UnitID& units) {
    if (const SetupChannel* const primary = setupChannel())
        requireUnitsConversion(getSetup(), primary->sourceDisplayUnits(), units);
    const SetupUndoScope scope(getSetup(), quor::translate("Change channel input units"));
    const ComparedNumbers compared(*this);
    const ConversionNumbers numbers(*this);
    ::setInputUnits(*item(), units);
    if (units.isEmpty() && isPlainInput(*item(), RID_INPUT)) keepInput(*item(), RID_INPUT, {});
    if (setupChannel()) fitInputUnits(*this);
    numbers.follow();
    if (setupChannel()) fitInputUnits(*this);
    compared.followCount();
    compared.follow();
}

void UnifiedChannel::setSensorUnits(const UnitID& units) {
    if (keepsUnitsOfInput(*item()))
        requireUnitsConversion(getSetup(), setupChannel()->sourceDisplayUnits(), units);
    const SetupUndoScope scope(getSetup(), quor::translate("Change channel sensor units"));
    const UnitID former = sensorUnits();
    const bool hasFirstName = getNamedUnits(*item()).isEmpty() && !units.isEmpty();
    const ConversionNumbers numbers(*this);
    const ComparedNumbers compared(*this);
    const bool showsInputUnits = units.isEmpty() && getNamedUnits(*item()).isEmpty();
    if (passesInputOn(*item()) && (showsInputUnits || hasInputInOutputUnits(*item())))
        ::setInputUnits(*item(), {});
    ::setSensorUnits(*item(), units);
    if (setupChannel()) fitInputUnits(*this);
    numbers.follow();
    if (setupChannel()) fitInputUnits(*this);
    const bool countsAnew = compared.followCount();
    if (countsAnew || numbers.areOnlyNamed())
        nameLimits(*item(), countsAnew || hasFirstName ? UnitID() : former, sensorUnits());
    keepNewLengths(former.quantity);
}

void UnifiedChannel::keepNewLengths(const String& formerQuantity) {
    const UnitID units = sensorUnits();
    if (units.quantity != formerQuantity) keepLengths(*item(), units);
}

void UnifiedChannel::overrideDisplayUnits(const UnitID& units) {
    requireUnitsConversion(getSetup(), sensorUnits(), units);
    const SetupUndoScope scope(getSetup(), quor::translate("Override display units"));
    if (sensorUnits().isEmpty()) renameLimits(*item());
    ::setUnitsMode(*item(), ChannelUnitsMode::Override);
    setUnitsOverride(*item(), units);
}

void UnifiedChannel::setUnitsMode(ChannelUnitsMode mode) {
    const SetupUndoScope scope(getSetup(), quor::translate("Change units mode"));
    if (mode == ChannelUnitsMode::Override && getUnitsOverride(*item()).isEmpty())
        setUnitsOverride(*item(), displayUnits());
    ::setUnitsMode(*item(), mode);
}
