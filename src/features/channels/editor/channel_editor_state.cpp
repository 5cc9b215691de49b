/*
 * Works out from a channel's item, flags, sensor and source what the editor shows and permits. The
 * constructor fills the fields in a fixed order, because later ones build on earlier ones: the
 * kind first, then the rights that follow from it, then the sharing, and at the end exceptions
 * that overrule what was set before. The result is a snapshot and has to be built again after the
 * channel has changed.
 */
#include "features/channels/editor/channel_editor_state.h"

#include <algorithm>
#include <ranges>

#include "features/channels/editor/channel_conversion.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/unified_channel_model.h"

namespace {

/// True for kinds whose settings users may change even in a predefined channel.
bool isAlwaysShown(ScalingKind kind) {
    using enum ScalingKind;
    constexpr ScalingKind kinds[] = {Maths, CalibrationFactor, Eta, DistanceCountdown, DistanceTrip, Fuel,
                                     Freeze};
    return std::ranges::find(kinds, kind) != std::end(kinds);
}

bool hasPageFor(ScalingKind kind, const SetupItem* sensor) {
    const ConversionChoice* const choice = findConversionChoice(kind);
    if (!choice || !sensor) return false;
    // A filter may have one of several sensor types, and a library sensor may have any type. For
    // other kinds, the sensor's type must be the one that belongs to the kind.
    if (kind == ScalingKind::Filter) return isFilterSensorType(sensor->getTid());
    return kind == ScalingKind::SensorLibrary || sensor->getTid() == choice->tid;
}

void readSharing(ChannelEditorState& state, const SetupItem& channel, bool isPredefined) {
    const quor::RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    // Leaves the sharing fields false and the text empty. The order of the tests matters: the
    // sensor is only dereferenced once isSensorShared() has returned true.
    if (!isSensorShared(channel) || isInstanceBoundSensorType(sensor->getTid()) || hasCommonScalar(channel))
        return;
    const auto others = channelsSharingSensor(channel);
    // Needs isFromLibrary, which the constructor sets before the call. A predefined channel that
    // is the sole user of a sensor outside the library doesn't count as shared.
    state.isShared = !isPredefined || state.isFromLibrary || !others.empty();
    state.isSharedWithPredefined =
        state.isShared && (isPredefined || std::ranges::any_of(others, [](const auto& other) {
                               return other->isPredefined();
                           }));
    if (isPredefined || others.empty()) return;
    constexpr size_t mostNames = 20; // hundreds of channels may share a sensor
    state.sharingText = quor::translate("Conversion shared with:");
    for (const auto& other : others | std::views::take(mostNames)) {
        const UnifiedChannel* const user = unifiedChannelOfItem(other);
        // The unified channel's name is used only if its main item is this one; otherwise the
        // item's own name is.
        state.sharingText +=
            "\n" + (user && user->item() == other ? user->name() : other->getString(VID_NAME));
    }
    // With 25 other channels, 20 names are listed and the last line counts 5 more.
    if (others.size() > mostNames)
        state.sharingText += "\n" + quor::translate("and %0 more").arg(others.size() - mostNames).text();
}

} // namespace

ChannelEditorState::ChannelEditorState(const Channel& channel) {
    const SetupItem& item = *channel.item();
    if (!item.isValid()) return;
    const ChannelFlags flags = computeChannelFlags(item);
    const bool isPredefined = flags & ChannelFlag::Predefined;
    const quor::RCPtr<SetupItem> sensor = channel.sensorItem();
    const SetupChannel* const input = channel.source();

    kind = scalingKindOfChannel(item);
    hasPage = hasPageFor(kind, sensor.get());
    isNameEditable = !isPredefined;
    isKindChangeable = showsConversion = !isPredefined && kind != ScalingKind::None;
    // For a user's Maths channel both become false here. isAlwaysShown() below turns showsInput on
    // again, so its input is visible but can't be edited.
    isInputEditable = showsInput = !isKindChangeable || kind != ScalingKind::Maths;
    inputSuppliesEcuText = input && isCanInput(input->flags());
    isFromLibrary = isSensorFromLibrary(item);
    showsUnits = flags & ChannelFlag::Numeric && !(flags & (ChannelFlag::Text | ChannelFlag::Time));
    areOutputUnitsEditable = isKindChangeable && showsUnits && !isFromLibrary;
    // Without input units, a text channel takes its input as it is.
    showsInputUnits = showsUnits || (kind == ScalingKind::Text && !getInputUnits(item).isEmpty());
    areInputUnitsEditable =
        isKindChangeable && showsInputUnits && !isFromLibrary && kind != ScalingKind::Maths;
    readSharing(*this, item, isPredefined);

    if (isAlwaysShown(kind)) showsConversion = showsInput = true;
    if (kind == ScalingKind::OnChange || kind == ScalingKind::Toggle) showsInput = isInputEditable = false;
    // A missing VID_HIDDEN counts as hidden, so only a stored false reveals the conversion.
    if (sensor && !sensor->getBool(VID_HIDDEN, true)) showsConversion = true;
}
