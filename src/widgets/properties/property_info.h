#pragma once

#include <memory>

#include "framework/base/string.h"

namespace quor {
struct HelpIdData;

/// The description that all properties of one kind share.
struct PropertyDescription {
    /// The bits of `options`.
    enum Option {
        singleItemOnly = 1,   ///< not shown while several objects are selected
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

/// The heading under which a property is shown. It is identified by its name.
struct PropCategory {
    quor::String label;
    quor::String name;
    quor::String description;
};

/// The description of a property, and its heading in a set.
struct PropInfo : quor::PropertyDescription {
    PropInfo() = default;
    PropInfo(quor::PropertyDescription description, PropCategory category)
        : PropertyDescription(std::move(description)), category(std::move(category)) {}

    PropCategory category;
};

/// Makes a description from a help record: the record's key is the name, its title the label, and its tip the
/// description.
std::shared_ptr<const PropInfo> makePropInfo(PropCategory category, const quor::HelpIdData& help,
                                             int options = 0);
