#pragma once

#include <functional>
#include <vector>

#include "framework/units/typed_number.h"
#include "framework/units/unit_scaling.h"
#include "setup/model/setup_item.h"
#include "setup/store/setup_item_adaptor.h"

/// Numbers that only mean something in the units of a channel: limits, tolerances, the ends of a scale. A
/// table in the source tells where items keep them.
struct ChannelLimits {
    enum class Kind : uint8_t {
        Value,
        Distance, ///< between two values, such as a tolerance
        Factor    ///< of a scalar, with its offset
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
quor::units::NumberKind limitKind(const quor::RCPtr<SetupItem>& channel, bool isDistance = false);
/// Of what the sensor of a channel takes: in the units that it asks for, or else as the input gives it.
quor::units::NumberKind inputKind(const quor::RCPtr<SetupItem>& channel, bool isDistance = false);
/// Of what the sensor makes of it, before that is converted for the display.
quor::units::NumberKind outputKind(const quor::RCPtr<SetupItem>& channel, bool isDistance = false);
/// As tables show it.
quor::String textWithUnit(double number, const quor::units::NumberKind& kind);
/// Always of the channel to which an item refers by then.
std::function<quor::units::NumberKind()> limitKindGetter(quor::RCPtr<SetupItem> reader, uint16_t reference,
                                                         bool isDistance = false);

/// Those of an item and of all that stands below it.
void forEachChannelLimits(const SetupItemAdaptor& item, const std::function<void(ChannelLimits&)>& visit);

/// Those behind a reference, also of a logic channel. That of a signal that is sent tells of it until a check
/// has had the signal send the same as before. Whether there are any.
bool convertNumbers(SetupItem& reference, const quor::units::UnitScaling& scaling);
quor::units::UnitScaling takeScalingOfSent(SetupItemAdaptor reference);

/// A number in other units, without the noise that a conversion leaves behind the digits that count.
double convertLimit(double limit, const quor::units::UnitScaling& scaling);
/// The same for a distance, which has no zero point.
double convertDistance(double distance, const quor::units::UnitScaling& scaling);

// A copy may meet other channels of the same names, in other units. So its references tell for which units
// its numbers are, until a check has converted them.

/// The references below an item, each with its copy, which doesn't find its target.
void forEachCopiedReference(
    const SetupItemAdaptor& original, const SetupItemAdaptor& copy,
    const std::function<void(const SetupItemAdaptor& reference, const SetupItemAdaptor& copied)>& visit);
/// The copy stands in a bare store, and may be the original itself.
void labelChannelLimits(const SetupItemAdaptor& original, const SetupItemAdaptor& copy);
/// Takes the label off a reference. No units without one.
quor::units::UnitID takeLimitsLabel(const SetupItemAdaptor& reference);
/// Behind the value by which the reference finds its channel.
void labelLimits(SetupItemAdaptor reference, const quor::units::UnitID& units);

// Who reads a channel that loses its units keeps these until it has some again. They have a place of their
// own on each reference, also those of filters on the way.

/// In which units a channel is sent that has none any more. No units for any other, and behind a conversion.
quor::units::UnitID lostUnits(const SetupItemAdaptor& reference, const quor::RCPtr<SetupItem>& channel);
void keepLostUnits(SetupItemAdaptor reference, const quor::units::UnitID& units);
/// Has a reference, or a logic condition behind it, tell for which units the numbers there are.
void tellUnitsOfNumbers(SetupItem& reference, const quor::units::UnitID& units);
/// Takes off what the reference no longer has to tell. For which units its numbers are, if it told so.
quor::units::UnitID takeUnitsOfNumbers(const SetupItemAdaptor& reference,
                                       const quor::RCPtr<SetupItem>& channel);

/// Readers of a value, also behind what passes it on. Each comes once.
void forEachReading(const quor::RCPtr<SetupItem>& value,
                    const std::function<void(const quor::RCPtr<SetupItem>& reference)>& visit);
/// For a channel whose values have only got another name for their units. The first name is that of the
/// numbers with which others compare the value, or compute with it, unless these keep lost units. Else they
/// have units, and keep them: the user hears that another value comes.
void nameLimits(SetupItem& channel, const quor::units::UnitID& former, const quor::units::UnitID& now);
