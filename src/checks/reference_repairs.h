#pragma once

#include "setup/model/setup_item.h"

class SetupCheckModel;

// What SetupCheckReferences does beside following references. All report to the check that is running.

/// Looks whether a channel has the inputs that its kind of sensor needs. It may remove the channel.
void checkInputsOfSensor(SetupCheckModel& model, const quor::RCPtr<SetupItem>& channel);
/// Lets the display's text for the volume show the first volume control, unless it shows a channel.
void linkAudioVolumeText(SetupCheckModel& model);
