#pragma once

#include "framework/base/string.h"

namespace quorcom {

/// A description that an extension gives an item of the definition. It is plain text, or HTML if it begins
/// with "<!--html-->".
struct Description {
    quor::String text;
    bool append = false; ///< whether it is added to the item's own description, or replaces it

    /// Returns the description to show for an item.
    quor::String appliedTo(const quor::String& own) const;
};

} // namespace quorcom
