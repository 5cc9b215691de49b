#pragma once

#include "setup/model/setup_item.h"

class SetupCheckModel;

// Further parts of SetupCheckReferences.

/// Checks whether a channel has the inputs that its kind of sensor needs. May remove the channel.
void checkInputsOfSensor(SetupCheckModel& model, const quor::RCPtr<SetupItem>& channel);
/// Connects the display's text for the volume with the first volume control, unless the text already has a
/// channel.
void linkAudioVolumeText(SetupCheckModel& model);
/// True if the program has created the channel for a shift light. SetupCheckLeds reports the errors of these
/// channels.
bool isShiftLightChannel(const quor::RCPtr<SetupItem>& channel);
