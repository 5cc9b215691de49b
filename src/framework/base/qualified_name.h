#pragma once

#include "framework/base/string.h"

namespace quor {

/// A name of up to three parts, written "prefix:name:suffix". A name alone is written without colons.
struct QualifiedName {
    String name;
    String prefix;
    String suffix;

    /// Only the first two colons separate; further ones belong to the suffix.
    static QualifiedName split(const String& text);
    String join() const;
};

} // namespace quor
