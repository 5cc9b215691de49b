#include "framework/base/qualified_name.h"

#include "framework/base/text_range.h"

namespace quor {

QualifiedName QualifiedName::split(const String& text) {
    std::wstring_view rest = text.view();
    if (rest.find(L':') == rest.npos) return {text, {}, {}};
    const std::wstring_view prefix = nextToken(rest, L':');
    const std::wstring_view name = nextToken(rest, L':');
    return {name, prefix, rest};
}

String QualifiedName::join() const {
    if (prefix.empty() && suffix.empty()) return name;
    const String start = prefix + ":" + name;
    return suffix.empty() ? start : start + ":" + suffix;
}

} // namespace quor
