/*
 * Gathers the properties of several objects in entries, one for each pair of category and name,
 * and turns an entry into one property. `add` runs once per object, as it also counts the objects,
 * and `keepShared` compares that count with the size of an entry. `fill` comes last and writes the
 * entries that the rule keeps, in the order in which they were first met. The maps hold indices
 * instead of pointers, which stay right while the vector of entries grows.
 */
#include "widgets/properties/property_merger.h"

#include <algorithm>

using quor::Property;
using quor::RCPtr;
using quor::String;

namespace {

const char* const excludedCategory = "layout";
const char* const excludedName = "gauge/name";

/// Returns null if the properties can't be edited together.
RCPtr<Property> merge(const std::vector<RCPtr<Property>>& properties) {
    // The list must not be empty, as its first property creates the merged one.
    std::vector<Property*> pointers;
    for (const auto& property : properties) pointers.push_back(property.get());
    return pointers.front()->createMultiProperty(pointers);
}

} // namespace

size_t PropertyMerger::placeFor(const String& category, const String& name) {
    // The size before the push is the index of the new entry. With two entries, a new pair gets 2,
    // while a known pair keeps its index.
    const auto [place, isNew] = places.try_emplace({category, name}, entries.size());
    if (isNew) entries.push_back({category, nullptr, {}});
    return place->second;
}

void PropertyMerger::add(const Properties& object) {
    ++objects;
    for (const FlatProperty& row : object.list().rows()) {
        if (row.info->options & quor::PropertyDescription::singleItemOnly) continue;
        // Finding the entry by the description's address avoids looking up two strings for further
        // objects of the same kind.
        const auto [place, isNew] = placesByInfo.try_emplace(row.info.get());
        if (isNew) place->second = placeFor(row.info->category.name, row.property->getName());
        Entry& entry = entries[place->second];
        if (!entry.info) entry.info = row.info;
        entry.properties.push_back(row.property);
    }
}

void PropertyMerger::add(const quor::PropertyModel& object) {
    ++objects;
    addBelow({}, *object.root());
}

void PropertyMerger::addBelow(const String& category, const quor::PropertyNode& parent) {
    for (int row = 0; row < parent.childCount(); ++row) {
        const quor::PropertyNode& node = *parent.child(row);
        const String& name = node.value->getName();
        if (!node.value->isCategory()) {
            entries[placeFor(category, name)].properties.push_back(node.value);
            continue;
        }
        const auto isSame = [&](const auto& heading) { return heading->getName() == name; };
        if (std::ranges::none_of(headings, isSame)) headings.push_back(node.value);
        // The name of the nearest heading becomes the category, so nested headings end up in one
        // flat list.
        addBelow(name, node);
    }
}

bool PropertyMerger::isKept(const Entry& entry) const {
    switch (rule) {
        case Rule::keepShared:
            return static_cast<int>(entry.properties.size()) == objects;
        case Rule::dropExcluded:
            return entry.category != excludedCategory && entry.properties.front()->getName() != excludedName;
        default:
            return true;
    }
}

void PropertyMerger::fill(Properties& target) const {
    for (const Entry& entry : entries) {
        if (!isKept(entry)) continue;
        if (const RCPtr<Property> merged = merge(entry.properties)) target.addProperty(entry.info, merged);
    }
}

void PropertyMerger::fill(quor::PropertyModel& target) const {
    const auto add = [&](const Entry& entry, Property* heading) {
        const auto& properties = entry.properties;
        const RCPtr<Property> merged = properties.size() == 1 ? properties.front() : merge(properties);
        if (merged) target.addProperty(merged, heading);
    };
    // The headings must be in the target before the last loop, as `getCategory` finds only those
    // already added.
    for (const Entry& entry : entries)
        if (entry.category.empty() && isKept(entry)) add(entry, nullptr);
    for (const auto& heading : headings) target.addProperty(heading);
    for (const Entry& entry : entries)
        if (!entry.category.empty() && isKept(entry)) add(entry, target.getCategory(entry.category));
}
