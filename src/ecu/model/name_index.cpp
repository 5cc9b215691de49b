/*
 * Looks up items by name in hash maps, kept once with exact and once with lower-case keys. `add`
 * fills the maps for own and old names, and `find` asks the names given by options first, then the
 * own names, then the old ones. The names given by options are rebuilt when the definition's cache
 * stamp has changed.
 */
#include "ecu/model/name_index.h"

#include <ranges>

#include "ecu/model/qin.h"
#include "ecu/model/qin_item.h"

namespace quorcom {

void NameIndex::Names::insert(const String& name, QinItem& item) {
    if (name.empty()) return;
    // A later item with the same name replaces the earlier one in both maps.
    exact[name] = &item;
    lowered[name.lower()] = &item;
}

QinItem* NameIndex::Names::find(const String& name, bool caseSensitive) const {
    const auto& items = caseSensitive ? exact : lowered;
    const auto found = items.find(caseSensitive ? name : name.lower());
    return found == items.end() ? nullptr : found->second;
}

void NameIndex::add(QinItem& item) {
    if (item.dynamicNameOption() >= 0) namedByOption.push_back(&item);
    // Must come before `insert`, which overwrites the entry. If A, B and C arrive with the same
    // name, A is stored when B arrives, and `try_emplace` leaves it there when C arrives.
    if (QinItem* const earlier = names.find(item.name(), true))
        firstOfRepeatedNames.try_emplace(item.name(), earlier);
    names.insert(item.name(), item);
    for (const String& name : item.oldNames()) oldNames.insert(name, item);
}

const NameIndex::Names& NameIndex::namesByOption(const Qin& definition) const {
    const CacheStamp now = definition.cacheStamp(nullptr);
    if (shownStamp != now) {
        shownNames = {};
        // If several items have the same name, the first one is inserted last and replaces the others.
        for (QinItem* const item : namedByOption | std::views::reverse)
            shownNames.insert(item->displayName(nullptr), *item);
        shownStamp = now;
    }
    return shownNames;
}

QinItem* NameIndex::find(const String& name, NameSearch search) const {
    const Qin* const definition = namedByOption.empty() ? nullptr : namedByOption.front()->definition();
    if (definition && definition->dynamicNames)
        if (QinItem* const shown = namesByOption(*definition).find(name, search.caseSensitive)) return shown;
    QinItem* const named = names.find(name, search.caseSensitive);
    return named || !search.includeOldNames ? named : oldNames.find(name, search.caseSensitive);
}

QinItem* NameIndex::firstNamed(const String& name) const {
    const auto repeated = firstOfRepeatedNames.find(name);
    return repeated == firstOfRepeatedNames.end() ? names.find(name, true) : repeated->second;
}

} // namespace quorcom
