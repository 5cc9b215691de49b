#pragma once

#include <vector>

#include "framework/base/log.h"
#include "framework/base/string.h"

struct TransferMessage {
    quor::logging::Level level;
    quor::String text;
};

/// The messages of an export or an import, in their order.
using TransferLog = std::vector<TransferMessage>;
