#pragma once

#include <functional>
#include <vector>

#include "framework/units/number_kind.h"
#include "framework/units/unit_scaling.h"
#include "setup/model/setup_item.h"
#include "setup/store/setup_item_adaptor.h"

/// Numbers that only mean something in the units of a channel: limits, tolerances, the ends of a scale. A
/// table in the source tells where items keep them.
struct ChannelLimits {
    enum class Kind : uint8_t {
        Value,
        Distance ///< between two values, such as a tolerance
    };
    struct Number {
        SetupItemAdaptor holder;
        uint16_t vid;
        Kind kind;

        void convert(const quor::units::UnitScaling& scaling);
    };

    SetupItemAdaptor reader; ///< refers to the channel
    uint16_t reference;
    std::vector<Number> numbers;

    /// The channel behind all stages; empty without one.
    SetupItemAdaptor channel() const;
    /// Those in which its values arrive here.
    quor::units::UnitID units() const;
};

// For the fields of such numbers.

/// In the units that the user reads beside the channel. Null has none.
quor::units::NumberKind limitKind(const quor::RCPtr<SetupItem>& channel);
/// Of what the sensor of a channel takes: in the units that it asks for, or else as the input gives it.
quor::units::NumberKind inputKind(const quor::RCPtr<SetupItem>& channel);
/// Writes these into the sensor of a channel, or a copy of it, for others to have their inputs converted to
/// them. Formulas, and what passes its input on, take any.
void nameInputUnits(SetupItemAdaptor sensor, const SetupItem& channel);
/// Of what the sensor makes of it, before that is converted for the display.
quor::units::NumberKind outputKind(const quor::RCPtr<SetupItem>& channel);
/// As tables show it.
quor::String textWithUnit(double number, const quor::units::NumberKind& kind);
/// Always of the channel to which an item refers by then.
quor::units::NumberKindGetter limitKindGetter(quor::RCPtr<SetupItem> reader, uint16_t reference);

/// Those of an item and of all that stands below it.
void forEachChannelLimits(const SetupItemAdaptor& item, const std::function<void(ChannelLimits&)>& visit);

/// A number in other units, without the noise that a conversion leaves behind the digits that count.
double convertLimit(double limit, const quor::units::UnitScaling& scaling);
/// The same for a distance, which has no zero point.
double convertDistance(double distance, const quor::units::UnitScaling& scaling);

/// Whether a channel, or a sent signal, makes something else of the input's numbers: by a formula or another
/// conversion. It goes on taking them in the same units. What has limits, or passes its input on, follows
/// instead.
bool computesWith(const SetupItemAdaptor& reader, uint16_t number);

// A copy may meet other channels of the same names, in other units. So its references tell in which units the
// original has them, until a check has seen to it.

/// The references below an item, each with its copy, which doesn't find its target.
void forEachCopiedReference(
    const SetupItemAdaptor& original, const SetupItemAdaptor& copy,
    const std::function<void(const SetupItemAdaptor& reference, const SetupItemAdaptor& copied)>& visit);
/// For limits, and for what computes. The copy stands in a bare store, and may be the original itself.
void labelChannelLimits(const SetupItemAdaptor& original, const SetupItemAdaptor& copy);
/// Takes the label off a reference. No units without one.
quor::units::UnitID takeLimitsLabel(SetupItemAdaptor reference);
/// Behind the value by which the reference finds its channel.
void labelLimits(SetupItemAdaptor reference, const quor::units::UnitID& units);
