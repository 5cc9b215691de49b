#pragma once

#include <vector>

#include "exchange/used_feature.h"

class SetupItemAdaptor;
struct DisplayTypeInfo;
struct FirmwareVersion;

/// Each once, and only those that depend on the firmware, or that the display never has. The item holds the
/// setup's pages and channels.
std::vector<UsedFeature> listUsedFeatures(const SetupItemAdaptor& contents, const DisplayTypeInfo& display);
/// A text for each feature that a firmware lacks.
std::vector<quor::String> firmwareWarnings(const std::vector<UsedFeature>& features,
                                           const FirmwareVersion& firmware);
