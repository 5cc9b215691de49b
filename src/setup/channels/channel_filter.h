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

// A filter is a channel that a sensor computes from one input, such as the input's minimum, its average, or a
// replacement for a missing value.

namespace ChannelFilter {

/// A kind of filter.
struct Type {
    const char* englishName;
    uint16_t tid; ///< the TID of its sensor
    /// Distinguishes kinds with the same TID.
    std::optional<RollingModifier> modifier;
    const char* helpKey;

    quor::String name() const;
    /// Returns the text for tool tips.
    const quor::String& description() const { return quor::helpId(helpKey).tip; }
};

/// Both functions return the kinds in the order in which users see them.
std::span<const Type> types();
std::vector<const Type*> typesOf(const DisplayTypeInfo& display);

/// The settings of all kinds of filters. Each kind uses some of them.
struct Params {
    Params() = default;
    /// Reads the settings of the filter.
    explicit Params(const quor::RCPtr<SetupItem>& filter) { load(filter); }
    void load(const quor::RCPtr<SetupItem>& filter);
    void load(const quor::RCPtr<SetupItem>& filter, const quor::units::UnitScaling& newScaling);

    quor::RCPtr<SetupItem> item;
    /// Converts the stored numbers to those that the user sees.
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

/// Returns the units of the filter's limits and replacement values.
quor::units::NumberKind numberKind(const Params& params);

/// Returns the kind of a filter, or null if the channel isn't a filter.
const Type* typeOf(const Params& params);
const Type* typeOf(const quor::RCPtr<SetupItem>& filter);

/// Sets the kind and the settings of a filter, as one undo step.
void apply(const Type& type, const Params& params);
/// Does the same for a filter of a chain. Returns the changed filter, which may be a copy.
quor::RCPtr<SetupItem> apply(InputModifierChain chain, const Type& type, Params params);

/// Adapts the numbers of a filter to a changed scaling, in the caller's undo step.
void rescale(const quor::RCPtr<SetupItem>& filter, const quor::units::UnitScaling& former,
             const quor::units::UnitScaling& now);

/// `describe` returns a filter's text in lists, and `descriptionOf` its tool tip.
quor::String describe(const quor::RCPtr<SetupItem>& filter);
quor::String descriptionOf(const quor::RCPtr<SetupItem>& filter);

/// A short description of the filters of a chain.
struct Summary {
    quor::String text;
    quor::String toolTip;
};
Summary summarize(const InputModifierChain& chain);
/// Returns the name of the filtered input. Empty if the chain's owner has no other inputs.
quor::String nameOfFilteredInput(const InputModifierChain& chain);

} // namespace ChannelFilter
