#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "framework/services/file_version.h"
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

        double value() const;
        void convert(const quor::units::UnitScaling& scaling);
    };

    SetupItemAdaptor reader; ///< the item that refers to the channel
    uint16_t reference;
    std::vector<Number> numbers;    ///< may be empty
    SetupItemAdaptor labelled = {}; ///< the item that stores the units of the numbers

    /// Returns the channel behind all filters and conversions. Empty if there is none.
    SetupItemAdaptor channel() const;
    /// Returns the units in which the channel's values arrive at the reader.
    quor::units::UnitID units() const;
    /// Returns the units in which the numbers are stored. Empty for plain numbers.
    quor::units::UnitID ownUnits() const;
    void setOwnUnits(const quor::units::UnitID& units);
};

/// Returns the units of an item's values. Empty if it has none.
quor::units::UnitID unitsOfValues(SetupItemAdaptor item);

// Units for the input fields of such numbers

/// Returns the units in which the channel is shown. Empty if the channel is null.
quor::units::NumberKind limitKind(const quor::RCPtr<SetupItem>& channel);
/// Returns the channel's input units, or the units of its input if none are set.
quor::units::NumberKind inputKind(const quor::RCPtr<SetupItem>& channel);
/// Stores the channel's input units in the sensor.
void nameInputUnits(SetupItemAdaptor sensor, const SetupItem& channel);
/// Returns the units of the sensor's results, before they are converted for the display.
quor::units::NumberKind outputKind(const quor::RCPtr<SetupItem>& channel);
/// Returns the number with its unit, as tables show it.
quor::String textWithUnit(double number, const quor::units::NumberKind& kind);
/// Returns a function that looks up the present units of the referenced channel.
quor::units::NumberKindGetter limitKindGetter(quor::RCPtr<SetupItem> reader, uint16_t reference);

/// Calls `visit` for the channel limits of an item and of the items below it.
void forEachChannelLimits(const SetupItemAdaptor& item, const std::function<void(ChannelLimits&)>& visit);

/// Converts a limit to other units, and removes rounding errors of the conversion.
double convertLimit(double limit, const quor::units::UnitScaling& scaling);
/// Converts a difference of two values, without the offset of the conversion.
double convertDistance(double distance, const quor::units::UnitScaling& scaling);

/// True if the reader calculates with this input, such as by a formula. The input then keeps its units if the
/// channel gets others.
bool computesWith(const SetupItemAdaptor& reader, uint16_t number);

// Each limit keeps its units as a label beside it, and so does each input of a reader that calculates. After
// a change, a check compares the labels with the units in which the channels are shown. The labels travel
// with copies, also into other setups.

/// Returns the units in which the channel was shown to a reader that calculates with it. They are empty if it
/// had none. Nothing if the reference has no label.
std::optional<quor::units::UnitID> inputLabel(const SetupItemAdaptor& reference);
void setInputLabel(SetupItemAdaptor reference, const std::optional<quor::units::UnitID>& units);

/// Adds missing labels to an item and all items below it. Setups of earlier versions have none.
void labelNumbers(const SetupItemAdaptor& item);
/// Removes what earlier versions had in the places of labels. Their displays took all numbers in the units in
/// which the channel was shown.
void dropOldLabels(const SetupItemAdaptor& item, const quor::FileVersion& savedBy);
