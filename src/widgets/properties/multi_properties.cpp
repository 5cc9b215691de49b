/*
 * Fills one set with the properties of others, either through proxies or merged by a rule. Each
 * rebuild runs between beginRebuild and endRebuild of the tree, and clears the old rows and
 * connections first. Changes in an included set are passed on through this set's tree and then its
 * own signal.
 */
#include "widgets/properties/multi_properties.h"

#include <algorithm>

#include "widgets/properties/property_merger.h"

namespace {

void addMerged(Properties& target, std::span<Properties* const> objects, PropertyMerger::Rule rule) {
    PropertyMerger merger(rule);
    for (const Properties* const object : objects) merger.add(*object);
    merger.fill(target);
}

// Properties are the same if both names agree; labels and values don't count.
bool isSame(const FlatProperty& left, const FlatProperty& right) {
    return left.info->category.name == right.info->category.name &&
           left.property->getName() == right.property->getName();
}

} // namespace

void MultiProperties::clear() {
    for (const auto& connection : connections) connection.disconnect();
    connections.clear();
    Properties::clear();
}

void MultiProperties::include(Properties& set) {
    if (&set == this) return;
    for (const FlatProperty& row : set.list().rows()) {
        const auto isThisOne = [&](const FlatProperty& present) { return isSame(present, row); };
        // The list grows during the loop, so the first of several equal properties wins, even
        // within one set.
        if (std::ranges::none_of(list().rows(), isThisOne))
            addProperty(row.info, new quor::PropertyWeakProxy(row.property.get()));
    }
    connections.push_back(set.tree().changed.connect(this, &MultiProperties::onSourceChanged));
}

void MultiProperties::showGroup(Properties& group, std::span<Properties* const> members) {
    tree().beginRebuild();
    clear();
    // The group goes first, so its properties precede the merged ones.
    include(group);
    addMerged(*this, members, PropertyMerger::Rule::dropExcluded);
    announceRebuilt();
}

void MultiProperties::showSelection(Properties& background, std::span<Properties* const> objects) {
    tree().beginRebuild();
    clear();
    if (objects.size() > 1) {
        addMerged(*this, objects, PropertyMerger::Rule::keepShared);
    } else {
        include(objects.empty() ? background : *objects.front());
    }
    announceRebuilt();
}

void MultiProperties::announceRebuilt() {
    // A slot that runs during endRebuild may destroy this set, so it is checked before its tree is
    // used again.
    const quor::Guard guard(this);
    tree().endRebuild();
    if (guard.isAlive()) tree().rebuilt.emit();
}

void MultiProperties::onSourceChanged() {
    const quor::Guard self(this);
    tree().notifyChanged();
    if (self.isAlive()) changed.emit();
}
