#pragma once

#include "setup/displaytypes/display_type_info.h"

/// Sets the features in which this type of display, given by `type.id`, differs from the defaults.
void describeDisplayType(DisplayTypeInfo& type);
/// Returns the highest id of all types except DISPLAY_TEST.
uint16_t lastDisplayType();
