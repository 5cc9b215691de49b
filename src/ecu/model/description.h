#pragma once

#include "framework/base/string.h"

namespace quorcom {

/// What an extension of a definition says about some of its items. Descriptions are plain text, or HTML when
/// they begin with "<!--html-->".
struct Description {
    quor::String text;
    bool append = false; ///< whether it follows an item's own description, or takes its place

    /// What is shown for an item; HTML if one of the two is.
    quor::String appliedTo(const quor::String& own) const;
};

} // namespace quorcom
