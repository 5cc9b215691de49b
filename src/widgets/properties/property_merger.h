#pragma once

#include <map>
#include <unordered_map>
#include <utility>
#include <vector>

#include "widgets/properties/properties.h"

/// Makes the properties of a selection out of those of each selected object. Properties of the same name
/// below the same heading become one, which edits them all. They come in the order in which they were first
/// seen.
///
/// Left out is what can't be edited together: properties that are offered for single objects only, and those
/// of one name that differ in their type.
class PropertyMerger {
  public:
    enum class Rule {
        keepAll,     ///< also what only some of the objects have
        keepShared,  ///< what all objects have
        dropExcluded ///< all but the names of gauges, and where and how large they are
    };

    explicit PropertyMerger(Rule rule) : rule(rule) {}

    /// Each call adds an object, either as a set or as a tree.
    void add(const Properties& object);
    void add(const quor::PropertyModel& object);

    /// Adds the merged properties of objects that were added as sets. They are new ones, also for a single
    /// object.
    void fill(Properties& target) const;
    /// The same for objects that were added as trees: first the properties without a heading. What only one
    /// object has is that object's own property.
    void fill(quor::PropertyModel& target) const;

  private:
    /// One property of the selection.
    struct Entry {
        quor::String category;
        std::shared_ptr<const PropInfo> info; ///< the first object's; null for trees
        std::vector<quor::RCPtr<quor::Property>> properties;
    };

    size_t placeFor(const quor::String& category, const quor::String& name);
    void addBelow(const quor::String& category, const quor::PropertyNode& parent);
    bool isKept(const Entry& entry) const;

    const Rule rule;
    int objects = 0;
    std::vector<Entry> entries;
    std::map<std::pair<quor::String, quor::String>, size_t> places; ///< of the entries, by category and name
    std::unordered_map<const PropInfo*, size_t> placesByInfo;       ///< which objects of one kind share
    std::vector<quor::RCPtr<quor::Property>> headings;
};
