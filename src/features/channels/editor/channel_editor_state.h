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
    /// False if no page can edit the conversion.
    bool hasPage = false;

    bool isNameEditable = false;
    bool showsInput = true;
    bool isInputEditable = false;
    bool inputSuppliesEcuText = false;

    bool showsUnits = false; ///< if true, the displayed units can also be changed
    bool showsInputUnits = false;
    bool areOutputUnitsEditable = false;
    bool areInputUnitsEditable = false;

    bool showsConversion = false;
    bool isKindChangeable = false;
    /// False for shared sensors that the user can edit right away.
    bool isShared = false;
    bool isFromLibrary = false;
    bool isSharedWithPredefined = false;
    /// Names the other channels that use the sensor; empty for a predefined channel.
    quor::String sharingText;

    /// True if the conversion and its units can only be changed after the user has requested that.
    bool isLocked() const { return isShared && !isFromLibrary; }
};
