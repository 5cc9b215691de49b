#pragma once

#include "setup/displaytypes/display_type_info.h"

/// Sets the features in which the display type `type.id` differs from the defaults.
void describeDisplayType(DisplayTypeInfo& type);
/// Returns the highest id of all types except DISPLAY_TEST.
uint16_t lastDisplayType();
