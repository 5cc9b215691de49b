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

/// Identifies this installation for the maker, and counts its starts. Tells nothing about the user.
struct UsageIdentity {
    UsageId maker;   ///< the same for all programs of the maker
    UsageId product; ///< this program's own
    String tag;
    std::string metricsUrl; ///< UTF-8
    uint32_t runCount = 0;  ///< including this start

    /// Loads the identity, and counts the start. Values that can't be read stay empty.
    static UsageIdentity load();
};

/// Returns the identity of this run.
const UsageIdentity& usageIdentity();

} // namespace quor
