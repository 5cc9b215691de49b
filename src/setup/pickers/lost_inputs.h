#pragma once

#include <functional>
#include <vector>

#include "setup/model/setup_item.h"

/// Whether anything but its own companions refers to a channel.
bool isReadByOthers(const quor::RCPtr<SetupItem>& channel);
/// Runs what removes channels, and tells the user which of them gauges, channels or others have read until
/// then. What he gave received ones comes back with their names, as these readers do.
bool removeAndTellReaders(const std::vector<quor::RCPtr<SetupItem>>& channels,
                          const std::function<bool()>& remove);
