#pragma once

#include "setup/model/setup_item.h"

class SetupCheckModel;

// What SetupCheckReferences does beside following references. All report to the check that is running.

/// Looks whether a channel has the inputs that its kind of sensor needs. It may remove the channel.
void checkInputsOfSensor(SetupCheckModel& model, const quor::RCPtr<SetupItem>& channel);
/// Lets the display's text for the volume show the first volume control, unless it shows a channel.
void linkAudioVolumeText(SetupCheckModel& model);
/// Whether it is what the program keeps for a shift light. Users know these as one, and hear of them by the
/// check of LEDs.
bool isShiftLightChannel(const quor::RCPtr<SetupItem>& channel);
