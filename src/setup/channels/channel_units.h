#pragma once

#include <cstdint>
#include <optional>

#include "framework/units/unit_id.h"
#include "framework/units/unit_scaling.h"
#include "setup/model/setup_item.h"
#include "setup/store/setup_item_adaptor.h"

/// How the units come about in which a channel is shown.
enum class ChannelUnitsMode : uint32_t {
    None,        ///< the channel has no units
    Override,    ///< chosen for this channel
    Convert,     ///< those that the user prefers for the quantity
    PassThrough, ///< the sensor's
};

// The units of a channel's item. Texts and timers have none. Changes are undo steps of their own, or parts of
// the step that is open.

bool hasUnits(const SetupItem& channel);

/// What the sensor receives.
quor::units::UnitID getInputUnits(const SetupItem& channel);
/// Gives the channel a sensor of its own first. Throws a quor::Exception without a sensor, and for one of the
/// sensor library.
void setInputUnits(SetupItem& channel, const quor::units::UnitID& units);

/// What the sensor makes of it: the input units unless it says otherwise. What numbers of the user's own make
/// has units when he names them, and stays what it is when the input units change.
quor::units::UnitID getSensorUnits(const SetupItem& channel);
quor::units::UnitID getSensorUnits(const SetupItemAdaptor& channel);
/// Those of its own that a channel or a sensor names for it.
quor::units::UnitID getNamedUnits(const ValueInterface& holder);
/// Gives the channel a sensor of its own first. Throws a quor::Exception for one of the sensor library.
void setSensorUnits(SetupItem& channel, const quor::units::UnitID& units);

ChannelUnitsMode getUnitsMode(const SetupItem& channel);
void setUnitsMode(SetupItem& channel, ChannelUnitsMode mode);
/// The units of ChannelUnitsMode::Override.
quor::units::UnitID getUnitsOverride(const SetupItem& channel);
void setUnitsOverride(SetupItem& channel, const quor::units::UnitID& units);

/// Whether the channel has the units of its source, whatever they are.
bool isUnitsTransparent(const SetupItem& channel);

/// How values in one unit become values in another; nothing where they can't. A text that names no quantity
/// is looked up in that of the other unit, and values without units are taken as they are.
std::optional<quor::units::UnitScaling> findUnitsConversion(const Setup& setup,
                                                            const quor::units::UnitID& from,
                                                            const quor::units::UnitID& to);
/// Throws a quor::Exception that tells so where there is none.
quor::units::UnitScaling requireUnitsConversion(const Setup& setup, const quor::units::UnitID& from,
                                                const quor::units::UnitID& to);
/// Makes the sensor convert values from one unit to another. Whether that changed it. Throws as
/// `requireUnitsConversion` does.
bool setUnitsConversion(SetupItem& channel, const quor::units::UnitID& from, const quor::units::UnitID& to);
