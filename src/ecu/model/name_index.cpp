#include "ecu/model/name_index.h"

#include "ecu/model/qin.h"
#include "ecu/model/qin_item.h"

namespace quorcom {

void NameIndex::Names::insert(const String& name, QinItem& item) {
    if (name.empty()) return;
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
    if (QinItem* const earlier = names.find(item.name(), true))
        firstOfRepeatedNames.try_emplace(item.name(), earlier);
    names.insert(item.name(), item);
    for (const String& name : item.oldNames()) oldNames.insert(name, item);
}

QinItem* NameIndex::find(const String& name, NameSearch search) const {
    for (QinItem* const item : namedByOption) {
        if (!item->definition() || !item->definition()->dynamicNames) break;
        const String shown = item->displayName(nullptr);
        if (search.caseSensitive ? shown == name : shown.lower() == name.lower()) return item;
    }
    QinItem* const named = names.find(name, search.caseSensitive);
    return named || !search.includeOldNames ? named : oldNames.find(name, search.caseSensitive);
}

QinItem* NameIndex::firstNamed(const String& name) const {
    const auto repeated = firstOfRepeatedNames.find(name);
    return repeated == firstOfRepeatedNames.end() ? names.find(name, true) : repeated->second;
}

} // namespace quorcom
