#pragma once

#include <cstdint>
#include <list>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"

namespace quor {

// How archives store containers. A structured archive has an element "item" for each value. A binary archive
// has the number of values, and then the values. Loading replaces the old content.

namespace detail {

/// Stores or loads the number of values, and then the values. Reserves no memory, since a loaded number may
/// be wrong.
template <class Sequence>
void serializeCounted(Archive& archive, Sequence& sequence) {
    auto count = static_cast<std::uint32_t>(sequence.size());
    archive.serialize(count);
    if (!archive.isLoading()) {
        for (auto& value : sequence) archive.serialize(value);
        return;
    }
    sequence.clear();
    for (std::uint32_t i = 0; i < count; ++i) {
        typename Sequence::value_type value{};
        archive.serialize(value);
        sequence.push_back(std::move(value));
    }
}

template <class Container, class Add>
void loadItems(Archive& archive, Container& container, Add add) {
    container.clear();
    for (ArchiveSection item("item", archive); item.next();) {
        typename Container::value_type value{};
        archive.serialize(value);
        add(std::move(value));
    }
}

template <class Container>
void storeItems(Archive& archive, Container& container) {
    ArchiveSection item("item", archive);
    for (auto& value : container) {
        item.next();
        archive.serialize(value);
    }
}

template <class Sequence>
void serializeItems(Archive& archive, Sequence& sequence) {
    if (archive.isLoading())
        loadItems(archive, sequence, [&](auto&& value) { sequence.push_back(std::move(value)); });
    else
        storeItems(archive, sequence);
}

template <class Map>
void serializeEntryItems(Archive& archive, Map& entries) {
    typename Map::key_type key{};
    ArchiveSection item("item", archive);
    if (archive.isLoading()) {
        entries.clear();
        while (item.next()) {
            archive.serializeElement("key", key);
            archive.serializeElement("value", entries[key]);
        }
        return;
    }
    for (auto& entry : entries) {
        item.next();
        key = entry.first;
        archive.serializeElement("key", key);
        archive.serializeElement("value", entry.second);
    }
}

template <class Map>
void serializeCountedEntries(Archive& archive, Map& entries) {
    auto count = static_cast<std::uint32_t>(entries.size());
    archive.serialize(count);
    typename Map::key_type key{};
    if (archive.isLoading()) {
        entries.clear();
        for (std::uint32_t i = 0; i < count; ++i) {
            archive.serialize(key);
            archive.serialize(entries[key]);
        }
        return;
    }
    for (auto& entry : entries) {
        key = entry.first;
        archive.serialize(key);
        archive.serialize(entry.second);
    }
}

} // namespace detail

/// A structured archive also stores the length, for other programs.
template <class Value>
void serialize(Archive& archive, std::vector<Value>& values) {
    if (!archive.isStructured()) return detail::serializeCounted(archive, values);
    if (!archive.isLoading() && !values.empty()) {
        auto length = static_cast<std::uint32_t>(values.size());
        archive.serializeAttribute("length", length);
    }
    detail::serializeItems(archive, values);
}

template <class Value>
void serialize(Archive& archive, std::list<Value>& values) {
    if (archive.isStructured())
        detail::serializeItems(archive, values);
    else
        detail::serializeCounted(archive, values);
}

/// Only structured archives can contain sets.
template <class Value, class Order>
void serialize(Archive& archive, std::set<Value, Order>& values) {
    if (!archive.isStructured())
        throw InternalException(translate("Binary serialization of std::set not implemented."));
    if (archive.isLoading()) {
        detail::loadItems(archive, values, [&](auto&& value) { values.insert(std::move(value)); });
        return;
    }
    ArchiveSection item("item", archive);
    for (Value value : values) {
        item.next();
        archive.serialize(value);
    }
}

/// In a structured archive, each item has an element "key" and an element "value".
template <class Key, class Value, class Order>
void serialize(Archive& archive, std::map<Key, Value, Order>& entries) {
    if (archive.isStructured())
        detail::serializeEntryItems(archive, entries);
    else
        detail::serializeCountedEntries(archive, entries);
}

} // namespace quor
