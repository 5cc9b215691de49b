#pragma once

#include <functional>
#include <vector>

#include "framework/units/number_kind.h"
#include "framework/units/unit_scaling.h"
#include "setup/model/setup_item.h"
#include "setup/store/setup_item_adaptor.h"

/// Numbers that an item stores in the units of a channel: limits, tolerances, or the ends of a scale. A table
/// in the source file lists the places where items store them.
struct ChannelLimits {
    enum class Kind : uint8_t {
        Value,
        Distance ///< a difference of two values, such as a tolerance
    };
    struct Number {
        SetupItemAdaptor holder;
        uint16_t vid;
        Kind kind;

        void convert(const quor::units::UnitScaling& scaling);
    };

    SetupItemAdaptor reader; ///< the item that refers to the channel
    uint16_t reference;
    std::vector<Number> numbers;

    /// Returns the channel behind all filters and conversions. Empty if there is none.
    SetupItemAdaptor channel() const;
    /// Returns the units in which the channel's values arrive at the reader.
    quor::units::UnitID units() const;
};

// Units for the input fields of such numbers

/// Returns the units in which the channel is shown. Empty if the channel is null.
quor::units::NumberKind limitKind(const quor::RCPtr<SetupItem>& channel);
/// Returns the units of the values that the channel's sensor gets: the input units if they are set, otherwise
/// those of the input.
quor::units::NumberKind inputKind(const quor::RCPtr<SetupItem>& channel);
/// Stores the input units of a channel in its sensor, or in a copy of the sensor. Another channel that gets
/// the sensor then converts its input to these units. Does nothing for formulas and some other sensors.
void nameInputUnits(SetupItemAdaptor sensor, const SetupItem& channel);
/// Returns the units of the sensor's results, before they are converted for the display.
quor::units::NumberKind outputKind(const quor::RCPtr<SetupItem>& channel);
/// Returns the number with its unit, as tables show it.
quor::String textWithUnit(double number, const quor::units::NumberKind& kind);
/// Returns a function that gets the units of the channel to which the item refers at the time of the call.
quor::units::NumberKindGetter limitKindGetter(quor::RCPtr<SetupItem> reader, uint16_t reference);

/// Calls `visit` for the channel limits of an item and of the items below it.
void forEachChannelLimits(const SetupItemAdaptor& item, const std::function<void(ChannelLimits&)>& visit);

/// Converts a limit to other units, and removes rounding errors of the conversion.
double convertLimit(double limit, const quor::units::UnitScaling& scaling);
/// Converts a difference of two values in the same way. The offset of the conversion doesn't apply to it.
double convertDistance(double distance, const quor::units::UnitScaling& scaling);

/// True if a channel, or a signal that is sent, calculates with the numbers of this input, by a formula or
/// another conversion. When the units of the input change, such a reader still gets the former ones. Items
/// that only have limits, or that pass on their input, use the new units.
bool computesWith(const SetupItemAdaptor& reader, uint16_t number);

// In another setup, a copied item may find channels with the same names, but with other units. So the
// references of the copy store the units of the original as a label, until a check has converted the numbers.

/// Adds the labels to a copy, where it has limits or calculates with an input. The copy may be the original
/// itself.
void labelChannelLimits(const SetupItemAdaptor& original, const SetupItemAdaptor& copy);
/// Removes the label from a reference and returns it. Empty if there is none.
quor::units::UnitID takeLimitsLabel(SetupItemAdaptor reference);
/// Labels a reference with these units. The reference must already have the value by which it finds its
/// channel.
void labelLimits(SetupItemAdaptor reference, const quor::units::UnitID& units);
