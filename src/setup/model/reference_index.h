#pragma once

#include <cstdint>
#include <functional>
#include <list>
#include <optional>
#include <unordered_map>
#include <vector>

#include "framework/base/rc_object.h"

class SetupItem;

/// Finds the references to an item without a search of the whole setup. References must be added by `update`,
/// and removed before they are destroyed.
class ReferenceIndex {
  public:
    /// Adds a reference, or updates it after a change.
    void update(SetupItem& reference);
    void remove(const SetupItem& reference);

    /// Returns the references that lead to an item.
    std::vector<quor::RCPtr<SetupItem>> findReferencesTo(const SetupItem& target) const;
    /// True if `accepts` returns true for one of the references that lead to an item.
    bool hasReferenceTo(const SetupItem& target, const std::function<bool(SetupItem&)>& accepts) const;

  private:
    /// What a reference looks for: an item whose value of this VID has this hash.
    struct Key {
        uint16_t vid;
        uint32_t hash;
        bool operator==(const Key&) const = default;
    };
    struct KeyHash {
        size_t operator()(const Key& key) const { return key.hash ^ key.vid; }
    };
    using References = std::list<SetupItem*>;
    struct Place {
        Key key;
        References::iterator position;
    };

    static std::optional<Key> keyOf(const SetupItem& reference);
    static uint32_t hashOf(const SetupItem& item, uint16_t vid);

    std::vector<uint16_t> keyVids; // all VIDs that were ever used as keys
    std::unordered_map<Key, References, KeyHash> referencesByKey;
    std::unordered_map<const SetupItem*, Place> places;
};
