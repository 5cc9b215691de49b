#include "framework/base/string_list.h"

namespace quor {

StringList split(const String& text, const String& separators, EmptyParts emptyParts) {
    StringList parts;
    const std::wstring_view characters = text.view();
    size_t begin = 0;
    while (begin <= characters.size()) {
        const size_t end = std::min(characters.find_first_of(separators.view(), begin), characters.size());
        if (end > begin || emptyParts == EmptyParts::Keep)
            parts.emplace_back(characters.substr(begin, end - begin));
        begin = end + 1;
    }
    return parts;
}

String join(const StringList& texts, const String& separator) {
    String joined;
    for (const String& text : texts) {
        if (&text != &texts.front()) joined += separator;
        joined += text;
    }
    return joined;
}

} // namespace quor
