#pragma once

#include <cstdint>
#include <functional>
#include <list>
#include <optional>
#include <unordered_map>
#include <vector>

#include "framework/base/rc_object.h"

class SetupItem;

/// Knows all references of a setup by what they look for, so that those to an item are found without a search
/// of the setup. References report themselves, and leave before they are destroyed.
class ReferenceIndex {
  public:
    /// Takes in a reference, or what has changed in it. One that isn't complete yet is left out.
    void update(SetupItem& reference);
    void remove(const SetupItem& reference);

    /// The references that lead to an item, those first that were taken in first.
    std::vector<quor::RCPtr<SetupItem>> findReferencesTo(const SetupItem& target) const;
    /// Asks them in that order until one is accepted, and answers whether one was.
    bool hasReferenceTo(const SetupItem& target, const std::function<bool(SetupItem&)>& accepts) const;

  private:
    /// What a reference looks for: an item with this value under the VID.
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

    std::vector<uint16_t> keyVids; // each that was ever used
    std::unordered_map<Key, References, KeyHash> referencesByKey;
    std::unordered_map<const SetupItem*, Place> places;
};
