#pragma once

#include "framework/base/string.h"
#include "setup/displaytypes/firmware_gate.h"

/// Something that a setup uses, and that a display may lack.
struct UsedFeature {
    quor::String name;
    FirmwareGate gate;
};
