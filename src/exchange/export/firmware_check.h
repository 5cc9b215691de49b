#pragma once

#include <vector>

#include "framework/base/string.h"
#include "setup/displaytypes/firmware_gate.h"

class SetupItemAdaptor;
struct DisplayTypeInfo;
struct FirmwareVersion;

/// Something that a setup uses, and that a display may lack.
struct UsedFeature {
    quor::String name;
    FirmwareGate gate;
};

/// Each once, and only those that depend on the firmware, or that the display never has. The item holds the
/// setup's pages and channels.
std::vector<UsedFeature> listUsedFeatures(const SetupItemAdaptor& contents, const DisplayTypeInfo& display);
/// A text for each feature that a firmware lacks.
std::vector<quor::String> firmwareWarnings(const std::vector<UsedFeature>& features,
                                           const FirmwareVersion& firmware);
