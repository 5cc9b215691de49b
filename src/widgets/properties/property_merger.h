#pragma once

#include <map>
#include <unordered_map>
#include <utility>
#include <vector>

#include "widgets/properties/properties.h"

/// Merges the properties of several selected objects. Properties with the same name under the same heading
/// become one property, which edits all of them.
///
/// Properties that can't be edited together are left out.
class PropertyMerger {
  public:
    enum class Rule {
        keepAll,     ///< keeps all, including those that only some of the objects have
        keepShared,  ///< keeps those that all objects have
        dropExcluded ///< keeps all except the names, positions and sizes of gauges
    };

    explicit PropertyMerger(Rule rule) : rule(rule) {}

    /// Add an object, either as a set or as a tree.
    void add(const Properties& object);
    void add(const quor::PropertyModel& object);

    /// Adds the merged properties to a set, for objects that were added as sets.
    void fill(Properties& target) const;
    /// Adds the merged properties to a tree, for objects that were added as trees.
    void fill(quor::PropertyModel& target) const;

  private:
    /// A merged property.
    struct Entry {
        quor::String category;
        std::shared_ptr<const PropInfo> info; ///< from the first object; null for trees
        std::vector<quor::RCPtr<quor::Property>> properties;
    };

    size_t placeFor(const quor::String& category, const quor::String& name);
    void addBelow(const quor::String& category, const quor::PropertyNode& parent);
    bool isKept(const Entry& entry) const;

    const Rule rule;
    int objects = 0;
    std::vector<Entry> entries;
    /// The indices of the entries by category and name.
    std::map<std::pair<quor::String, quor::String>, size_t> places;
    /// The indices by description, which objects of one kind share.
    std::unordered_map<const PropInfo*, size_t> placesByInfo;
    std::vector<quor::RCPtr<quor::Property>> headings;
};
