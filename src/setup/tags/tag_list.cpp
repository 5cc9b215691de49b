/*
 * Turns a text of names separated by semicolons into a list without duplicates and back, and
 * checks whether a name is valid. The list keeps the order in which the names first appear.
 */
#include "setup/tags/tag_list.h"

#include <algorithm>

#include "framework/base/characters.h"
#include "framework/base/text_encoding.h"
#include "framework/base/translate.h"

using quor::String;

namespace {

bool isTagCharacter(wchar_t character) {
    // The semicolon must stay out of this set, as the constructor of TagList would split such a
    // name in two.
    constexpr std::wstring_view others = L" +-._";
    return quor::isAlpha(character) || quor::isDigit(character) || others.find(character) != others.npos;
}

} // namespace

TagList::TagList(const String& text) {
    // `add` skips repeated names, so "Race;Rain;Race" gives Race and Rain.
    for (const String& name : quor::split(text, ";")) add(name);
}

bool TagList::contains(const String& name) const {
    return std::ranges::find(tags, name) != tags.end();
}

String TagList::text() const {
    return quor::join(tags, ";");
}

bool TagList::add(const String& name) {
    if (contains(name)) return false;
    tags.push_back(name);
    return true;
}

bool TagList::remove(const String& name) {
    return std::erase(tags, name) > 0;
}

bool isValidTagName(const String& name) {
    constexpr size_t longest = 32; // in UTF-16 units
    // A character that needs a surrogate pair counts as two. An empty name passes the first two
    // tests, and only the last one rejects it.
    return quor::encodeUtf16(name.view()).size() <= longest &&
           std::ranges::all_of(name.view(), isTagCharacter) && !String::fromTrimmed(name).empty();
}

String tagsSummaryText(const String& tagText) {
    const TagList tags(tagText);
    return quor::translate("Tags: %0")
        .arg(tags.isEmpty() ? quor::translate("none") : quor::join(tags.names(), ", "));
}
