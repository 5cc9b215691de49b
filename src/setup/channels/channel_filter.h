#pragma once

#include <optional>
#include <span>
#include <vector>

#include "framework/services/help_ids.h"
#include "framework/units/number_kind.h"
#include "framework/units/unit_scaling.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/sensors/sensor_properties.h"

// A filter is a channel whose sensor the display computes from its one input: a minimum, an average, a value
// for when the input is missing.

namespace ChannelFilter {

/// What a filter does.
struct Type {
    const char* englishName;
    uint16_t tid; ///< of its sensor
    /// Tells filters of one TID apart.
    std::optional<RollingModifier> modifier;
    const char* helpKey;

    quor::String name() const;
    /// For tool tips.
    const quor::String& description() const { return quor::helpId(helpKey).tip; }
};

/// All that there are, and those that a display has, in the order in which users see them.
std::span<const Type> types();
std::vector<const Type*> typesOf(const DisplayTypeInfo& display);

/// All that filters can be set to. Each kind uses some of it; the rest keeps its defaults.
struct Params {
    Params() = default;
    /// Reads what the filter has.
    explicit Params(const quor::RCPtr<SetupItem>& filter) { load(filter); }
    void load(const quor::RCPtr<SetupItem>& filter);
    void load(const quor::RCPtr<SetupItem>& filter, const quor::units::UnitScaling& newScaling);

    quor::RCPtr<SetupItem> item;
    /// Makes the numbers here of those that the filter compares or gives on: see `shownScaling`.
    quor::units::UnitScaling scaling;
    LimitFilterSensorProperties limit;
    RateRejectFilterSensorProperties rateReject;
    RollingFilterSensorProperties rolling;
    FilterWithResetSensorProperties reset;
    quor::RCPtr<SetupItem> resetSource;
    TimeoutFilterSensorProperties timeout;
    ErrorTextSensorProperties errorText;
    quor::RCPtr<SetupItem> errorInput;
};

/// Of the numbers that are compared with the filter's input, or take its place.
quor::units::NumberKind numberKind(const Params& params);

/// The kind of a filter; null for a channel that is none.
const Type* typeOf(const Params& params);
const Type* typeOf(const quor::RCPtr<SetupItem>& filter);

/// Makes the filter one of a kind, with its settings. One undo step.
void apply(const Type& type, const Params& params);
/// The same for a filter of a chain, which gets filters of its own first where others use them too. Answers
/// the chain's filter.
quor::RCPtr<SetupItem> apply(InputModifierChain chain, const Type& type, Params params);

/// Has a filter mean the same behind another scaling, in the caller's step.
void rescale(const quor::RCPtr<SetupItem>& filter, const quor::units::UnitScaling& former,
             const quor::units::UnitScaling& now);

/// What lists show of a filter, and its tool tip. A channel that is no filter has its name.
quor::String describe(const quor::RCPtr<SetupItem>& filter);
quor::String descriptionOf(const quor::RCPtr<SetupItem>& filter);

/// The filters of a chain in a few words.
struct Summary {
    quor::String text;
    quor::String toolTip;
};
Summary summarize(const InputModifierChain& chain);
/// Names the input that the filters are for, where the chain's owner computes with other channels, too; else
/// empty.
quor::String nameOfFilteredInput(const InputModifierChain& chain);

} // namespace ChannelFilter
