#pragma once

#include <set>

#include "framework/base/enum_traits.h"
#include "framework/base/string.h"

namespace quor {
class Archive;
}

enum class TagFilterMode {
    Any, ///< shows screens that meet any of the ticked criteria
    All  ///< shows screens that meet all ticked criteria
};
template <>
const quor::EnumTraits<TagFilterMode>& quor::EnumTraits<TagFilterMode>::instance();

/// A filter for lists of screens by their tags.
struct TagFilter {
    /// False if the filter is off. `matches` ignores this: callers must check it.
    bool enabled = false;
    bool untagged = true; ///< a criterion: screens that have no tags and aren't favourites
    bool favourites = true;
    TagFilterMode mode = TagFilterMode::Any;
    std::set<quor::String> tags = {};

    /// True if a screen meets the filter. `tagText` has the form of `TagList::text`.
    bool matches(const quor::String& tagText, bool isFavourite) const;
    void serialize(quor::Archive& archive);

    bool operator==(const TagFilter&) const = default;
};
