#pragma once

#include "framework/base/string.h"
#include "setup/displaytypes/firmware_gate.h"

/// Something that a setup uses, and that some displays or firmware versions lack.
struct UsedFeature {
    quor::String name;
    FirmwareGate gate;
};
