#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "ecu/model/meta_object.h"

namespace quorcom {

class Qin;
class QinItem;

/// How a name is looked for. Only the letters A to Z have a case.
struct NameSearch {
    bool caseSensitive = false;
    bool includeOldNames = true;
};

/// Finds the items of one kind by their names, as these were when they were added.
class NameIndex {
  public:
    void add(QinItem& item);
    /// The first item whose option names it so, if its definition has dynamic names; or else the last of this
    /// name; or else the last that once had it.
    QinItem* find(const quor::String& name, NameSearch search) const;
    /// The first whose own name is exactly this.
    QinItem* firstNamed(const quor::String& name) const;

  private:
    struct Names {
        void insert(const quor::String& name, QinItem& item);
        QinItem* find(const quor::String& name, bool caseSensitive) const;

        std::unordered_map<quor::String, QinItem*> exact, lowered;
    };

    const Names& namesByOption(const Qin& definition) const;

    std::vector<QinItem*> namedByOption;
    /// As they were with this stamp.
    mutable Names shownNames;
    mutable std::optional<CacheStamp> shownStamp;
    Names names, oldNames;
    std::unordered_map<quor::String, QinItem*> firstOfRepeatedNames;
};

} // namespace quorcom
