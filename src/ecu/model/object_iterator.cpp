/*
 * Steps through a definition's objects with a group number and an index in that group.
 * `operator++` advances the index and, when `objectHere` returns null, goes on to index 0 of the
 * next group, until it finds an object or runs out of groups.
 */
#include "ecu/model/object_iterator.h"

#include <span>

#include "ecu/model/data_stream.h"
#include "ecu/model/qin.h"

namespace quorcom {

namespace {

// Groups without an ItemKind. All groups are visited in the order of their numbers.
constexpr int firstStringsGroup = 2, securityGroup = 6, dataStreamGroup = 12, lastStringsGroup = 20;

template <class Objects>
auto* elementOf(Objects&& objects, int index) {
    return index < std::ssize(objects) ? &objects[index] : nullptr;
}

} // namespace

template <class Definition>
ObjectIterator<Definition>::ObjectIterator(Definition& definition, std::initializer_list<ItemKind> kinds)
    : definition(&definition) {
    // A kind with the number 3 sets bit 3, which adds 8.
    for (const ItemKind kind : kinds) wantedGroups |= 1U << int(kind);
    // `index` starts at -1, so this step examines index 0 of group 0, and a new iterator already
    // stands on its first object.
    ++*this;
}

template <class Definition>
auto ObjectIterator<Definition>::objectHere() const -> Item* {
    if (wantedGroups != 0 && (wantedGroups >> group & 1) == 0) return nullptr;
    switch (group) {
        case int(ItemKind::Register):
            return elementOf(definition->registers, index);
        case int(ItemKind::LogBuffer):
            return index == 0 ? &definition->logBuffer : nullptr;
        case firstStringsGroup:
            return elementOf(std::span(definition->fixedStrings).first(4), index);
        case securityGroup:
            return elementOf(definition->security.characters, index);
        case dataStreamGroup:
            return index == 0 ? definition->dataStream() : nullptr;
        case lastStringsGroup:
            return elementOf(std::span(definition->fixedStrings).last(2), index);
        default:
            return definition->objectAt(ItemKind(group), index);
    }
}

template <class Definition>
ObjectIterator<Definition>& ObjectIterator<Definition>::operator++() {
    // After the last group, `current` keeps the null of the final `objectHere`, which makes the
    // iterator equal to `end`.
    for (++index; group <= lastStringsGroup; ++group, index = 0) {
        current = objectHere();
        if (current) break;
    }
    return *this;
}

// The members are defined in this source file, so both variants must be instantiated here for
// other files to link.
template class ObjectIterator<Qin>;
template class ObjectIterator<const Qin>;

} // namespace quorcom
