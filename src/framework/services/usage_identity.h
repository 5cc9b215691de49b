#pragma once

#include <cstdint>
#include <string>

#include "framework/base/uuid.h"

namespace quor {

/// An identifier with its Z85 text of 20 characters.
struct UsageId {
    Uuid uuid;
    std::string text;
};

/// By what the maker can tell installations apart, and how often this one was started. Nothing of it tells
/// who the user is.
struct UsageIdentity {
    UsageId maker;   ///< the same for all programs of the maker
    UsageId product; ///< this program's own
    String tag;
    std::string metricsUrl; ///< UTF-8
    uint32_t runCount = 0;  ///< this start included

    /// Reads what the registry has, makes what is missing and counts the start. Where the registry fails, the
    /// rest stays empty.
    static UsageIdentity load();
};

/// That of this run, loaded on first use.
const UsageIdentity& usageIdentity();

} // namespace quor
