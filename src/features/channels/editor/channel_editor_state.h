#pragma once

#include "framework/base/string.h"
#include "setup/sensors/sensor_types.h"

class Channel;

/// What the channel editor shows of a channel, and what the user may change.
struct ChannelEditorState {
    /// The state without a channel.
    ChannelEditorState() = default;
    explicit ChannelEditorState(const Channel& channel);

    ScalingKind kind = ScalingKind::None;
    /// False if the kind has no page, or if the sensor is missing or of a type that the page can't edit.
    bool hasPage = false;

    bool isNameEditable = false;
    bool showsInput = true;
    bool isInputEditable = false;
    bool inputSuppliesEcuText = false;

    bool showsUnits = false; ///< if true, the displayed units can also be changed
    bool showsInputUnits = false;
    bool areOutputUnitsEditable = false;
    bool areInputUnitsEditable = false;

    bool showsConversion = false; ///< if true, the conversion's page is enabled unless `isLocked`
    bool isKindChangeable = false;
    /// The result of `isSensorShared`, but false in three cases: for the common scalar, for sensors of which
    /// a setup has only one, and for a predefined channel's own sensor that no other channel uses.
    bool isShared = false;
    bool isFromLibrary = false;
    bool isSharedWithPredefined = false;
    /// Names the other channels that use the sensor. Empty if there are none, and for a predefined channel.
    quor::String sharingText;

    /// True if the conversion and its units can only be changed after the user has requested that.
    bool isLocked() const { return isShared && !isFromLibrary; }
};
