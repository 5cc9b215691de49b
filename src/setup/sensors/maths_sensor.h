#pragma once

#include "framework/base/string.h"
#include "setup/store/value_interface.h"

/// The script of a maths sensor, also where an older program left it.
quor::String getMathScript(const ValueInterface& sensor);
