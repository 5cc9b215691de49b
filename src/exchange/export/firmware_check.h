#pragma once

#include <vector>

#include "exchange/used_feature.h"

class SetupItemAdaptor;
struct DisplayTypeInfo;
struct FirmwareVersion;

/// Returns the used features that some firmware of the display lacks. `contents` is the item with the setup's
/// pages and channels.
std::vector<UsedFeature> listUsedFeatures(const SetupItemAdaptor& contents, const DisplayTypeInfo& display);
/// Returns a text for each feature that the firmware lacks.
std::vector<quor::String> firmwareWarnings(const std::vector<UsedFeature>& features,
                                           const FirmwareVersion& firmware);
