#pragma once

#include <set>

#include "framework/base/enum_traits.h"
#include "framework/base/string.h"

namespace quor {
class Archive;
}

enum class TagFilterMode {
    Any, ///< what meets any of the ticked criteria
    All  ///< what meets every one of them
};
template <>
const quor::EnumTraits<TagFilterMode>& quor::EnumTraits<TagFilterMode>::instance();

/// By which tags a list of screens is narrowed.
struct TagFilter {
    /// Whoever shows the list looks at it; `matches` doesn't.
    bool enabled = false;
    bool untagged = true; ///< a criterion: neither tags nor the mark of a favourite
    bool favourites = true;
    TagFilterMode mode = TagFilterMode::Any;
    std::set<quor::String> tags = {};

    /// Whether the list shows a screen with these tags, in the form of `TagList`.
    bool matches(const quor::String& tagText, bool isFavourite) const;
    void serialize(quor::Archive& archive);

    bool operator==(const TagFilter&) const = default;
};
