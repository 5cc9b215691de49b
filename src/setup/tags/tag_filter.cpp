/*
 * Decides whether the tags and the favourite mark of an item meet a filter, and reads or writes
 * the filter through an archive.
 */
#include "setup/tags/tag_filter.h"

#include <algorithm>

#include "framework/serial/archive/archive_containers.h"
#include "setup/tags/tag_list.h"

using quor::String;

template <>
const quor::EnumTraits<TagFilterMode>& quor::EnumTraits<TagFilterMode>::instance() {
    static const EnumTraits traits(TagFilterMode::Any,
                                   {{TagFilterMode::Any, "Any"}, {TagFilterMode::All, "All"}});
    return traits;
}

bool TagFilter::matches(const String& tagText, bool isFavourite) const {
    const TagList itemTags(tagText);
    const bool isUntagged = itemTags.isEmpty() && !isFavourite;
    // TagList drops duplicates, so "Race;Race" counts once and the result can be compared with the
    // size of the filter's set.
    const auto matching =
        std::ranges::count_if(itemTags.names(), [&](const String& name) { return tags.contains(name); });
    if (mode == TagFilterMode::Any)
        return (untagged && isUntagged) || (favourites && isFavourite) || matching > 0;
    // A criterion that isn't ticked is ignored. With the tags Race and Rain, the text
    // "Race;Rain;Night" passes as 2 == 2, but "Race" gives 1 and fails. If nothing is ticked,
    // every item passes, while `Any` lets none pass.
    return (!untagged || isUntagged) && (!favourites || isFavourite) && size_t(matching) == tags.size();
}

void TagFilter::serialize(quor::Archive& archive) {
    archive.serializeAttribute("enabled", enabled);
    archive.serializeAttribute("untagged", untagged);
    archive.serializeAttribute("favourites", favourites);
    archive.serializeAttribute("mode", mode);
    archive.serializeElement("tags", tags);
}
