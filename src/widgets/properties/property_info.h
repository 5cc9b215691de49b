#pragma once

#include <memory>

#include "framework/base/string.h"

namespace quor {
struct HelpIdData;

/// What all properties of one kind tell of themselves. They share one record.
struct PropertyDescription {
    /// Bits of `options`.
    enum Option {
        singleItemOnly = 1,   ///< not offered while several objects are selected
        excludeFromExport = 2 ///< not written to XML files
    };

    PropertyDescription() = default;
    PropertyDescription(String name, String label, String description = {}, int options = 0)
        : name(std::move(name)),
          label(std::move(label)),
          description(std::move(description)),
          options(options) {}

    String name;
    String label;
    String description;
    int options = 0;
};

} // namespace quor

/// The heading under which a grid shows a property. Its name identifies it.
struct PropCategory {
    quor::String label;
    quor::String name;
    quor::String description;
};

/// The description of a property that a set shows under a heading.
struct PropInfo : quor::PropertyDescription {
    PropInfo() = default;
    PropInfo(quor::PropertyDescription description, PropCategory category)
        : PropertyDescription(std::move(description)), category(std::move(category)) {}

    PropCategory category;
};

/// Takes the texts of a help record: its key is the name, its title the label and its tip the description.
std::shared_ptr<const PropInfo> makePropInfo(PropCategory category, const quor::HelpIdData& help,
                                             int options = 0);
