#pragma once

#include "setup/displaytypes/display_type_info.h"

/// Fills in what the displays of a type, told by its id, have of their own. All else stays.
void describeDisplayType(DisplayTypeInfo& type);
/// The highest id of a type that there is.
uint16_t lastDisplayType();
