#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "ecu/model/meta_object.h"

namespace quorcom {

class Qin;
class QinItem;

/// Options of a search by name.
struct NameSearch {
    bool caseSensitive = false;
    bool includeOldNames = true;
};

/// Finds the items of one kind by their names. Doesn't notice when an item is renamed.
class NameIndex {
  public:
    void add(QinItem& item);
    /// Returns the item to which an option gives this name, or else one with this name, or else one with this
    /// old name.
    QinItem* find(const quor::String& name, NameSearch search) const;
    /// Returns the first item whose own name is exactly this one.
    QinItem* firstNamed(const quor::String& name) const;

  private:
    struct Names {
        void insert(const quor::String& name, QinItem& item);
        QinItem* find(const quor::String& name, bool caseSensitive) const;

        std::unordered_map<quor::String, QinItem*> exact, lowered;
    };

    const Names& namesByOption(const Qin& definition) const;

    std::vector<QinItem*> namedByOption;
    /// The names that options give to items, and the stamp for which they are valid.
    mutable Names shownNames;
    mutable std::optional<CacheStamp> shownStamp;
    Names names, oldNames;
    std::unordered_map<quor::String, QinItem*> firstOfRepeatedNames;
};

} // namespace quorcom
