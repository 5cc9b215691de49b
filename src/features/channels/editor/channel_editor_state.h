#pragma once

#include "framework/base/string.h"
#include "setup/sensors/sensor_types.h"

class Channel;

/// What the channel editor shows of a channel, and what of that the user may change.
struct ChannelEditorState {
    /// Without a channel.
    ChannelEditorState() = default;
    explicit ChannelEditorState(const Channel& channel);

    ScalingKind kind = ScalingKind::None;
    /// Not for a kind without an editor, nor for a sensor that is missing or that the kind's page can't edit.
    bool hasPage = false;

    bool isNameEditable = false;
    bool showsInput = true;
    bool isInputEditable = false;
    bool inputSuppliesEcuText = false;

    bool showsUnits = false; ///< those of the display can then be changed
    bool showsInputUnits = false;
    bool areOutputUnitsEditable = false;
    bool areInputUnitsEditable = false;

    bool showsConversion = false; ///< its page can then be used, unless it is locked
    bool isKindChangeable = false;
    /// Not a sensor of which the setup has only one, nor the own one of a predefined channel.
    bool isShared = false;
    bool isFromLibrary = false;
    bool isSharedWithPredefined = false;
    /// Names the other channels; empty when there is nothing to tell.
    quor::String sharingText;

    /// The conversion and its units can only be changed once the user has asked for that.
    bool isLocked() const { return isShared && !isFromLibrary; }
};
