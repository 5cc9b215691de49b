/*
 * Decides whether an option selects a pin by testing current and old names against two pattern
 * lists, of which the exclusion list wins.
 */
#include "ecu/extension/option_filter.h"

#include <algorithm>

#include "ecu/model/qin.h"

namespace quorcom {

std::optional<char32_t> OptionFilter::Patterns::add(const String& text) {
    const NamePattern pattern(text.view());
    if (!pattern.badWildcard()) {
        // The text and its compiled form are added together, so a rejected pattern leaves neither.
        added.push_back(text);
        set.add(pattern);
    }
    return pattern.badWildcard();
}

bool OptionFilter::Patterns::matches(const EcuObject& object) const {
    const auto isMatched = [this](const String& name) { return set.match(name.view()).has_value(); };
    return !added.empty() && (isMatched(object.name()) || std::ranges::any_of(object.oldNames(), isMatched));
}

bool OptionFilter::matches(const EcuObject& option) const {
    if (include.texts().empty() || exclude.matches(option)) return false;
    if (include.matches(option)) return true;
    if (!option.definition()) return false;
    // An excluded object can't bring in another option through the bytes they share.
    return std::ranges::any_of(
        option.definition()->objectsAt(option.storage().dataRef), [&](const EcuObject* other) {
            return other != &option && !exclude.matches(*other) && include.matches(*other);
        });
}

} // namespace quorcom
